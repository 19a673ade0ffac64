#include "cloud/CloudRequest.h"

#include <future>

#include "cloud/CloudLog.h"
#include "cloud/LocalServer.h"
#include "engine/base/Errors.h"
#include "engine/base/Life.h"
#include "engine/base/Time.h"
#include "engine/services/Codec.h"
#include "engine/services/Jobs.h"
#include "engine/services/Picture.h"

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
    Start(std::move(body), std::move(done));
}

void CloudRequest::Send(std::string body, LongRead read, Done done) {
    m_ending->TakeLong = std::move(read);
    Start(std::move(body), std::move(done));
}

void CloudRequest::Start(std::string body, Done done) {
    m_ending->Tell = std::move(done);
    m_request->Body = std::move(body);
    // The back end beside the game lives by the game's clock, whatever that shows.
    if (LocalServer::IsAt(m_request->Address()))
        m_request->SetHeader(LocalServer::ClockHeader, engine::Time::UtcNow().ToIso());
    m_request->Send();
}

void CloudRequest::Ending::Run(engine::HttpRequest& request, const engine::HttpAnswer* answer) {
    const CloudRequestState state(request, answer, IsSecret);
    if (state.ResponseSuccess && TakeLong) return RunLong(request.shared_from_this(), state);
    Finish(request, state, [&] {
        if (Take) Take(*answer);
    });
}

void CloudRequest::Ending::RunLong(const std::shared_ptr<engine::HttpRequest>& request,
                                   const CloudRequestState& state) {
    constexpr size_t Long = 8192;
    const auto parsing = std::make_shared<std::packaged_task<void()>>(
        [self = shared_from_this(), request] { self->TakeLong->Parse(*request->Answer()); });
    const auto finish = [self = shared_from_this(), request, state, parsing] {
        self->Finish(*request, state, [&] {
            parsing->get_future().get();
            self->TakeLong->Take();
        });
    };
    if (request->Answer()->Data.size() > Long)
        return engine::Jobs::Run([parsing] { (*parsing)(); }, engine::Free(finish));
    (*parsing)();
    finish();
}

void CloudRequest::Ending::Finish(const engine::HttpRequest& request, CloudRequestState state,
                                  const std::function<void()>& take) const {
    if (state.ResponseSuccess) {
        try {
            take();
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

CloudRequest::LongRead CloudRequest::ReadJson(std::function<void(engine::Json answer)> read) {
    const auto document = std::make_shared<engine::Json>();
    return {[document](const engine::HttpAnswer& answer) {
                *document = engine::ParseJson(answer.Data);
                if (!document->is_object()) throw engine::Error("the answer is no JSON object");
            },
            [document, read = std::move(read)] { read(std::move(*document)); }};
}

CloudRequest::LongRead CloudRequest::ReadPicture(std::function<void(const engine::TexturePtr& picture)> read) {
    const auto pixels = std::make_shared<engine::Pixels>();
    return {[pixels](const engine::HttpAnswer& answer) { *pixels = engine::DecodePicture(answer.Data); },
            [pixels, read = std::move(read)] { read(std::make_shared<engine::Texture>(std::move(*pixels))); }};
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
