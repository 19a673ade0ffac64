// One request to the back end, from its address to the moment when somebody hears what became of it:
//
//     CloudRequest request(CloudRequest::Address("{0}/api/apps/{1}/users", {url, appId}), HttpMethod::Post);
//     HeadLoader::Instance().SetRegisterHead(request.Http(), parameters);
//     request.Send(PrintJson(record), read, done);
#pragma once

#include <functional>
#include <initializer_list>
#include <memory>
#include <string>
#include <string_view>

#include "cloud/CloudRequestState.h"
#include "engine/services/Http.h"
#include "engine/services/Json.h"

class CloudRequest {
public:
    // What a good answer says; it throws where it can't be read.
    using Read = std::function<void(const engine::HttpAnswer& answer)>;
    // Runs exactly once. An answer that could not be read counts as a failure.
    using Done = std::function<void(const CloudRequestState& state)>;

    CloudRequest(std::string address, engine::HttpMethod method);

    engine::HttpRequest& Http() { return *m_request; }
    // The log leaves out what it carries.
    void HideFromLog() { m_ending->IsSecret = true; }
    void Send(std::string body, Read read, Done done);

    // The places {0}, {1} and so on, filled in. All but the first, which is where the back end stands, are encoded,
    // since names and ids may come from other players. Without a back end it is an address where nobody answers: the
    // request fails in a later frame, like any other that isn't heard.
    static std::string Address(std::string_view pattern, std::initializer_list<std::string_view> values);
    // For a good answer that is a JSON object.
    static Read ReadJson(std::function<void(engine::Json answer)> read);

private:
    struct Ending {
        Read Take;
        Done Tell;
        bool IsSecret = false;
        void Run(const engine::HttpRequest& request, const engine::HttpAnswer* answer) const;
    };
    std::shared_ptr<Ending> m_ending = std::make_shared<Ending>();
    std::shared_ptr<engine::HttpRequest> m_request;
};
