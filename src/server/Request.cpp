#include "server/Request.h"

namespace server {

engine::Json Request::Document() const {
    engine::Json document = engine::ParseJson(Body, MostMembers);
    if (!document.is_object()) throw Refusal(Refusal::Reason::Malformed, "not a JSON object");
    return document;
}

}  // namespace server
