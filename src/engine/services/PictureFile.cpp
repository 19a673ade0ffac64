#include "engine/services/PictureFile.h"

#include "engine/base/Errors.h"

namespace engine {

namespace {

constexpr const char *Png = "image/png", *Webp = "image/webp", *Jpeg = "image/jpeg", *Gif = "image/gif";

// The numbers and names in a file. Throws at its end.
class Reader {
public:
    explicit Reader(std::string_view bytes, size_t place = 0) : m_rest(bytes) { Take(place); }

    std::string_view Take(size_t count) {
        if (count > m_rest.size()) throw Error("the picture's file is cut off");
        const std::string_view taken = m_rest.substr(0, count);
        m_rest.remove_prefix(count);
        return taken;
    }
    uint32_t LowFirst(size_t count) {
        uint32_t number = 0, place = 0;
        for (const char byte : Take(count)) number |= uint32_t{static_cast<uint8_t>(byte)} << (8 * place++);
        return number;
    }
    uint32_t HighFirst(size_t count) {
        uint32_t number = 0;
        for (const char byte : Take(count)) number = number << 8 | static_cast<uint8_t>(byte);
        return number;
    }

private:
    std::string_view m_rest;
};

struct Outline {
    uint32_t Width = 0, Height = 0;
    size_t Scans = 1;   // how often a JPEG goes over the whole picture
    size_t Beside = 0;  // bytes of a PNG that are no part of the picture, such as texts
};

Outline OutlineOfPng(std::string_view bytes, bool isWhole) {
    Reader file(bytes, 12);
    if (file.Take(4) != "IHDR") throw Error("a PNG without its size");
    Outline outline{file.HighFirst(4), file.HighFirst(4)};
    if (!isWhole) return outline;
    Reader chunks(bytes, 8);
    while (true) {
        const uint32_t length = chunks.HighFirst(4);
        const std::string_view kind = chunks.Take(4);
        if (kind == "IEND") return outline;
        if (kind != "IHDR" && kind != "PLTE" && kind != "tRNS" && kind != "IDAT") outline.Beside += length;
        chunks.Take(size_t{length} + 4);  // and its checksum
    }
}

Outline OutlineOfWebp(std::string_view bytes) {
    Reader file(bytes, 12);
    const std::string_view kind = file.Take(4);
    file.Take(4);
    constexpr uint32_t Side = (1 << 14) - 1;
    if (kind == "VP8X") {
        file.Take(4);
        return {file.LowFirst(3) + 1, file.LowFirst(3) + 1};
    }
    if (kind == "VP8L") {
        file.Take(1);
        const uint32_t sides = file.LowFirst(4);
        return {(sides & Side) + 1, (sides >> 14 & Side) + 1};
    }
    if (kind != "VP8 ") throw Error("a WebP without its size");
    file.Take(6);
    return {file.LowFirst(2) & Side, file.LowFirst(2) & Side};
}

// Each scan begins with a marker of its own. Its two bytes can also stand elsewhere, but rarely do.
size_t CountScans(std::string_view jpeg) {
    constexpr std::string_view Start = "\xFF\xDA";
    size_t count = 0;
    for (size_t at = jpeg.find(Start); at != std::string_view::npos; at = jpeg.find(Start, at + 2)) ++count;
    return count;
}

Outline OutlineOfJpeg(std::string_view bytes) {
    Reader file(bytes, 2);
    while (true) {
        while (file.Take(1) != "\xFF") {
        }
        uint32_t marker = 0xFF;
        while (marker == 0xFF) marker = file.HighFirst(1);
        const bool isAlone = marker <= 0x01 || (marker >= 0xD0 && marker <= 0xD8);
        if (isAlone) continue;
        const uint32_t length = file.HighFirst(2);
        const bool isFrame = marker >= 0xC0 && marker <= 0xCF && marker != 0xC4 && marker != 0xC8 && marker != 0xCC;
        if (isFrame) {
            // No camera makes the others. Where numbers are packed by arithmetic, the end of a scan can stand for any
            // number of them.
            constexpr uint32_t LastCommon = 0xC2;
            if (marker > LastCommon) throw Error("a JPEG of a rare kind isn't read");
            file.Take(1);
            const uint32_t height = file.HighFirst(2);
            return {file.HighFirst(2), height, CountScans(bytes)};
        }
        file.Take(std::max(length, 2u) - 2);
    }
}

// The first frame of a GIF may be larger than the picture.
Outline OutlineOfGif(std::string_view bytes) {
    Reader file(bytes, 6);
    Outline outline{file.LowFirst(2), file.LowFirst(2)};
    const uint32_t flags = file.LowFirst(1);
    file.Take(2);
    if ((flags & 0x80) != 0) file.Take(size_t{3} << ((flags & 7) + 1));  // its colours
    while (file.Take(1) == "!") {
        file.Take(1);
        while (const uint32_t length = file.LowFirst(1)) file.Take(length);
    }
    file.Take(4);
    outline.Width = std::max(outline.Width, file.LowFirst(2));
    outline.Height = std::max(outline.Height, file.LowFirst(2));
    return outline;
}

Outline OutlineOf(std::string_view bytes) {
    const std::string type = PictureType(bytes);
    if (type == Png) return OutlineOfPng(bytes, true);
    if (type == Webp) return OutlineOfWebp(bytes);
    if (type == Jpeg) return OutlineOfJpeg(bytes);
    if (type == Gif) return OutlineOfGif(bytes);
    throw Error("neither a PNG nor a WebP nor a JPEG nor a GIF");
}

}  // namespace

std::string PictureType(std::string_view bytes) {
    if (bytes.starts_with("\x89PNG\r\n\x1a\n")) return Png;
    if (bytes.starts_with("RIFF") && bytes.substr(std::min<size_t>(bytes.size(), 8)).starts_with("WEBP")) return Webp;
    if (bytes.starts_with("\xFF\xD8\xFF")) return Jpeg;
    if (bytes.starts_with("GIF8")) return Gif;
    return "";
}

std::pair<int, int> ReadPictureSize(std::string_view head) {
    const std::string type = PictureType(head);
    if (type != Png && type != Webp) throw Error("neither a PNG nor a WebP");
    const Outline outline = type == Png ? OutlineOfPng(head, false) : OutlineOfWebp(head);
    return {static_cast<int>(outline.Width), static_cast<int>(outline.Height)};
}

void CheckPicture(std::string_view bytes, int longestSide) {
    // Honest files have about ten, and none.
    constexpr size_t MostScans = 50, MostBeside = 16 << 10;
    const Outline outline = OutlineOf(bytes);
    // A WebP may bring codes of its own for each 16 pixels, which take a hundred times their memory.
    const uint32_t longest = PictureType(bytes) == Webp ? longestSide / 4 : longestSide;
    if (outline.Width > longest || outline.Height > longest)
        throw Error("a picture of " + std::to_string(outline.Width) + " x " + std::to_string(outline.Height) +
                    " isn't read");
    if (outline.Scans > MostScans) throw Error("a JPEG in too many scans isn't read");
    if (outline.Beside > MostBeside) throw Error("a PNG with so much beside the picture isn't read");
}

}  // namespace engine
