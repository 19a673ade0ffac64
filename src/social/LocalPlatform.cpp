/*
 * Plays a platform by sending its requests over HTTP to the address in CloudInitializing. LogIn
 * and Get both go through Ask, where `Next` can make them fail or stay unanswered. The token from
 * a log-in is held in memory and in a file, from which the constructor restores it.
 */
#include "social/LocalPlatform.h"

#include "cloud/CloudInitializing.h"
#include "engine/base/Errors.h"
#include "engine/services/Files.h"
#include "engine/services/Http.h"
#include "engine/services/Json.h"
#include "engine/services/Picture.h"

LocalPlatform::LocalPlatform(std::string person, std::filesystem::path file)
    : m_person(std::move(person)), m_file(std::move(file)) {
    // The file holds the answer to the log-in as LogIn wrote it, so TakeToken reads both. Without
    // a file there is no token.
    if (const auto kept = engine::Files::Read(m_file))
        engine::Guard("the platform's log-in", [&] { TakeToken(*kept); });
}

std::string LocalPlatform::ApiUrl() const {
    const std::string server = CloudInitializing::Instance ? CloudInitializing::Instance->Url : "";
    return server.empty() ? "" : server + "/v4.0/";
}

void LocalPlatform::Start(const Settings&, engine::Call onStarted, engine::Callback<void(bool)>) {
    // Set before the call, so that onStarted already finds IsStarted() true.
    m_isStarted = true;
    onStarted();
}

void LocalPlatform::TakeToken(const std::string& told) {
    const engine::Json document = engine::ParseJson(told);
    m_token = {engine::GetMember<std::string>(document, "access_token"),
               engine::GetMember<std::string>(document, "id")};
}

void LocalPlatform::LogIn(const std::vector<std::string>&, engine::Callback<void(const LoginResult&)> answer) {
    // Cancelling concerns only the log-in; other requests still go out with this outcome.
    if (Next == Outcome::Cancelled) return answer({.IsCancelled = true});
    Ask("login", engine::PrintJson({{"person", m_person}}), Tied([this, answer](const Answer& told) {
            if (told.Error.empty()) {
                TakeToken(told.Text);
                // The text contains the access token, hence the restricted access.
                engine::Files::Write(m_file, told.Text, engine::Files::Access::OwnerOnly);
            }
            answer({.Error = told.Error});
        }));
}

void LocalPlatform::LogOut() {
    m_token.reset();
    // The file has to go too, or the next start would restore the log-in.
    engine::Files::Delete(m_file);
}

void LocalPlatform::Get(const std::string& request, engine::Callback<void(const Answer&)> answer) {
    Ask(request, "", std::move(answer));
}

void LocalPlatform::Ask(std::string_view request, const std::string& body,
                        engine::Callback<void(const Answer&)> answer) const {
    // The answer never runs here, as with a platform that doesn't respond.
    if (Next == Outcome::Silent) return;
    if (Next == Outcome::Fails) return answer({.Error = "the platform fails, as the script wants it"});
    const auto answered = [answer](engine::HttpRequest&, const engine::HttpAnswer* http) {
        if (http == nullptr || !http->Success()) return answer({.Error = "the platform has refused the request"});
        Answer told{.Text = http->Data};
        // A picture replaces the whole answer, so its Text is empty; anything else is passed on as
        // text.
        if (http->Header("content-type").starts_with("image/"))
            told = {.Picture = std::make_shared<engine::Texture>(engine::DecodePicture(http->Data))};
        answer(told);
    };
    // An empty body makes it a GET, as from Get(); the log-in has one and is a POST.
    const auto http = std::make_shared<engine::HttpRequest>(
        ApiUrl() + std::string(request), body.empty() ? engine::HttpMethod::Get : engine::HttpMethod::Post,
        Tied(answered));
    if (m_token) http->SetHeader("Authorization", "Bearer " + m_token->Text);
    http->Body = body;
    http->Send();
}
