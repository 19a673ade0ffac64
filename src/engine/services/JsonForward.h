// The name of the JSON document type, for headers that only mention it. Json.h has the rest.
#pragma once

#include <nlohmann/json_fwd.hpp>

namespace engine {

// A document that keeps the order of its members.
using Json = nlohmann::ordered_json;

}  // namespace engine
