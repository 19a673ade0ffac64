#include "server/Request.h"

namespace server {

engine::Json Request::Document() const {
    engine::Json document;
    try {
        document = engine::ParseJson(Body);
    } catch (const engine::Error& error) {
        throw Refusal(Refusal::Reason::Malformed, error.what());
    }
    if (!document.is_object()) throw Refusal(Refusal::Reason::Malformed, "not a JSON object");
    return document;
}

}  // namespace server
