// What a player's game asks, and what it gets.
#pragma once

#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/base/DateTime.h"
#include "engine/base/Errors.h"
#include "engine/services/Json.h"
#include "server/Dialect.h"

namespace server {

class HttpCall;

struct Request {
    const HttpCall* Call = nullptr;
    std::string Method;             // "GET"; a POST that means a change is a "PATCH"
    std::vector<std::string> Path;  // its parts, without percent signs
    std::string Body;
    Dialect Speaks = Dialect::Second;
    std::string Token;
    std::string Bearer;       // a token that came as a bearer's
    std::string SocialToken;  // shows whom the social platform knows as the player
    std::string AppKey;
    engine::DateTime Now;  // in UTC

    // Of a document or a player's record, in all its objects together. Honest ones have 50.
    static constexpr size_t MostMembers = 1000;

    // The body as a JSON object; refuses anything else.
    engine::Json Document() const;
};

// Ends a request with a code of HTTP and a few words for whoever reads them. Where games must tell refusals of the same
// code apart, it names the reason.
class Refusal : public engine::Error {
public:
    enum class Reason {
        Malformed = 400,
        Unknown = 401,
        Forbidden = 403,
        Missing = 404,
        Taken = 409,
        Outdated = 412,
        TooLarge = 413,
        TooMany = 429,
        Away = 503,
    };
    Refusal(Reason reason, const std::string& words, std::string name = "")
        : Error(words), Code(static_cast<int>(reason)), Name(std::move(name)) {}
    int Code;
    std::string Name;
};

struct Answer {
    int Code = 200;
    std::string Body;
    std::string Type = "application/json;charset=utf-8";

    static Answer Of(const engine::Json& document, int code = 200) { return {code, engine::PrintJson(document)}; }
    static Answer Of(const Refusal& refusal) {
        engine::Json document{{"errorCode", refusal.Code}, {"message", refusal.what()}};
        if (!refusal.Name.empty()) document["reason"] = refusal.Name;
        return Of(document, refusal.Code);
    }
};

}  // namespace server
