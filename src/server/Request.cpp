#include "server/Request.h"

namespace server {

namespace {

// Whether a JSON text means U+0000 somewhere, which not every database can hold. A backslash stands in its texts alone,
// and never without what it escapes.
bool HoldsZero(std::string_view json) {
    if (json.find('\0') != std::string_view::npos) return true;
    for (size_t at = json.find('\\'); at != std::string_view::npos; at = json.find('\\', at + 2))
        if (json.substr(at).starts_with("\\u0000")) return true;
    return false;
}

}  // namespace

engine::Json Request::Document() const {
    if (HoldsZero(Body)) throw Refusal(Refusal::Reason::Malformed, "a text with U+0000");
    engine::Json document = engine::ParseJson(Body, MostMembers);
    if (!document.is_object()) throw Refusal(Refusal::Reason::Malformed, "not a JSON object");
    return document;
}

}  // namespace server
