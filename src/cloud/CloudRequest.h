// One request to the back end, from its address to the moment when somebody hears what became of it:
//
//     CloudRequest request(CloudRequest::Address("{0}/api/apps/{1}/users", {url, appId}), HttpMethod::Post);
//     HeadLoader::Instance().SetRegisterHead(request.Http(), parameters);
//     request.Send(PrintJson(record), read, done);
#pragma once

#include <functional>
#include <initializer_list>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "cloud/CloudRequestState.h"
#include "engine/render/Texture.h"
#include "engine/services/Http.h"
#include "engine/services/Json.h"

class CloudRequest {
public:
    // What a good answer says; it throws where it can't be read.
    using Read = std::function<void(const engine::HttpAnswer& answer)>;
    // The same in two steps. A job parses a long answer, so that no frame waits for it; nothing else may change there.
    struct LongRead {
        LongRead(Read parse, std::function<void()> take) : Parse(std::move(parse)), Take(std::move(take)) {}
        Read Parse;
        std::function<void()> Take;
    };
    // Runs exactly once. An answer that could not be read counts as a failure.
    using Done = std::function<void(const CloudRequestState& state)>;

    CloudRequest(std::string address, engine::HttpMethod method);

    engine::HttpRequest& Http() { return *m_request; }
    // The log leaves out what it carries.
    void HideFromLog() { m_ending->IsSecret = true; }
    void Send(std::string body, Read read, Done done);
    void Send(std::string body, LongRead read, Done done);

    // The places {0}, {1} and so on, filled in. All but the first, which is where the back end stands, are encoded,
    // since names and ids may come from other players. Without a back end it is an address where nobody answers: the
    // request fails in a later frame, like any other that isn't heard.
    static std::string Address(std::string_view pattern, std::initializer_list<std::string_view> values);
    // For a good answer that is a JSON object, or a picture.
    static LongRead ReadJson(std::function<void(engine::Json answer)> read);
    static LongRead ReadPicture(std::function<void(const engine::TexturePtr& picture)> read);

private:
    struct Ending : std::enable_shared_from_this<Ending> {
        Read Take;
        std::optional<LongRead> TakeLong;
        Done Tell;
        bool IsSecret = false;
        void Run(engine::HttpRequest& request, const engine::HttpAnswer* answer);
        void RunLong(const std::shared_ptr<engine::HttpRequest>& request, const CloudRequestState& state);
        // `take` reads a good answer.
        void Finish(const engine::HttpRequest& request, CloudRequestState state,
                    const std::function<void()>& take) const;
    };
    void Start(std::string body, Done done);

    std::shared_ptr<Ending> m_ending = std::make_shared<Ending>();
    std::shared_ptr<engine::HttpRequest> m_request;
};
