/*
 * Keeps textures and pictures on the graphics card and their total size near a fixed limit. Upload
 * and SendReadAhead both go through Send, which makes room, creates the texture if it has no name
 * yet, and copies its bytes over, for colour possibly across several frames. Letting go only
 * gathers names in garbage; DeleteReleased hands them to the driver later and needs a context.
 * StartContext raises the context count, by which each texture finds out, when it is next touched,
 * that its names are void.
 */
#include <GLES3/gl31.h>

#include "engine/base/Errors.h"
#include "engine/base/Time.h"
#include "engine/render/Renderer.h"

namespace engine {

namespace {

// Textures may die where no context is, or after it. As a global, this outlives those that others keep as statics.
struct Garbage {
    std::vector<uint32_t> textures, framebuffers;

    // Zero stands for no name, so an empty picture or a texture without a framebuffer can be
    // handed in as it is.
    void Add(uint32_t texture, uint32_t framebuffer) {
        if (texture != 0) textures.push_back(texture);
        if (framebuffer != 0) framebuffers.push_back(framebuffer);
    }
};
Garbage garbage;

int context = 0;                     // counts the graphics contexts of this run
// Plain pointers that the sums below follow, so a texture has to go through Release before it
// dies.
std::vector<const Texture*> onCard;  // in this one

// Whether pictures can lie in memory as a window does: a computer without a graphics card then only copies them there.
bool canLieAsWindows = false;
constexpr GLenum BlueFirst = 0x80E1;  // GL_BGRA_EXT
constexpr GLenum TopFirst = 0x8BBB;   // GL_FRAMEBUFFER_FLIP_Y_MESA

bool HasExtension(std::string_view name) {
    GLint count = 0;
    glGetIntegerv(GL_NUM_EXTENSIONS, &count);
    for (GLint i = 0; i < count; ++i)
        if (name == reinterpret_cast<const char*>(glGetStringi(GL_EXTENSIONS, i))) return true;
    return false;
}

// MakeRoom goes beyond this rather than let a needed texture go.
constexpr size_t RoomForTextures = 90'000'000;  // a phone ends a game in the background that takes much more
constexpr int FramesToKeep = 30;                // what was seen just now may soon be seen again
enum Use { Other, AtHand, Needed };             // of a texture, the least first

}  // namespace

// The gathered names are dropped, not deleted: in the new context the same numbers may belong to
// other textures.
void Renderer::StartContext() {
    ++context;
    garbage = {};
    onCard.clear();
    GLint major = 0, minor = 0;
    glGetIntegerv(GL_MAJOR_VERSION, &major);
    glGetIntegerv(GL_MINOR_VERSION, &minor);
    // Pairs compare the major version first: 3.1 and 3.2 pass, 3.0 doesn't. SetTopFirst calls a
    // function that came with 3.1.
    canLieAsWindows = std::pair(major, minor) >= std::pair(3, 1) && HasExtension("GL_MESA_framebuffer_flip_y") &&
                      HasExtension("GL_EXT_texture_format_BGRA8888");
}

// The lists are emptied at once because the driver may give out a deleted name again, and a second
// deletion would hit its new owner.
void Renderer::DeleteReleased() {
    glDeleteTextures(garbage.textures.size(), garbage.textures.data());
    glDeleteFramebuffers(garbage.framebuffers.size(), garbage.framebuffers.data());
    garbage.textures.clear();
    garbage.framebuffers.clear();
}

// Makes no graphics call, so it also works without a context. A name from a lost context becomes
// zero first and so stays out of the garbage.
void Renderer::Release(const Texture& texture) {
    ForgetLostContext(texture);
    if (texture.m_name == 0) return;
    garbage.Add(std::exchange(texture.m_name, 0), std::exchange(texture.m_framebuffer, 0));
    std::erase(onCard, &texture);
}

size_t Renderer::TextureBytes() const {
    size_t bytes = PictureBytes();
    for (const Texture* texture : onCard) bytes += texture->ByteCount();
    return bytes;
}

// Four bytes for each pixel: 640 by 1136 takes 2,908,160. A picture that was freed has no size and
// adds nothing.
size_t Renderer::PictureBytes() const {
    size_t bytes = 0;
    for (const Picture* picture : {&m_front, &m_back, &m_small[0], &m_small[1]})
        bytes += size_t(picture->width) * picture->height * 4;
    return bytes;
}

std::string Renderer::ListTextures() {
    std::vector<const Texture*> sorted = onCard;
    std::ranges::stable_sort(sorted, std::greater(), &Texture::m_frameNear);
    std::string text;
    for (const Texture* texture : sorted) {
        char line[80];
        std::snprintf(line, sizeof line, "%-16s %5.1f MB %6d\n", texture->Name().c_str(),
                      double(texture->ByteCount()) / 1e6, Time::FrameCount() - texture->m_frameNear);
        text += line;
    }
    return text;
}

// What is needed comes before what is at hand, and that before all others; among equals, what was seen last.
std::pair<int, int> Renderer::Worth(const Texture& texture) const {
    // At frame 100, a texture last near at frame 75 is still needed, since 75 is not below 70.
    // While the screen is covered, it would have to be 99 or later.
    const int now = Time::FrameCount(), framesToKeep = m_isCovered ? 1 : FramesToKeep;
    // Without a file it counts as needed at any age, so MakeRoom doesn't pick it.
    if (texture.m_file.empty()) return {Needed, now};
    if (texture.m_frameNear >= now - framesToKeep) return {Needed, texture.m_frameNear};
    const bool isAtHand = texture.m_frameAtHand >= now - Texture::AtHandInterval;
    return {isAtHand ? AtHand : Other, texture.m_frameSeen};
}

// Textures of less worth are left out of the sum, because MakeRoom would let them go first.
bool Renderer::HasRoomAtHand(const Texture& texture) const {
    const auto worth = Worth(texture);
    size_t bytes = PictureBytes() + texture.ByteCount();
    for (const Texture* other : onCard)
        if (Worth(*other) >= worth) bytes += other->ByteCount();
    return bytes <= RoomForTextures;
}

// With 85 MB there and 10 MB wanted, textures go until at most 80 MB are left. Release takes each
// out of onCard, which lowers the sum and ends the loop; the card's memory itself comes back with
// DeleteReleased.
void Renderer::MakeRoom(size_t bytes) const {
    while (!onCard.empty() && TextureBytes() + bytes > RoomForTextures) {
        const auto worth = [this](const Texture* texture) { return Worth(*texture); };
        const Texture* least = *std::ranges::min_element(onCard, {}, worth);
        // When even the least is needed, so are the others, and the limit is exceeded instead.
        if (Worth(*least).first == Needed) return;
        Release(*least);
    }
}

// A texture whose change still has a width isn't fully sent, so one that is halfway there doesn't
// count.
bool Renderer::Has(const Texture& texture) {
    ForgetLostContext(texture);
    return texture.m_name != 0 && texture.m_change.width == 0;
}

// The names are zeroed without going into the garbage, as their context took them along. Call this
// before trusting m_name.
void Renderer::ForgetLostContext(const Texture& texture) {
    if (texture.m_context == context) return;
    texture.m_context = context;
    texture.m_name = texture.m_framebuffer = 0;
}

// Leaves the new framebuffer bound, which UseTarget relies on for its clearing. The pixels are
// undefined until something is drawn.
Renderer::Picture Renderer::MakePicture(int width, int height) {
    Picture picture{0, 0, width, height};
    glActiveTexture(GL_TEXTURE0);
    glGenTextures(1, &picture.texture);
    glBindTexture(GL_TEXTURE_2D, picture.texture);
    if (canLieAsWindows)
        glTexImage2D(GL_TEXTURE_2D, 0, BlueFirst, width, height, 0, BlueFirst, GL_UNSIGNED_BYTE, nullptr);
    else
        glTexStorage2D(GL_TEXTURE_2D, 1, GL_RGBA8, width, height);
    // With the default wrapping, smooth reading at one edge would mix in the opposite one.
    for (const auto& [name, value] : {std::pair(GL_TEXTURE_MIN_FILTER, GL_LINEAR),
                                      {GL_TEXTURE_MAG_FILTER, GL_LINEAR},
                                      {GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE},
                                      {GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE}})
        glTexParameteri(GL_TEXTURE_2D, name, value);
    glGenFramebuffers(1, &picture.framebuffer);
    glBindFramebuffer(GL_FRAMEBUFFER, picture.framebuffer);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, picture.texture, 0);
    if (glCheckFramebufferStatus(GL_FRAMEBUFFER) != GL_FRAMEBUFFER_COMPLETE) throw Error("no picture to draw into");
    return picture;
}

// What the picture held is lost when the size changes, and its rows start bottom first again. With
// the same size nothing happens.
void Renderer::Fit(Picture& picture, int width, int height) {
    if (picture.width == width && picture.height == height) return;
    FreePicture(picture);
    picture = MakePicture(width, height);
}

// Afterwards reading and drawing are bound to two different framebuffers, so bind one before
// drawing on.
void Renderer::Copy(const Picture& from, const Picture& to, const PixelArea& area) {
    const int right = area.x + area.width, top = area.y + area.height;
    glBindFramebuffer(GL_READ_FRAMEBUFFER, from.framebuffer);
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, to.framebuffer);
    glBlitFramebuffer(area.x, area.y, right, top, area.x, area.y, right, top, GL_COLOR_BUFFER_BIT, GL_NEAREST);
}

void Renderer::SetTopFirst(Picture& picture, bool isTopFirst) {
    if (!canLieAsWindows || picture.isTopFirst == isTopFirst) return;
    picture.isTopFirst = isTopFirst;
    glBindFramebuffer(GL_FRAMEBUFFER, picture.framebuffer);
    glFramebufferParameteri(GL_FRAMEBUFFER, TopFirst, isTopFirst);
}

// The size becomes zero too, so that the next Fit makes a new picture.
void Renderer::FreePicture(Picture& picture) {
    garbage.Add(picture.texture, picture.framebuffer);
    picture = {};
}

// A target has no bytes to send and is only created. Others get their whole byte count as the
// limit, where SendReadAhead spreads them over frames.
void Renderer::Upload(const Texture& texture) const {
    ForgetLostContext(texture);
    if (texture.m_isTarget) {
        if (texture.m_name == 0) UseTarget(texture);
        return;
    }
    size_t most = texture.ByteCount();
    if (!Has(texture)) Send(texture, most);
}

void Renderer::Send(const Texture& texture, size_t& most) const {
    glActiveTexture(GL_TEXTURE0);
    if (texture.m_name == 0) {
        // Room is made before MakeTexture enters the texture in onCard; otherwise its bytes would
        // count twice.
        MakeRoom(texture.ByteCount());
        MakeTexture(texture);
    } else {
        glBindTexture(GL_TEXTURE_2D, texture.m_name);
    }
    // Rows lie without gaps. With the default of 4, a row of 5 one-byte pixels would be taken for
    // 8 bytes.
    glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
    if (texture.m_format == Texture::Format::Color) return SendRows(texture, most);

    // Only the changed rectangle goes. The row length lets the driver step through full rows: in a
    // texture 100 wide, a change at x 2, y 3 starts at byte 302. It is set back to 0 because other
    // uploads have rows as wide as what they send.
    const Texture::Change change = std::exchange(texture.m_change, {});
    glPixelStorei(GL_UNPACK_ROW_LENGTH, texture.m_width);
    glTexSubImage2D(GL_TEXTURE_2D, 0, change.x, change.y, change.width, change.height, GL_RED, GL_UNSIGNED_BYTE,
                    &texture.m_bytes[size_t(change.y) * texture.m_width + change.x]);
    glPixelStorei(GL_UNPACK_ROW_LENGTH, 0);
}

// The copies of shrinking size lie one after the other in m_toSend, and m_sent counts bytes
// through all of them, so a later call goes on where this one stopped. For 4 by 4 pixels the first
// copy takes 64 bytes; with 32 sent, the next row is 2.
void Renderer::SendRows(const Texture& texture, size_t& most) {
    if (texture.m_toSend.empty()) texture.PrepareBytes();
    size_t first = 0, end = 0;  // of a copy's bytes
    for (int size = 0; size < texture.SizeCount(); ++size, first = end) {
        // A side stops at 1: after 2 by 1 comes 1 by 1, not 1 by 0.
        const int width = std::max(texture.m_width >> size, 1), height = std::max(texture.m_height >> size, 1);
        const size_t row = size_t(width) * 4;
        end = first + row * height;
        if (texture.m_sent >= end) continue;
        const int next = static_cast<int>((texture.m_sent - first) / row);
        // At least one row goes even when the limit is smaller, so each call gets further. With
        // 100,000 bytes left and 4,096 in a row, it is 24 rows.
        const int rows = std::clamp(static_cast<int>(most / row), 1, height - next);
        glTexSubImage2D(GL_TEXTURE_2D, size, 0, next, width, rows, GL_RGBA, GL_UNSIGNED_BYTE,
                        &texture.m_toSend[texture.m_sent]);
        texture.m_sent += rows * row;
        // The limit has no sign, so taking off more than is left would wrap around to a huge
        // number.
        most -= std::min(most, rows * row);
        if (texture.m_sent < end) return;
    }
    // Reached only when the last copy is complete; clearing the change is what makes Has answer
    // yes.
    texture.EndReading();
    texture.m_change = {};
}

void Renderer::SendReadAhead() const {
    Texture::ReadNextAtHand();
    constexpr size_t MostInAFrame = 2'000'000, MostWhileWaiting = 8'000'000;
    // More may go while the last frame lacked textures. A rest smaller than a row still sends one
    // row, which brings the limit to zero and ends the loop.
    size_t most = IsComplete() ? MostInAFrame : MostWhileWaiting;
    while (const Texture* texture = most > 0 ? Texture::NextReadAhead() : nullptr) Send(*texture, most);
}

void Renderer::MakeTexture(const Texture& texture) {
    const bool isColor = texture.m_format == Texture::Format::Color;
    // The whole texture counts as changed and nothing as sent, whatever an earlier context had
    // reached.
    texture.m_change = {0, 0, texture.m_width, texture.m_height};
    texture.m_sent = 0;
    // Counts as near from now on, or MakeRoom could let it go before it is first seen.
    texture.m_frameNear = Time::FrameCount();
    onCard.push_back(&texture);
    glGenTextures(1, &texture.m_name);
    glBindTexture(GL_TEXTURE_2D, texture.m_name);
    const int sizes = texture.SizeCount();
    glTexStorage2D(GL_TEXTURE_2D, sizes, isColor ? GL_RGBA8 : GL_R8, texture.m_width, texture.m_height);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, sizes > 1 ? GL_LINEAR_MIPMAP_LINEAR : GL_LINEAR);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
    const GLint edge = texture.m_edge == Texture::Edge::Repeat ? GL_REPEAT : GL_CLAMP_TO_EDGE;
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, edge);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, edge);
    if (isColor) return;
    // Coverage reads as white, multiplied by itself.
    for (const GLenum channel :
         {GL_TEXTURE_SWIZZLE_R, GL_TEXTURE_SWIZZLE_G, GL_TEXTURE_SWIZZLE_B, GL_TEXTURE_SWIZZLE_A})
        glTexParameteri(GL_TEXTURE_2D, channel, GL_RED);
}

// Leaves the target's framebuffer bound for drawing. A new one is cleared to transparent, since
// its memory holds anything at first.
void Renderer::UseTarget(const Texture& target) {
    ForgetLostContext(target);
    if (target.m_name == 0) {
        const Picture picture = MakePicture(target.m_width, target.m_height);
        target.m_name = picture.texture;
        target.m_framebuffer = picture.framebuffer;
        onCard.push_back(&target);
        glClearColor(0, 0, 0, 0);
        glClear(GL_COLOR_BUFFER_BIT);
    }
    // ScreenChanges takes this number into its digests, so whatever shows the target counts as
    // changed after each drawing.
    target.m_content = Texture::NewContent();
    glBindFramebuffer(GL_FRAMEBUFFER, target.m_framebuffer);
}

}  // namespace engine
