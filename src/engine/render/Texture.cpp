#include "engine/render/Texture.h"

#include <bit>
#include <fstream>
#include <future>

#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "engine/base/Time.h"
#include "engine/render/Renderer.h"
#include "engine/services/Files.h"
#include "engine/services/Picture.h"
#include "engine/services/PictureFile.h"

namespace engine {

namespace {

std::pair<int, int> ReadSize(const std::filesystem::path& file) {
    std::string head(PictureHeadSize, '\0');
    std::ifstream(file, std::ios::binary).read(head.data(), PictureHeadSize);
    try {
        return ReadPictureSize(head);
    } catch (const std::exception& error) {
        throw Error(file.string() + ": " + error.what());
    }
}

void MultiplyByAlpha(std::vector<uint8_t>& bytes) {
    for (size_t i = 0; i < bytes.size(); i += 4) {
        const int alpha = bytes[i + 3];
        if (alpha == 255) continue;
        for (size_t c = i; c < i + 3; ++c) bytes[c] = uint8_t((bytes[c] * alpha + 127) / 255);
    }
}

// Writes a picture of half the size; an odd row or column at the end is left out.
void Halve(const uint8_t* from, int width, int height, uint8_t* to) {
    const size_t right = width > 1 ? 4 : 0, below = height > 1 ? size_t(width) * 4 : 0;
    for (int y = 0; y < std::max(height / 2, 1); ++y) {
        const uint8_t* corner = from + y * 2 * below;
        for (int x = 0; x < std::max(width / 2, 1); ++x, corner += right * 2)
            for (int c = 0; c < 4; ++c)
                *to++ =
                    uint8_t((corner[c] + corner[right + c] + corner[below + c] + corner[below + right + c] + 2) / 4);
    }
}

std::vector<uint8_t> MakeBytesToDraw(std::vector<uint8_t> bytes, int width, int height, int sizes) {
    MultiplyByAlpha(bytes);
    size_t first = 0;
    for (int size = 1; size < sizes; ++size) {
        const size_t next = bytes.size();
        const int halfWidth = std::max(width / 2, 1), halfHeight = std::max(height / 2, 1);
        bytes.resize(next + size_t(halfWidth) * halfHeight * 4);
        Halve(&bytes[first], width, height, &bytes[next]);
        first = next;
        width = halfWidth;
        height = halfHeight;
    }
    return bytes;
}

// Assigning {} would keep the memory.
void Discard(std::vector<uint8_t>& bytes) {
    bytes = std::vector<uint8_t>();
}

bool readsAhead = false;
std::vector<const Texture*> readAhead;  // not yet on the graphics card
std::vector<const Texture*> toRead;     // when nothing else is read

}  // namespace

struct Texture::Reading {
    std::future<std::vector<uint8_t>> bytes;
};

Texture::Texture(Pixels pixels, Edge edge) : m_width(pixels.Width), m_height(pixels.Height), m_edge(edge) {
    if (m_width <= 0 || m_height <= 0 || pixels.Bytes.size() != size_t(m_width) * m_height * 4)
        throw Error("a texture's pixels don't fill its size");
    m_bytes = std::move(pixels.Bytes);
    m_change = {0, 0, m_width, m_height};
}

Texture::Texture(int width, int height, Format format) : m_width(width), m_height(height), m_format(format) {
    if (width <= 0 || height <= 0) throw Error("a texture without size");
    m_bytes.resize(size_t(width) * height * BytesPerPixel());
    m_change = {0, 0, width, height};
}

Texture::~Texture() {
    std::erase(toRead, this);
    EndReading();
    Renderer::Release(*this);
}

TexturePtr Texture::FromFile(std::filesystem::path file) {
    const auto [width, height] = ReadSize(file);
    auto texture = std::make_shared<Texture>(1, 1, Format::Color);
    texture->m_bytes = {};
    texture->m_width = width;
    texture->m_height = height;
    texture->m_file = std::move(file);
    return texture;
}

bool Texture::ReadAhead() const {
    if (!readsAhead || m_file.empty()) return true;
    m_frameNear = Time::FrameCount();
    if (Renderer::Has(*this)) return true;
    if (!m_reading) StartReading();
    return false;
}

void Texture::KeepAtHand() const {
    if (!readsAhead || m_file.empty()) return;
    m_frameAtHand = Time::FrameCount();
    if (!m_reading && !Renderer::Has(*this) && std::ranges::find(toRead, this) == toRead.end()) toRead.push_back(this);
}

void Texture::ReadNextAtHand() {
    while (readAhead.empty() && !toRead.empty()) {
        const Texture* next = toRead.back();  // of what has come last, more is likely to be seen soon
        toRead.pop_back();
        if (!next->m_reading && !Renderer::Has(*next) && Renderer::Current()->HasRoomAtHand(*next))
            next->StartReading();
    }
}

void Texture::StartReading() const {
    m_reading = std::make_shared<Reading>();
    m_reading->bytes = std::async(std::launch::async, [name = m_file, sizes = SizeCount()] {
        Pixels pixels = DecodePicture(Files::ReadExisting(name));
        return MakeBytesToDraw(std::move(pixels.Bytes), pixels.Width, pixels.Height, sizes);
    });
    readAhead.push_back(this);
}

void Texture::SetReadAhead(bool on) {
    readsAhead = on;
}
bool Texture::ReadsAhead() {
    return readsAhead;
}

bool Texture::IsRead() const {
    return !m_toSend.empty() || m_reading->bytes.wait_for(std::chrono::seconds(0)) == std::future_status::ready;
}

bool Texture::IsReading() {
    return !std::ranges::all_of(readAhead, &Texture::IsRead);
}

const Texture* Texture::NextReadAhead() {
    const Texture* next = nullptr;
    for (const Texture* texture : readAhead)
        if (texture->IsRead() && (next == nullptr || texture->m_frameNear > next->m_frameNear)) next = texture;
    return next;
}

uint64_t Texture::NewContent() {
    static uint64_t last = 0;
    return ++last;
}

int Texture::SizeCount() const {
    constexpr int LargestPart = 1024;
    const int side = std::max(m_width, m_height);
    return m_format == Format::Color && !m_isTarget && side <= LargestPart ? std::bit_width(unsigned(side)) : 1;
}

size_t Texture::ByteCount() const {
    size_t pixels = 0;
    for (int size = 0; size < SizeCount(); ++size)
        pixels += size_t(std::max(m_width >> size, 1)) * std::max(m_height >> size, 1);
    return pixels * BytesPerPixel();
}

void Texture::EndReading() const {
    if (std::exchange(m_reading, nullptr)) std::erase(readAhead, this);
    Discard(m_toSend);
}

void Texture::PrepareBytes() const {
    m_sent = 0;
    if (m_reading) Guard("texture", [this] { m_toSend = m_reading->bytes.get(); });
    if (m_toSend.size() == ByteCount()) return;
    LoadBytes();
    m_toSend = MakeBytesToDraw(m_bytes, m_width, m_height, SizeCount());
    if (!m_file.empty()) Discard(m_bytes);
}

TexturePtr Texture::Target(int width, int height) {
    auto texture = std::make_shared<Texture>(width, height, Format::Color);
    Discard(texture->m_bytes);
    texture->m_change = {};
    texture->m_isTarget = true;
    return texture;
}

const Texture& Texture::White() {
    static const Texture white(Pixels{1, 1, {255, 255, 255, 255}});
    return white;
}

void Texture::Update(int x, int y, int width, int height, const uint8_t* bytes) {
    if (x < 0 || y < 0 || width <= 0 || height <= 0 || x + width > m_width || y + height > m_height)
        throw Error("a texture's update lies outside it");
    if (m_isTarget) throw Error("a camera's target can't be written to");
    EndReading();
    LoadBytes();
    m_file.clear();  // it is no longer what the file holds
    m_content = NewContent();
    const size_t row = size_t(width) * BytesPerPixel();
    for (int line = 0; line < height; ++line)
        std::copy_n(bytes + line * row, row, &m_bytes[(size_t(y + line) * m_width + x) * BytesPerPixel()]);
    if (m_change.width == 0) {
        m_change = {x, y, width, height};
    } else {
        const int right = std::max(m_change.x + m_change.width, x + width);
        const int bottom = std::max(m_change.y + m_change.height, y + height);
        m_change.x = std::min(m_change.x, x);
        m_change.y = std::min(m_change.y, y);
        m_change.width = right - m_change.x;
        m_change.height = bottom - m_change.y;
    }
}

void Texture::LoadBytes() const {
    if (!m_bytes.empty() || m_isTarget) return;
    m_bytes.resize(size_t(m_width) * m_height * BytesPerPixel());
    if (m_file.empty()) return;
    Guard("texture", [this] {
        Pixels pixels = DecodePicture(Files::ReadExisting(m_file));
        if (pixels.Width != m_width || pixels.Height != m_height)
            throw Error(m_file.string() + " has changed its size");
        m_bytes = std::move(pixels.Bytes);
    });
}

}  // namespace engine
