// Texts packed as gzip and Base64, the form in which the key store and the back end hold long ones.
#pragma once

#include <string>
#include <string_view>

#include "engine/services/Codec.h"

class ZipHelper {
public:
    // An empty text stays empty. What isn't such a packed text, or unpacks to far too much, throws.
    static std::string GZipCompressString(std::string_view rawString) {
        return rawString.empty() ? "" : engine::Codec::ToBase64(Compress(rawString));
    }
    static std::string GZipDecompressString(std::string_view zippedString) {
        return zippedString.empty() ? "" : Decompress(engine::Codec::FromBase64(zippedString));
    }

    // The same without Base64.
    static std::string Compress(std::string_view rawData) { return engine::Codec::Gzip(rawData); }
    static std::string Decompress(std::string_view zippedData) { return engine::Codec::Gunzip(zippedData); }
};
