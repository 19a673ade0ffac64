// Texts packed as gzip and Base64, the form in which the key store and the back end hold long ones.
#pragma once

#include <string>
#include <string_view>

class ZipHelper {
public:
    // An empty text stays empty. What isn't such a packed text, or unpacks to more than the limit, throws.
    static std::string GZipCompressString(std::string_view rawString);
    static std::string GZipDecompressString(std::string_view zippedString);

    // The same without Base64.
    static std::string Compress(std::string_view rawData);
    static std::string Decompress(std::string_view zippedData);

private:
    static constexpr size_t LongestText = 64 << 20;
};
