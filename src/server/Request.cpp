#include "server/Request.h"

namespace server {

engine::Json Request::Document() const {
    engine::Json document = engine::ParseJson(Body);
    if (!document.is_object()) throw Refusal(Refusal::Reason::Malformed, "not a JSON object");
    return document;
}

}  // namespace server
