/*
 * Draws what the cameras show with OpenGL ES, into a picture that carries over from frame to
 * frame, so that areas without changes can stay. Between BeginFrame and EndFrame, Draw merely
 * notes the cameras for the screen, while one with a target texture is drawn at once. EndFrame
 * sends the textures and splits the cameras at the last one with effects: those up to it are drawn
 * whole or taken from a kept copy, those after it just where something changed. Present then
 * copies the picture to the window. Colours are kept multiplied by their alpha.
 */
#include "engine/render/Renderer.h"

#include <GLES3/gl3.h>

#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "engine/base/Time.h"
#include "engine/render/EffectPrograms.h"
#include "engine/render/Screen.h"
#include "engine/render/Shader.h"

namespace engine {

namespace {

Renderer* current = nullptr;

// Where nothing is clipped, as on the map, both leave out what clips need.
constexpr const char* WithClips = "#define CLIPS\n";

// `style` packs two things: bit 0 says additive, the rest is the clip's index, so 7 is additive
// with clip 3. `clipPlace` runs from -1 to 1 across the clip, and the fragment shader fades to
// nothing at these edges: with a fade of 10, a place of -0.95 has half strength.
constexpr const char* VertexShader = R"(
layout(location = 0) in vec3 position;
layout(location = 1) in vec2 place;
layout(location = 2) in vec4 color;
layout(location = 3) in uint style;
uniform mat4 camera;
out vec2 texturePlace;
out vec4 tint;
#ifdef CLIPS
struct Clip { vec4 x; vec4 y; vec4 fade; };
layout(std140) uniform Clips { Clip clips[256]; };
out vec2 clipPlace;
flat out vec4 clipFade;
#endif

void main() {
    gl_Position = camera * vec4(position, 1.0);
    texturePlace = place;
    // Colours are multiplied by their alpha; one that is to be added to the picture then covers nothing.
    bool additive = (style & 1u) != 0u;
    tint = vec4(color.rgb * color.a, additive ? 0.0 : color.a);
#ifdef CLIPS
    Clip clip = clips[style >> 1];
    clipPlace = vec2(dot(clip.x.xyz, vec3(position.xy, 1.0)), dot(clip.y.xyz, vec3(position.xy, 1.0)));
    clipFade = clip.fade;
#endif
}
)";

// The bias keeps pictures crisp that are drawn a little smaller than they are.
constexpr const char* FragmentShader = R"(
uniform sampler2D picture;
in vec2 texturePlace;
in vec4 tint;
out vec4 result;
const float sharper = -0.6;
#ifdef CLIPS
in vec2 clipPlace;
flat in vec4 clipFade;
#endif

void main() {
    result = texture(picture, texturePlace, sharper) * tint;
#ifdef CLIPS
    vec2 low = clamp((1.0 + clipPlace) * clipFade.xz, 0.0, 1.0);
    vec2 high = clamp((1.0 - clipPlace) * clipFade.yw, 0.0, 1.0);
    result *= low.x * low.y * high.x * high.y;
#endif
}
)";

// The overlap of {0, 0, 100, 50} and {80, 40, 50, 50} is {80, 40, 20, 10}. Without one a side is
// 0, not negative, which glScissor would refuse.
PixelArea Common(const PixelArea& one, const PixelArea& other) {
    const int x = std::max(one.x, other.x), y = std::max(one.y, other.y);
    return {x, y, std::max(std::min(one.x + one.width, other.x + other.width) - x, 0),
            std::max(std::min(one.y + one.height, other.y + other.height) - y, 0)};
}

// OpenGL gives the lowest row first, so rows are swapped end for end unless the picture was drawn
// with its top row first; of 5 rows the middle one stays.
Pixels ReadBound(int width, int height, bool topFirst) {
    Pixels pixels{width, height, std::vector<uint8_t>(size_t(width) * height * 4)};
    glPixelStorei(GL_PACK_ALIGNMENT, 1);
    glReadPixels(0, 0, width, height, GL_RGBA, GL_UNSIGNED_BYTE, pixels.Bytes.data());
    const size_t row = size_t(width) * 4;
    if (!topFirst)
        for (int y = 0; y < height / 2; ++y)
            std::swap_ranges(&pixels.Bytes[y * row], &pixels.Bytes[y * row] + row,
                             &pixels.Bytes[(height - 1 - y) * row]);
    return pixels;
}

}  // namespace

Renderer* Renderer::Current() {
    return current;
}

Renderer::Renderer() {
    if (current != nullptr) throw Error("there is a renderer already");
    StartContext();
    for (const bool clips : {false, true}) {
        const std::string beginning = clips ? WithClips : "";
        Program& program = m_programs[clips];
        program.name = MakeProgram(beginning + VertexShader, beginning + FragmentShader);
        program.matrixPlace = glGetUniformLocation(program.name, "camera");
    }
    glUniformBlockBinding(m_programs[true].name, glGetUniformBlockIndex(m_programs[true].name, "Clips"), 0);

    glGenVertexArrays(1, &m_vertexArray);
    glBindVertexArray(m_vertexArray);
    glGenBuffers(1, &m_vertexBuffer);
    glGenBuffers(1, &m_indexBuffer);
    glGenBuffers(1, &m_clipBuffer);
    glBindBuffer(GL_ARRAY_BUFFER, m_vertexBuffer);
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, m_indexBuffer);
    const auto offset = [](size_t bytes) { return reinterpret_cast<const void*>(bytes); };
    glVertexAttribPointer(0, 3, GL_FLOAT, false, sizeof(Vertex), offset(offsetof(Vertex, x)));
    glVertexAttribPointer(1, 2, GL_FLOAT, false, sizeof(Vertex), offset(offsetof(Vertex, u)));
    glVertexAttribPointer(2, 4, GL_UNSIGNED_BYTE, true, sizeof(Vertex), offset(offsetof(Vertex, color)));
    glVertexAttribIPointer(3, 1, GL_UNSIGNED_INT, sizeof(Vertex), offset(offsetof(Vertex, style)));
    for (int i = 0; i < 4; ++i) glEnableVertexAttribArray(i);

    glBindBuffer(GL_UNIFORM_BUFFER, m_clipBuffer);
    // 12 floats a clip: x, y and fade with 4 each. The buffer gets its full size once, and
    // SendClips fills the part in use.
    m_clipNumbers.resize(DrawList::MostClips * 12);
    glBufferData(GL_UNIFORM_BUFFER, m_clipNumbers.size() * sizeof(float), nullptr, GL_DYNAMIC_DRAW);
    glBindBufferBase(GL_UNIFORM_BUFFER, 0, m_clipBuffer);

    glDisable(GL_CULL_FACE);
    glDisable(GL_DEPTH_TEST);
    m_effects = std::make_unique<EffectPrograms>();
    current = this;
}

Renderer::~Renderer() {
    current = nullptr;
    for (Picture* picture : {&m_front, &m_back, &m_small[0], &m_small[1]}) FreePicture(*picture);
    for (const Program& program : m_programs) glDeleteProgram(program.name);
    glDeleteVertexArrays(1, &m_vertexArray);
    for (const uint32_t buffer : {m_vertexBuffer, m_indexBuffer, m_clipBuffer}) glDeleteBuffers(1, &buffer);
}

void Renderer::BeginFrame(bool visible) {
    if (visible && !m_visible && Texture::ReadsAhead()) m_canWait = false;  // the frames between were left out
    m_visible = visible;
    m_isDrawn = false;
    m_shown.clear();
    DeleteReleased();
    if (!visible && !Texture::ReadsAhead()) return;
    SendReadAhead();
    if (!IsComplete() || !m_canWait) {
        // After a frame that lacked textures, or when this one can't wait for them, the noted
        // changes no longer tell what the picture holds, so it has to be drawn whole.
        m_missing.clear();
        m_changes.Forget();
        m_behindChanges.Forget();
    }
    MakeRoom(0);
    if (m_front.width == Screen::PixelWidth() && m_front.height == Screen::PixelHeight()) return;
    // A new picture holds nothing of the last frame, and the kept blur has the old size, so
    // neither can be built on.
    FreePicture(m_front);
    FreePicture(m_back);
    m_front = MakePicture(Screen::PixelWidth(), Screen::PixelHeight());
    m_changes.Forget();
    m_blurred = {};
}

void Renderer::Draw(const CameraView& view, const DrawList& list, std::span<const CameraEffect> effects,
                    const Texture* target) {
    if (target == nullptr) {
        // Keeps the address of the list, which must therefore live until EndFrame has drawn it.
        m_shown.push_back({view, &list, effects});
        return;
    }
    list.Finish();
    // Uploading binds textures, so it comes before anything is set up for drawing.
    for (const Texture* texture : list.m_textures) Upload(*texture);
    UseTarget(*target);
    const PixelArea region = view.AreaIn(target->Width(), target->Height());
    if (view.Clear == ClearMode::Color) Clear(view.Background, region);
    Look(view, region, list.HasClips(), true);
    Send(list, list.m_indices);
    for (const DrawList::Batch& batch : list.m_batches)
        DrawTriangles(*batch.texture, batch.firstIndex, batch.indexCount);
}

void Renderer::EndFrame() {
    // Draws once a frame: ReadScreen may have called it already, and a second run would add the
    // cameras again.
    if ((!m_visible && !Texture::ReadsAhead()) || std::exchange(m_isDrawn, true)) return;
    // `behind` counts the cameras up to the last one with effects. With four cameras and effects
    // on the second alone it is 2: the first two go below, the others are drawn over the result.
    size_t behind = m_shown.size();
    while (behind > 0 && m_shown[behind - 1].effects.empty()) --behind;
    for (const Shown& shown : m_shown) shown.list->Finish();
    if (std::exchange(m_behindCount, behind) != behind) m_changes.Forget();
    if (behind > 0) m_behindChanges.Begin(m_front.width, m_front.height);
    m_changes.Begin(m_front.width, m_front.height);
    for (size_t i = 0; i < m_shown.size(); ++i)
        (i < behind ? m_behindChanges : m_changes).Add(m_shown[i].view, *m_shown[i].list);
    SendTextures();
    // Leaves m_front untouched, so the window goes on showing the last picture until the textures
    // are in.
    if (!IsComplete() && !m_isCovered) return;
    m_canWait = true;
    if (!m_visible) return glFlush();  // lets go of deleted textures

    // Effects read the picture as a texture, whose lowest row comes first.
    SetTopFirst(m_front, behind == 0);
    const bool isNew = behind > 0 && DrawBehind(behind);
    if (isNew) m_changes.Forget();
    if (behind == 0) ForgetEffects();
    m_changes.Find();
    glBindFramebuffer(GL_FRAMEBUFFER, m_front.framebuffer);
    const bool isFilled = !m_shown.empty() && m_shown[0].view.FillsPicture();
    // A changed area needs its ground before the cameras in front are drawn: black when nothing
    // lies behind and the first camera leaves gaps, the kept blur from m_back when DrawBehind drew
    // nothing, or else what it has just drawn.
    for (const PixelArea& area : m_changes.Areas()) {
        if (behind == 0 && !isFilled) Clear(Color::Black(), area);
        if (behind > 0 && !isNew) Copy(m_back, m_front, area);
    }
    for (size_t i = behind; i < m_shown.size(); ++i) DrawChanges(m_shown[i], m_changes, i - behind);
}

void Renderer::ForgetEffects() {
    m_blurred.isKept = false;
    for (Picture* picture : {&m_back, &m_small[0], &m_small[1]}) FreePicture(*picture);
}

// Effects take the whole picture, and leave none on which the next frame can build.
bool Renderer::DrawBehind(size_t count) {
    m_behindChanges.Find();
    // A change is remembered in isOld, as the next frame may show none: with a blur made in frame
    // 100, a change in frame 103 is drawn in frame 108. Until then the answer is false, and the
    // copy in m_back serves.
    m_blurred.isOld |= !m_behindChanges.Areas().empty();
    // Asked in any case, since it also notes the blur and the view for the next frame.
    const bool keeps = KeepsBlurred(count);
    constexpr int Interval = 8;  // nobody sees more of what moves behind a window
    const bool isRecent = Time::FrameCount() - m_blurred.frame < Interval;
    if (keeps && m_blurred.isKept && (!m_blurred.isOld || isRecent)) return false;

    // Forgetting makes Find report the whole picture, which the loop below then draws onto the
    // cleared ground.
    m_behindChanges.Forget();
    m_behindChanges.Find();
    glBindFramebuffer(GL_FRAMEBUFFER, m_front.framebuffer);
    Clear(Color::Black(), {0, 0, m_front.width, m_front.height});
    for (size_t i = 0; i < count; ++i) {
        DrawChanges(m_shown[i], m_behindChanges, i);
        if (!m_shown[i].effects.empty()) Apply(m_shown[i].effects);
    }
    m_blurred.isKept = keeps;
    if (!keeps) return true;
    // Copied after the effects, since Apply can use m_back as well and would overwrite it.
    Fit(m_back, m_front.width, m_front.height);
    Copy(m_front, m_back, {0, 0, m_front.width, m_front.height});
    m_blurred.isOld = false;
    m_blurred.frame = Time::FrameCount();
    return true;
}

// Whether there is just a blur, and it is the one of the last frame.
bool Renderer::KeepsBlurred(size_t count) {
    const auto hasEffects = [](const Shown& shown) { return !shown.effects.empty(); };
    // The last of `count` cameras has effects, see EndFrame, so effects[0] exists.
    const Shown& last = m_shown[count - 1];
    const auto* blur = std::get_if<BlurEffect>(&last.effects[0]);
    if (blur == nullptr || last.effects.size() > 1 || std::ranges::count_if(m_shown, hasEffects) > 1) return false;
    // Compares with the values noted before and stores the new ones at once, so a blur that is
    // still growing is not kept.
    return std::exchange(m_blurred.blur, *blur) == *blur && std::exchange(m_blurred.view, last.view) == last.view;
}

void Renderer::DrawChanges(const Shown& shown, ScreenChanges& changes, size_t camera) {
    const CameraView& view = shown.view;
    const PixelArea region = view.AreaIn(m_front.width, m_front.height);
    if (region.width <= 0 || region.height <= 0) return;
    glBindFramebuffer(GL_FRAMEBUFFER, m_front.framebuffer);
    if (view.Clear == ClearMode::Color)
        for (const PixelArea& area : changes.Areas()) Clear(view.Background, Common(region, area));
    const std::vector<ScreenChanges::Piece>& pieces = changes.Cut(camera);
    if (pieces.empty()) return;
    Look(view, region, shown.list->HasClips(), false);
    Send(*shown.list, changes.Indices());
    // Triangles may reach beyond an area. Without the scissor, a half clear one would be blended a
    // second time onto pixels outside that already show it.
    glEnable(GL_SCISSOR_TEST);
    for (const auto& [area, texture, firstIndex, indexCount] : pieces) {
        glScissor(area.x, area.y, area.width, area.height);
        DrawTriangles(*texture, firstIndex, indexCount);
    }
    glDisable(GL_SCISSOR_TEST);
}

// glClear heeds the scissor but not the viewport. The colour is multiplied by alpha like those of
// the shaders: white at half alpha is stored as 0.5 four times.
void Renderer::Clear(const Color& color, const PixelArea& area) {
    glEnable(GL_SCISSOR_TEST);
    glScissor(area.x, area.y, area.width, area.height);
    glClearColor(color.r * color.a, color.g * color.a, color.b * color.a, color.a);
    glClear(GL_COLOR_BUFFER_BIT);
    glDisable(GL_SCISSOR_TEST);
}

void Renderer::SendTextures() {
    const int now = Time::FrameCount();
    const auto each = [this](auto act) {
        for (const Shown& shown : m_shown)
            for (const Texture* texture : shown.list->m_textures) act(*texture);
    };
    each([this, now](const Texture& texture) {
        if (texture.m_frameSeen != now) return;
        // A frame that can't wait sends what it shows now; otherwise a texture that isn't ready is
        // noted as missing and may hold back the frame.
        if (texture.ReadAhead() || !m_canWait)
            Upload(texture);
        else
            m_missing.push_back(&texture);
    });
    // A cover also waits for what comes in as it goes.
    each([this, now](const Texture& texture) {
        if (texture.m_frameNear == now && !texture.ReadAhead() && m_isCovered) m_missing.push_back(&texture);
    });
}

// Chooses the program that DrawTriangles relies on. The matrix goes by columns, so elements 1, 5,
// 9 and 13 are the ones that turn y over.
void Renderer::Look(const CameraView& view, const PixelArea& region, bool hasClips, bool isTarget) const {
    glViewport(region.x, region.y, region.width, region.height);
    std::array<float, 16> matrix = view.Matrix(region.width, region.height);
    // Textures begin with their top row, the screen with its lowest.
    if (isTarget)
        for (int column = 0; column < 4; ++column) matrix[column * 4 + 1] *= -1;
    const Program& program = m_programs[hasClips];
    glUseProgram(program.name);
    glUniformMatrix4fv(program.matrixPlace, 1, false, matrix.data());
}

void Renderer::Send(const DrawList& list, std::span<const uint32_t> indices) {
    glBindVertexArray(m_vertexArray);
    glBindBuffer(GL_ARRAY_BUFFER, m_vertexBuffer);
    glBufferData(GL_ARRAY_BUFFER, list.m_vertexCount * sizeof(Vertex), list.m_vertices.get(), GL_STREAM_DRAW);
    glBufferData(GL_ELEMENT_ARRAY_BUFFER, indices.size_bytes(), indices.data(), GL_STREAM_DRAW);

    if (list.HasClips()) SendClips(list);

    glActiveTexture(GL_TEXTURE0);
    // Apply turns blending off, so it is turned on each time. Colours carry their alpha already;
    // with alpha 0 the picture below stays whole and the colour is added.
    glEnable(GL_BLEND);
    glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
}

// The order x, y, fade is that of Clip in the shader. Three clips make 36 floats, so 144 bytes are
// sent. More than MostClips would overrun m_clipNumbers.
void Renderer::SendClips(const DrawList& list) {
    float* numbers = m_clipNumbers.data();
    for (const DrawList::Clip& clip : list.m_clips)
        for (const float* row : {clip.x, clip.y, clip.fade}) numbers = std::copy_n(row, 4, numbers);
    glBindBuffer(GL_UNIFORM_BUFFER, m_clipBuffer);
    glBufferSubData(GL_UNIFORM_BUFFER, 0, (numbers - m_clipNumbers.data()) * sizeof(float), m_clipNumbers.data());
}

void Renderer::DrawTriangles(const Texture& texture, uint32_t firstIndex, uint32_t indexCount) {
    // Under a cover a frame is drawn though textures are missing.
    if (!Has(texture)) return;  // left out
    glBindTexture(GL_TEXTURE_2D, texture.m_name);
    glDrawElements(GL_TRIANGLES, indexCount, GL_UNSIGNED_INT,
                   reinterpret_cast<const void*>(firstIndex * sizeof(uint32_t)));
}

void Renderer::Apply(std::span<const CameraEffect> effects) {
    // Each pass reads one picture and writes another.
    glDisable(GL_BLEND);
    // Reading and writing one texture at the same time is undefined, hence the two pictures.
    const auto draw = [this](const Picture& from, const Picture& to) {
        glBindFramebuffer(GL_FRAMEBUFFER, to.framebuffer);
        glViewport(0, 0, to.width, to.height);
        glActiveTexture(GL_TEXTURE0);
        glBindTexture(GL_TEXTURE_2D, from.texture);
        glDrawArrays(GL_TRIANGLES, 0, 3);
    };
    const auto run = [&](EffectPrograms::Pass pass) {
        switch (pass) {
            case EffectPrograms::Pass::Whole:
                Fit(m_back, m_front.width, m_front.height);
                draw(m_front, m_back);
                // The swaps keep the newest result in m_front, or in m_small[0] for the small
                // ones, so that passes of a kind can follow each other.
                std::swap(m_front, m_back);
                break;
            case EffectPrograms::Pass::Shrink:
                for (Picture& small : m_small) Fit(small, Screen::Width() / 3, Screen::Height() / 3);
                draw(m_front, m_small[0]);
                break;
            case EffectPrograms::Pass::Small:
                draw(m_small[0], m_small[1]);
                std::swap(m_small[0], m_small[1]);
                break;
            case EffectPrograms::Pass::Grow:
                draw(m_small[0], m_front);
                break;
        }
    };
    m_effects->Apply(effects, std::ref(run));
}

void Renderer::Present(int windowWidth, int windowHeight) {
    if (!m_visible) return;
    // Fits the picture into the window and centres it. A picture of 1080 by 1920 in a window 1200
    // wide and 1920 high has scale 1 and 60 pixels of black on either side.
    const float scale = std::min(float(windowWidth) / m_front.width, float(windowHeight) / m_front.height);
    const int width = std::lround(m_front.width * scale), height = std::lround(m_front.height * scale);
    const int left = (windowWidth - width) / 2, bottom = (windowHeight - height) / 2;
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, 0);
    if (width < windowWidth || height < windowHeight) {
        glClearColor(0, 0, 0, 1);
        glClear(GL_COLOR_BUFFER_BIT);
    } else {
        const GLenum color = GL_COLOR;
        glInvalidateFramebuffer(GL_DRAW_FRAMEBUFFER, 1, &color);  // a phone needn't fetch what the window held
    }
    glBindFramebuffer(GL_READ_FRAMEBUFFER, m_front.framebuffer);
    glBlitFramebuffer(0, 0, m_front.width, m_front.height, left, bottom, left + width, bottom + height,
                      GL_COLOR_BUFFER_BIT, scale == 1 ? GL_NEAREST : GL_LINEAR);
}

Pixels Renderer::ReadScreen() {
    if (!m_visible) {
        if (!m_redraw) throw Error("the frame was not drawn");
        // A frame that was left out has to be drawn first.
        m_redraw();
    }
    EndFrame();
    glBindFramebuffer(GL_FRAMEBUFFER, m_front.framebuffer);
    Pixels pixels = ReadBound(m_front.width, m_front.height, false);
    // The alpha left over from blending means nothing on the screen.
    for (size_t i = 3; i < pixels.Bytes.size(); i += 4) pixels.Bytes[i] = 255;
    return pixels;
}

Pixels Renderer::ReadTarget(const Texture& target) {
    ForgetLostContext(target);
    if (!target.m_isTarget || target.m_framebuffer == 0) throw Error("no camera has drawn into this texture");
    glBindFramebuffer(GL_FRAMEBUFFER, target.m_framebuffer);
    Pixels pixels = ReadBound(target.m_width, target.m_height, true);
    // Divides the alpha out again: 64 at alpha 128 becomes 127. Additive light can exceed its
    // alpha, as 200 at alpha 100 would give 510, hence the limit. Alpha 0 can't be divided by, and
    // 255 would change nothing.
    for (size_t i = 0; i < pixels.Bytes.size(); i += 4)
        if (const int alpha = pixels.Bytes[i + 3]; alpha > 0 && alpha < 255)
            for (int c = 0; c < 3; ++c) pixels.Bytes[i + c] = uint8_t(std::min(255, pixels.Bytes[i + c] * 255 / alpha));
    return pixels;
}

}  // namespace engine
