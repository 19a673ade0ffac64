// The two ways in which games speak to the back end. They differ in headers, in how ids look, and in what an account's
// own keys are called. Records of both stand side by side: inside, ids are 24 hexadecimal digits.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "engine/services/JsonForward.h"

namespace server {

enum class Dialect { First, Second };

// As the dialect writes it: the first has a "-" in a player's id.
std::string PlayerIdFor(Dialect dialect, std::string id);
// The id that either dialect means; none where it can't be one.
std::optional<std::string> ReadPlayerId(std::string_view text);

// The account's own keys: its id and its short number.
void WriteIdentity(Dialect dialect, engine::Json& user, const std::string& id, int64_t number);
// The short number in the form that the dialect gave it; none where it isn't one.
std::optional<int64_t> ReadPlayerNumber(std::string_view text);

// What follows the number in the first dialect, where it travels as a mail address.
constexpr std::string_view NumberDomain = "@number.invalid";

}  // namespace server
