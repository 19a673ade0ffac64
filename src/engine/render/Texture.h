// A picture that can be drawn. Its pixels go to the graphics card when it first comes onto the screen, so textures can
// be made, measured and replaced where there is no display. One that comes from a file leaves the card again when
// nobody has seen it for long and others need the room.
#pragma once

#include <cstdint>
#include <filesystem>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "engine/base/Pixels.h"

namespace engine {

class Texture;
using TexturePtr = std::shared_ptr<Texture>;

class Texture {
public:
    enum class Edge { Clamp, Repeat };
    enum class Format { Color, Coverage };  // coverage: one byte a pixel, drawn as white of that alpha

    explicit Texture(Pixels pixels, Edge edge = Edge::Clamp);
    Texture(int width, int height, Format format);  // empty; filled by Update
    ~Texture();
    Texture(const Texture&) = delete;
    Texture& operator=(const Texture&) = delete;

    // A PNG or WebP file. Its size is read now (throws when there is no such picture), the rest when it is needed.
    static TexturePtr FromFile(std::filesystem::path file);
    // The picture will be seen soon: another thread reads its file, and the next frames send it to the graphics card,
    // where it stays for now. Answers whether it is there, so that no frame has to wait for it.
    bool ReadAhead() const;
    // The picture may be seen at any moment, such as a hidden part of a window: it is read when nothing else is, and
    // stays while there is room. Whoever wants that says so again within AtHandInterval frames.
    void KeepAtHand() const;
    static constexpr int AtHandInterval = 16;
    // Whether these two do anything. It is off at first, since without a display hardly a frame is drawn; then nobody
    // has to wait.
    static void SetReadAhead(bool readAhead);
    static bool ReadsAhead();
    // Whether another thread reads one.
    static bool IsReading();
    // A picture that a camera draws into.
    static TexturePtr Target(int width, int height);
    // One white pixel, for plain coloured areas.
    static const Texture& White();

    int Width() const { return m_width; }
    int Height() const { return m_height; }
    // Of its file; empty where it comes from none.
    std::string Name() const { return m_file.stem().string(); }

    // Replaces a part; `bytes` are rows of the texture's own format, from the top.
    void Update(int x, int y, int width, int height, const uint8_t* bytes);

private:
    friend class Renderer;
    friend class ScreenChanges;
    struct Reading;
    // The picture isn't read ahead any more.
    void EndReading() const;
    int BytesPerPixel() const { return m_format == Format::Color ? 4 : 1; }
    void LoadBytes() const;
    // By the other thread.
    bool IsRead() const;
    void StartReading() const;
    // Begins to read the next one that should be at hand.
    static void ReadNextAtHand();
    // The picture that was read ahead and goes to the graphics card next, or none.
    static const Texture* NextReadAhead();
    // Makes m_toSend from what was read ahead, or reads it now.
    void PrepareBytes() const;
    // A number that no other pixels have.
    static uint64_t NewContent();
    // Itself and its copies of half the size and less, for when it is drawn small. What is as large as a background
    // never is.
    int SizeCount() const;
    // On the graphics card, with those.
    size_t ByteCount() const;

    struct Change {
        int x, y, width, height;
    };
    int m_width = 0, m_height = 0;
    Format m_format = Format::Color;
    Edge m_edge = Edge::Clamp;
    bool m_isTarget = false;
    std::filesystem::path m_file;
    // What the graphics card may not have yet. A file's bytes are let go once it has them.
    mutable std::vector<uint8_t> m_bytes;
    mutable Change m_change{};
    mutable std::shared_ptr<Reading> m_reading;  // by another thread, until all of it is there
    // The colours as the graphics card wants them, with the small copies behind them, and how many of these bytes it
    // has.
    mutable std::vector<uint8_t> m_toSend;
    mutable size_t m_sent = 0;
    mutable uint32_t m_name = 0;                // the graphics card's name for it; 0 until it is there
    mutable uint32_t m_framebuffer = 0;         // of a target
    mutable int m_context = 0;                  // where these two are valid
    mutable uint64_t m_content = NewContent();  // another number for other pixels
    // The last frames in which it was on the screen, and on it or close to it.
    mutable int m_frameSeen = -1, m_frameNear = -1;
    mutable int m_frameAtHand = -1;  // in which somebody last wanted it at hand
};

}  // namespace engine
