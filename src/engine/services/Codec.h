// Gzip, Base64, hexadecimal digits, digests and secrets. Bytes travel in strings.
#pragma once

#include <cstddef>
#include <string>
#include <string_view>

namespace engine::Codec {

std::string Gzip(std::string_view bytes);
// Throws on what is no gzip data, and on more than `limit` unpacked bytes.
constexpr size_t DefaultUnpackedLimit = size_t{64} << 20;
std::string Gunzip(std::string_view bytes, size_t limit = DefaultUnpackedLimit);

// The standard alphabet with '=' at the end.
std::string ToBase64(std::string_view bytes);
// White space is skipped; throws on anything else that isn't Base64.
std::string FromBase64(std::string_view text);

// Two digits a byte, in lower case.
std::string ToHexadecimal(std::string_view bytes);

// For a part of a web address: everything but letters, digits and "-._~" becomes a percent sign and two digits.
std::string ToAddressPart(std::string_view text);

// 32 hexadecimal digits. For telling files apart, not for secrets.
std::string Md5(std::string_view bytes);
// 64 of them.
std::string Sha256(std::string_view bytes);

// Bytes that nobody can guess.
std::string RandomBytes(size_t count);

}  // namespace engine::Codec
