#include "notices/HelpDesk.h"

#include <utility>

#include "core/GameEnviroment.h"
#include "core/GlobalVars.h"
#include "core/ResourceManager.h"
#include "core/StringHelper.h"
#include "economy/PaymentManager.h"
#include "engine/services/Codec.h"
#include "engine/services/Device.h"
#include "engine/services/Http.h"
#include "engine/services/Json.h"

namespace {

const char* StoreName() {
    constexpr const char* Names[] = {"Linux", "GooglePlay", "IOS"};  // by platform
    return Names[static_cast<int>(engine::Device::CurrentPlatform())];
}

std::string SystemLanguageName() {
    constexpr std::pair<std::string_view, const char*> Names[] = {
        {"zh", "Chinese"}, {"en", "English"},    {"th", "Thai"},    {"de", "German"},   {"ru", "Russian"},
        {"fr", "French"},  {"pt", "Portuguese"}, {"es", "Spanish"}, {"ja", "Japanese"}, {"ko", "Korean"}};
    const std::string code = engine::Device::SystemLanguage();
    for (const auto& [beginning, name] : Names)
        if (code.starts_with(beginning)) return name;
    return code;
}

// As HTML shows it, whatever it is.
std::string Escape(std::string text) {
    constexpr std::pair<const char*, const char*> Signs[] = {
        {"&", "&amp;"}, {"<", "&lt;"}, {">", "&gt;"}, {"\"", "&quot;"}};
    for (const auto& [sign, name] : Signs) text = StringHelper::Replace(text, sign, name);
    return text;
}

}  // namespace

bool HelpDesk::Exists() {
    const std::string& address = GameEnviroment::Instance().HelpDesk;
    // The second is for scripts, which play one on this machine.
    return address.starts_with("https://") || address.starts_with("http://127.0.0.1:");
}

std::string HelpDesk::Describe(const Letter& letter) {
    const std::string device = GlobalVars::GetDeviceDigest();
    const std::pair<std::string_view, std::string> values[] = {
        {"CONTENT", letter.Text},
        {"VERSION", GameEnviroment::Instance().VersionString},
        {"DATE", GlobalVars::TimeUtcNow().ToIso()},
        {"COUNTRY", SystemLanguageName()},
        {"FEEDID", device},
        {"USERID", device},
        {"USERNAME", letter.Name},
        {"EMAIL", letter.Email},
        {"PAYUSER", PaymentManager::PurchaseInTotal > 0 ? "YES" : "NO"},
        {"DEVICEINFO", engine::Device::Model()},
    };
    const std::string form = ResourceManager::FindBuiltInText("RequestContent", "En_Config/").value_or("CONTENT");
    std::string text;
    // In one pass: a value may hold such words itself.
    for (std::string_view rest = form; !rest.empty();) {
        const auto* found =
            std::ranges::find_if(values, [&](const auto& value) { return rest.starts_with(value.first); });
        const bool isWord = found != std::end(values);
        text += isWord ? Escape(found->second) : std::string(1, rest.front());
        rest.remove_prefix(isWord ? found->first.size() : 1);
    }
    return text;
}

void HelpDesk::Send(const Letter& letter, engine::Callback<void(bool isTaken)> answer) {
    const GameEnviroment& build = GameEnviroment::Instance();
    const std::string subject =
        "['" + build.HelpDeskTitle + "'][" + StoreName() + "][" + GlobalVars::GetDeviceDigest() + "] - SUPPORT";
    const engine::Json ticket{{"ticket",
                               {{"subject", subject},
                                {"comment", {{"html_body", Describe(letter)}}},
                                {"collaborators", engine::Json::array({letter.Email})}}}};
    const auto answered = [answer](engine::HttpRequest&, const engine::HttpAnswer* told) {
        answer(told != nullptr && told->Success());
    };
    const auto request = std::make_shared<engine::HttpRequest>(build.HelpDesk + "/api/v2/tickets.json",
                                                               engine::HttpMethod::Post, engine::Free(answered));
    request->SetHeader("Content-Type", "application/json");
    request->SetHeader("Authorization",
                       "Basic " + engine::Codec::ToBase64(build.HelpDeskUser + ":" + build.HelpDeskPassword));
    request->Body = engine::PrintJson(ticket);
    request->Send();
}
