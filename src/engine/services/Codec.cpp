#include "engine/services/Codec.h"

#include <algorithm>
#include <climits>
#include <memory>

#include <openssl/evp.h>
#include <openssl/rand.h>
#include <zlib.h>

#include "engine/base/Errors.h"

namespace engine {

namespace {

constexpr int GzipWindow = 15 + 16;  // the largest window, with gzip's header and checksum

// The library counts in 32 bits.
void SetInput(z_stream& stream, std::string_view bytes) {
    if (bytes.size() > UINT_MAX) throw Error("too much data for gzip");
    stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(bytes.data()));
    stream.avail_in = static_cast<uInt>(bytes.size());
}

std::string Digest(std::string_view bytes, const EVP_MD* kind) {
    unsigned char digest[EVP_MAX_MD_SIZE];
    unsigned int length = 0;
    if (EVP_Digest(bytes.data(), bytes.size(), digest, &length, kind, nullptr) != 1) throw Error("no digest was made");
    return Codec::ToHexadecimal({reinterpret_cast<const char*>(digest), length});
}

}  // namespace

std::string Codec::Gzip(std::string_view bytes) {
    z_stream stream{};
    SetInput(stream, bytes);
    if (deflateInit2(&stream, Z_DEFAULT_COMPRESSION, Z_DEFLATED, GzipWindow, 8, Z_DEFAULT_STRATEGY) != Z_OK)
        throw Error("gzip can't start");
    const std::unique_ptr<z_stream, int (*)(z_stream*)> release(&stream, deflateEnd);
    std::string packed(deflateBound(&stream, bytes.size()), '\0');
    stream.next_out = reinterpret_cast<Bytef*>(packed.data());
    stream.avail_out = static_cast<uInt>(packed.size());
    if (deflate(&stream, Z_FINISH) != Z_STREAM_END) throw Error("gzip failed");
    packed.resize(stream.total_out);
    return packed;
}

std::string Codec::Gunzip(std::string_view bytes, size_t limit) {
    z_stream stream{};
    SetInput(stream, bytes);
    if (inflateInit2(&stream, GzipWindow) != Z_OK) throw Error("gzip can't start");
    const std::unique_ptr<z_stream, int (*)(z_stream*)> release(&stream, inflateEnd);
    std::string unpacked;
    char chunk[16384];
    while (true) {
        stream.next_out = reinterpret_cast<Bytef*>(chunk);
        stream.avail_out = sizeof chunk;
        const int code = inflate(&stream, Z_NO_FLUSH);
        if (code != Z_OK && code != Z_STREAM_END) throw Error("not a whole gzip stream");
        unpacked.append(chunk, sizeof chunk - stream.avail_out);
        if (unpacked.size() > limit) throw Error("gzip data unpacks to more than " + std::to_string(limit) + " bytes");
        if (code == Z_OK) continue;
        if (stream.avail_in == 0) return unpacked;
        inflateReset(&stream);  // another member follows
    }
}

std::string Codec::ToBase64(std::string_view bytes) {
    if (bytes.size() > INT_MAX / 2) throw Error("too much data for Base64");
    std::string text((bytes.size() + 2) / 3 * 4 + 1, '\0');
    const int length =
        EVP_EncodeBlock(reinterpret_cast<unsigned char*>(text.data()),
                        reinterpret_cast<const unsigned char*>(bytes.data()), static_cast<int>(bytes.size()));
    text.resize(static_cast<size_t>(length));
    return text;
}

std::string Codec::FromBase64(std::string_view text) {
    std::string digits;
    std::copy_if(text.begin(), text.end(), std::back_inserter(digits),
                 [](char letter) { return letter != ' ' && letter != '\t' && letter != '\r' && letter != '\n'; });
    const size_t length = std::min(digits.size(), digits.find('='));
    const size_t filling = digits.size() - length;
    if (digits.size() > INT_MAX || digits.size() % 4 != 0 || filling > 2 ||
        digits.substr(length) != std::string(filling, '='))
        throw Error("not a Base64 text");
    std::string bytes(digits.size() / 4 * 3, '\0');
    if (EVP_DecodeBlock(reinterpret_cast<unsigned char*>(bytes.data()),
                        reinterpret_cast<const unsigned char*>(digits.data()), static_cast<int>(digits.size())) < 0)
        throw Error("not a Base64 text");
    bytes.resize(bytes.size() - filling);
    return bytes;
}

std::string Codec::ToHexadecimal(std::string_view bytes) {
    constexpr char Digits[] = "0123456789abcdef";
    std::string text;
    for (const unsigned char byte : bytes) {
        text += Digits[byte >> 4];
        text += Digits[byte & 15];
    }
    return text;
}

std::string Codec::ToAddressPart(std::string_view text) {
    constexpr std::string_view Plain = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789-._~";
    std::string part;
    for (const char& letter : text)
        part +=
            Plain.find(letter) != std::string_view::npos ? std::string(1, letter) : "%" + ToHexadecimal({&letter, 1});
    return part;
}

std::string Codec::Md5(std::string_view bytes) {
    return Digest(bytes, EVP_md5());
}
std::string Codec::Sha256(std::string_view bytes) {
    return Digest(bytes, EVP_sha256());
}

std::string Codec::RandomBytes(size_t count) {
    std::string bytes(count, '\0');
    if (RAND_bytes(reinterpret_cast<unsigned char*>(bytes.data()), static_cast<int>(count)) != 1)
        throw Error("no random numbers");
    return bytes;
}

}  // namespace engine
