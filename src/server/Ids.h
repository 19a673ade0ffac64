// Ids and secrets.
#pragma once

#include <string>
#include <string_view>

#include "engine/base/DateTime.h"

namespace server {

constexpr size_t IdLength = 24;

// So many hexadecimal digits that nobody has had before: the seconds since 1970 in the first eight, then chance.
std::string NewId(engine::DateTime now);
bool IsId(std::string_view text);
// Whether it is `length` hexadecimal digits in lower case.
bool IsHexadecimal(std::string_view text, size_t length);

// 64 hexadecimal digits for a player's game to show with each request.
std::string NewToken();
// What is kept of a token.
std::string HashToken(std::string_view token);

// What is kept of a password: a salt and a hash that is slow to make.
std::string HashPassword(std::string_view password);
bool IsPassword(std::string_view password, std::string_view hash);

}  // namespace server
