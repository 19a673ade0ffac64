// What became of a request to the back end. Every callback gets one, and asks it first whether all went well.
#pragma once

#include <string>

#include "engine/services/Http.h"

class CloudRequestState {
public:
    static constexpr int NoAnswer = -9999;
    // The codes of refusals that callers tell apart.
    enum Refusal : int { Unknown = 401, Forbidden = 403, Missing = 404, Taken = 409, Outdated = 412 };

    // A success without a request, since there was nothing to send.
    CloudRequestState();
    // Of a request that is over; `answer` is null where none came. What a secret one carried isn't logged.
    CloudRequestState(const engine::HttpRequest& request, const engine::HttpAnswer* answer, bool isSecret = false);

    engine::RequestState State = engine::RequestState::Initial;
    int ResponseCode = 200;
    std::string Message;
    bool ResponseSuccess = true;
    std::string Url;
    std::string Method;
    std::string RequestData;  // while the title debugs only
    std::string DataText;     // the answer's
    bool IsSecret = false;

    // The two ends of every request's handling. Nothing happens there.
    static void OnSuccess(const engine::HttpRequest&) {}
    static void OnError(const engine::HttpRequest&) {}
};
