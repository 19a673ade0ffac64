/*
 * Makes and checks random ids, tokens and password hashes as hexadecimal text. RandomDigits gives
 * two digits for each byte. Passwords go through HashSalted both when they are set and when they
 * are checked, so the check repeats the making.
 */
#include "server/Ids.h"

#include <cstdio>

#include <openssl/crypto.h>
#include <openssl/evp.h>

#include "engine/base/Errors.h"
#include "engine/services/Codec.h"

namespace server {

namespace {

constexpr size_t SaltLength = 32;

std::string RandomDigits(size_t bytes) {
    return engine::Codec::ToHexadecimal(engine::Codec::RandomBytes(bytes));
}

std::string HashSalted(std::string_view password, std::string_view salt) {
    // Scrypt needs about 128 * 8 * 4096 bytes here, which is 4 MiB, under the limit of 16 MiB. A
    // greater Cost may need a greater limit.
    constexpr uint64_t Cost = 1 << 12, BlockSize = 8, Lanes = 1, MostMemory = 16 << 20;
    unsigned char hash[32];
    if (EVP_PBE_scrypt(password.data(), password.size(), reinterpret_cast<const unsigned char*>(salt.data()),
                       salt.size(), Cost, BlockSize, Lanes, MostMemory, hash, sizeof hash) != 1)
        throw engine::Error("no hash was made");
    // The salt stands in front as plain digits, 32 before the 64 of the hash, because IsPassword
    // cuts it off there to hash again.
    return std::string(salt) + engine::Codec::ToHexadecimal({reinterpret_cast<const char*>(hash), sizeof hash});
}

}  // namespace

std::string NewId(engine::DateTime now) {
    char seconds[9];
    std::snprintf(seconds, sizeof seconds, "%08x", static_cast<unsigned>(now.ToUnixSeconds()));
    // (24 - 8) / 2 is 8 random bytes, thus 16 digits after the 8 of the time.
    return seconds + RandomDigits((IdLength - 8) / 2);
}

bool IsId(std::string_view text) {
    return IsHexadecimal(text, IdLength);
}

bool IsHexadecimal(std::string_view text, size_t length) {
    return text.size() == length && text.find_first_not_of("0123456789abcdef") == std::string_view::npos;
}

std::string NewToken() {
    return RandomDigits(32);
}

std::string HashToken(std::string_view token) {
    return engine::Codec::Sha256(token);
}

std::string HashPassword(std::string_view password) {
    return HashSalted(password, RandomDigits(SaltLength / 2));
}

bool IsPassword(std::string_view password, std::string_view hash) {
    const std::string same = HashSalted(password, hash.substr(0, SaltLength));
    // The sizes come first, because CRYPTO_memcmp reads hash.size() bytes of both.
    return same.size() == hash.size() && CRYPTO_memcmp(same.data(), hash.data(), hash.size()) == 0;
}

}  // namespace server
