#include "cloud/CloudRequest.h"

#include "cloud/CloudLog.h"
#include "cloud/LocalServer.h"
#include "engine/base/Errors.h"
#include "engine/base/Life.h"
#include "engine/base/Time.h"
#include "engine/services/Codec.h"

namespace {

// No program can listen there, so the system refuses at once.
constexpr std::string_view Nowhere = "http://127.0.0.1:0";

}  // namespace

CloudRequest::CloudRequest(std::string address, engine::HttpMethod method)
    : m_request(std::make_shared<engine::HttpRequest>(
          std::move(address), method,
          engine::Free([ending = m_ending](engine::HttpRequest& request, const engine::HttpAnswer* answer) {
              ending->Run(request, answer);
          }))) {}

void CloudRequest::Send(std::string body, Read read, Done done) {
    m_ending->Take = std::move(read);
    m_ending->Tell = std::move(done);
    m_request->Body = std::move(body);
    // The back end beside the game lives by the game's clock, whatever that shows.
    if (LocalServer::IsAt(m_request->Address()))
        m_request->SetHeader(LocalServer::ClockHeader, engine::Time::UtcNow().ToIso());
    m_request->Send();
}

void CloudRequest::Ending::Run(const engine::HttpRequest& request, const engine::HttpAnswer* answer) const {
    CloudRequestState state(request, answer, IsSecret);
    if (state.ResponseSuccess) {
        try {
            if (Take) Take(*answer);
        } catch (const std::exception& failure) {
            CloudLog::LogError(failure.what() + (IsSecret ? "" : ",content=" + state.DataText));
            state.ResponseSuccess = false;
        }
    }
    const bool isHandled = engine::Guard("answer of the back end", [&] { Tell(state); });
    if (isHandled)
        CloudRequestState::OnSuccess(request);
    else
        CloudRequestState::OnError(request);
}

CloudRequest::Read CloudRequest::ReadJson(std::function<void(engine::Json answer)> read) {
    return [read = std::move(read)](const engine::HttpAnswer& answer) {
        engine::Json document = engine::ParseJson(answer.Data);
        if (!document.is_object()) throw engine::Error("the answer is no JSON object");
        read(std::move(document));
    };
}

std::string CloudRequest::Address(std::string_view pattern, std::initializer_list<std::string_view> values) {
    std::string address;
    while (!pattern.empty()) {
        const size_t place = std::min(pattern.find('{'), pattern.size());
        address += pattern.substr(0, place);
        pattern.remove_prefix(place);
        if (pattern.empty()) break;
        const size_t index = static_cast<size_t>(pattern.at(1) - '0');
        if (index >= values.size()) throw engine::Error("an address with a place that nothing fills");
        const std::string_view value = values.begin()[index];
        address += index == 0 ? std::string(value.empty() ? Nowhere : value) : engine::Codec::ToAddressPart(value);
        pattern.remove_prefix(3);
    }
    return address;
}
