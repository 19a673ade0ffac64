#include "engine/render/Renderer.h"

#include <GLES3/gl3.h>

#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "engine/render/EffectPrograms.h"
#include "engine/render/Screen.h"
#include "engine/render/Shader.h"

namespace engine {

namespace {

Renderer* current = nullptr;

// Textures may die where no context is, or after it. As a global, this outlives those that others keep as statics.
struct Garbage {
    std::vector<uint32_t> textures, framebuffers;

    void Add(uint32_t texture, uint32_t framebuffer) {
        if (texture != 0) textures.push_back(texture);
        if (framebuffer != 0) framebuffers.push_back(framebuffer);
    }
};
Garbage garbage;

int context = 0;  // counts the graphics contexts of this run

constexpr const char* VertexShader = R"(
layout(location = 0) in vec3 position;
layout(location = 1) in vec2 place;
layout(location = 2) in vec4 color;
layout(location = 3) in uint style;
struct Clip { vec4 x; vec4 y; vec4 fade; };
layout(std140) uniform Clips { Clip clips[256]; };
uniform mat4 camera;
out vec2 texturePlace;
out vec4 tint;
out vec2 clipPlace;
flat out vec4 clipFade;
flat out int unit;

void main() {
    gl_Position = camera * vec4(position, 1.0);
    texturePlace = place;
    // Colours are multiplied by their alpha; one that is to be added to the picture then covers nothing.
    bool additive = (style & 256u) != 0u;
    tint = vec4(color.rgb * color.a, additive ? 0.0 : color.a);
    unit = int(style & 255u);
    Clip clip = clips[style >> 16];
    clipPlace = vec2(dot(clip.x.xyz, vec3(position.xy, 1.0)), dot(clip.y.xyz, vec3(position.xy, 1.0)));
    clipFade = clip.fade;
}
)";

// The bias keeps pictures crisp that are drawn a little smaller than they are.
constexpr const char* FragmentShader = R"(
uniform sampler2D pictures[4];
in vec2 texturePlace;
in vec4 tint;
in vec2 clipPlace;
flat in vec4 clipFade;
flat in int unit;
out vec4 result;
const float sharper = -0.6;

void main() {
    vec4 texel;
    if (unit == 0) texel = texture(pictures[0], texturePlace, sharper);
    else if (unit == 1) texel = texture(pictures[1], texturePlace, sharper);
    else if (unit == 2) texel = texture(pictures[2], texturePlace, sharper);
    else texel = texture(pictures[3], texturePlace, sharper);
    vec2 low = clamp((1.0 + clipPlace) * clipFade.xz, 0.0, 1.0);
    vec2 high = clamp((1.0 - clipPlace) * clipFade.yw, 0.0, 1.0);
    result = texel * tint * (low.x * low.y * high.x * high.y);
}
)";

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
    ++context;
    garbage = {};
    m_program = MakeProgram(VertexShader, FragmentShader);
    glUseProgram(m_program);
    m_matrixPlace = glGetUniformLocation(m_program, "camera");
    const int units[4] = {0, 1, 2, 3};
    glUniform1iv(glGetUniformLocation(m_program, "pictures"), 4, units);
    glUniformBlockBinding(m_program, glGetUniformBlockIndex(m_program, "Clips"), 0);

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
    glDeleteProgram(m_program);
    glDeleteVertexArrays(1, &m_vertexArray);
    for (const uint32_t buffer : {m_vertexBuffer, m_indexBuffer, m_clipBuffer}) glDeleteBuffers(1, &buffer);
}

void Renderer::Release(const Texture& texture) {
    ForgetLostContext(texture);
    garbage.Add(texture.m_name, texture.m_framebuffer);
}

void Renderer::ForgetLostContext(const Texture& texture) {
    if (texture.m_context == context) return;
    texture.m_context = context;
    texture.m_name = texture.m_framebuffer = 0;
}

Renderer::Picture Renderer::MakePicture(int width, int height) {
    Picture picture{0, 0, width, height};
    glActiveTexture(GL_TEXTURE0);
    glGenTextures(1, &picture.texture);
    glBindTexture(GL_TEXTURE_2D, picture.texture);
    glTexStorage2D(GL_TEXTURE_2D, 1, GL_RGBA8, width, height);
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

void Renderer::FreePicture(Picture& picture) {
    garbage.Add(picture.texture, picture.framebuffer);
    picture = {};
}

void Renderer::BeginFrame(bool visible) {
    m_visible = visible;
    glDeleteTextures(garbage.textures.size(), garbage.textures.data());
    glDeleteFramebuffers(garbage.framebuffers.size(), garbage.framebuffers.data());
    garbage.textures.clear();
    garbage.framebuffers.clear();
    if (!visible) return;
    // One a frame, so that none of them takes long.
    if (const TexturePtr texture = Texture::NextReadAhead()) Upload(*texture);

    if (m_front.width != Screen::PixelWidth() || m_front.height != Screen::PixelHeight()) {
        FreePicture(m_front);
        FreePicture(m_back);
        m_front = MakePicture(Screen::PixelWidth(), Screen::PixelHeight());
    }
    glBindFramebuffer(GL_FRAMEBUFFER, m_front.framebuffer);
    glClearColor(0, 0, 0, 1);
    glClear(GL_COLOR_BUFFER_BIT);
}

void Renderer::Draw(const CameraView& view, const DrawList& list, std::span<const CameraEffect> effects,
                    const Texture* target) {
    if (!m_visible && target == nullptr) return;
    list.Finish();
    // Uploading binds textures, so it comes before anything is set up for drawing.
    for (const Texture* texture : list.m_textures) Upload(*texture);

    int width = m_front.width, height = m_front.height;
    if (target != nullptr) {
        width = target->Width();
        height = target->Height();
        UseTarget(*target);
    } else {
        glBindFramebuffer(GL_FRAMEBUFFER, m_front.framebuffer);
    }
    const int left = std::lround(view.Region.x * width), bottom = std::lround(view.Region.y * height);
    width = std::lround(view.Region.width * width);
    height = std::lround(view.Region.height * height);
    if (width <= 0 || height <= 0) return;
    glViewport(left, bottom, width, height);
    if (view.Clear == ClearMode::Color) {
        const Color& c = view.Background;
        glEnable(GL_SCISSOR_TEST);
        glScissor(left, bottom, width, height);
        glClearColor(c.r * c.a, c.g * c.a, c.b * c.a, c.a);
        glClear(GL_COLOR_BUFFER_BIT);
        glDisable(GL_SCISSOR_TEST);
    }

    std::array<float, 16> matrix = view.Matrix(width, height);
    // Textures begin with their top row, the screen with its lowest.
    if (target != nullptr)
        for (int column = 0; column < 4; ++column) matrix[column * 4 + 1] *= -1;
    glUseProgram(m_program);
    glUniformMatrix4fv(m_matrixPlace, 1, false, matrix.data());
    DrawBatches(list);

    if (target == nullptr && !effects.empty()) Apply(effects);
}

void Renderer::DrawBatches(const DrawList& list) {
    if (list.m_batches.empty()) return;
    glBindVertexArray(m_vertexArray);
    glBindBuffer(GL_ARRAY_BUFFER, m_vertexBuffer);
    glBufferData(GL_ARRAY_BUFFER, list.m_vertexCount * sizeof(Vertex), list.m_vertices.get(), GL_STREAM_DRAW);
    const DrawList::Batch& lastBatch = list.m_batches.back();
    glBufferData(GL_ELEMENT_ARRAY_BUFFER, (lastBatch.firstIndex + lastBatch.indexCount) * sizeof(uint32_t),
                 list.m_indices.data(), GL_STREAM_DRAW);

    float* numbers = m_clipNumbers.data();
    for (const DrawList::Clip& clip : list.m_clips)
        for (const float* row : {clip.x, clip.y, clip.fade}) numbers = std::copy_n(row, 4, numbers);
    glBindBuffer(GL_UNIFORM_BUFFER, m_clipBuffer);
    glBufferSubData(GL_UNIFORM_BUFFER, 0, (numbers - m_clipNumbers.data()) * sizeof(float), m_clipNumbers.data());

    glEnable(GL_BLEND);
    glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    for (const DrawList::Batch& batch : list.m_batches) {
        for (uint32_t unit = 0; unit < DrawList::TextureUnits; ++unit) {
            // An unused unit gets a picture too: some drivers read them all.
            const Texture* texture = batch.textures[unit] != nullptr ? batch.textures[unit] : list.m_textures[0];
            glActiveTexture(GL_TEXTURE0 + unit);
            glBindTexture(GL_TEXTURE_2D, texture->m_name);
        }
        glDrawElements(GL_TRIANGLES, batch.indexCount, GL_UNSIGNED_INT,
                       reinterpret_cast<const void*>(batch.firstIndex * sizeof(uint32_t)));
    }
    glDisable(GL_BLEND);
}

void Renderer::Upload(const Texture& texture) {
    ForgetLostContext(texture);
    if (texture.m_isTarget) {
        if (texture.m_name == 0) UseTarget(texture);
        return;
    }
    if (texture.m_name != 0 && texture.m_change.width == 0) return;
    glActiveTexture(GL_TEXTURE0);
    if (texture.m_name == 0)
        MakeTexture(texture);
    else
        glBindTexture(GL_TEXTURE_2D, texture.m_name);

    const bool isColor = texture.m_format == Texture::Format::Color;
    const Texture::Change change = std::exchange(texture.m_change, {});
    const auto send = [&](const std::vector<uint8_t>& bytes) {
        glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
        glPixelStorei(GL_UNPACK_ROW_LENGTH, texture.m_width);
        glTexSubImage2D(GL_TEXTURE_2D, 0, change.x, change.y, change.width, change.height, isColor ? GL_RGBA : GL_RED,
                        GL_UNSIGNED_BYTE,
                        &bytes[(size_t(change.y) * texture.m_width + change.x) * texture.BytesPerPixel()]);
        glPixelStorei(GL_UNPACK_ROW_LENGTH, 0);
    };
    if (isColor) {
        send(texture.BytesToDraw());
        glGenerateMipmap(GL_TEXTURE_2D);
    } else {
        send(texture.m_bytes);
    }
    if (!texture.m_file.empty()) texture.m_bytes = {};
}

void Renderer::MakeTexture(const Texture& texture) {
    const bool isColor = texture.m_format == Texture::Format::Color;
    texture.m_change = {0, 0, texture.m_width, texture.m_height};
    glGenTextures(1, &texture.m_name);
    glBindTexture(GL_TEXTURE_2D, texture.m_name);
    const int levels = isColor ? std::bit_width(unsigned(std::max(texture.m_width, texture.m_height))) : 1;
    glTexStorage2D(GL_TEXTURE_2D, levels, isColor ? GL_RGBA8 : GL_R8, texture.m_width, texture.m_height);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, isColor ? GL_LINEAR_MIPMAP_LINEAR : GL_LINEAR);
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

void Renderer::UseTarget(const Texture& target) {
    ForgetLostContext(target);
    if (target.m_name == 0) {
        const Picture picture = MakePicture(target.m_width, target.m_height);
        target.m_name = picture.texture;
        target.m_framebuffer = picture.framebuffer;
        glClearColor(0, 0, 0, 0);
        glClear(GL_COLOR_BUFFER_BIT);
    }
    glBindFramebuffer(GL_FRAMEBUFFER, target.m_framebuffer);
}

void Renderer::Apply(std::span<const CameraEffect> effects) {
    const auto makeLike = [](Picture& picture, int width, int height) {
        if (picture.width == width && picture.height == height) return;
        FreePicture(picture);
        picture = MakePicture(width, height);
    };
    // Each pass reads one picture and writes another.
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
                makeLike(m_back, m_front.width, m_front.height);
                draw(m_front, m_back);
                std::swap(m_front, m_back);
                break;
            case EffectPrograms::Pass::Shrink:
                for (Picture& small : m_small) makeLike(small, Screen::Width() / 2, Screen::Height() / 2);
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
    const float scale = std::min(float(windowWidth) / m_front.width, float(windowHeight) / m_front.height);
    const int width = std::lround(m_front.width * scale), height = std::lround(m_front.height * scale);
    const int left = (windowWidth - width) / 2, bottom = (windowHeight - height) / 2;
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, 0);
    glClearColor(0, 0, 0, 1);
    glClear(GL_COLOR_BUFFER_BIT);
    glBindFramebuffer(GL_READ_FRAMEBUFFER, m_front.framebuffer);
    glBlitFramebuffer(0, 0, m_front.width, m_front.height, left, bottom, left + width, bottom + height,
                      GL_COLOR_BUFFER_BIT, GL_LINEAR);
}

Pixels Renderer::ReadScreen() {
    if (!m_visible) {
        if (!m_redraw) throw Error("the frame was not drawn");
        m_redraw();
    }
    glBindFramebuffer(GL_FRAMEBUFFER, m_front.framebuffer);
    Pixels pixels = ReadBound(m_front.width, m_front.height, false);
    for (size_t i = 3; i < pixels.Bytes.size(); i += 4) pixels.Bytes[i] = 255;
    return pixels;
}

Pixels Renderer::ReadTarget(const Texture& target) {
    ForgetLostContext(target);
    if (!target.m_isTarget || target.m_framebuffer == 0) throw Error("no camera has drawn into this texture");
    glBindFramebuffer(GL_FRAMEBUFFER, target.m_framebuffer);
    Pixels pixels = ReadBound(target.m_width, target.m_height, true);
    for (size_t i = 0; i < pixels.Bytes.size(); i += 4)
        if (const int alpha = pixels.Bytes[i + 3]; alpha > 0 && alpha < 255)
            for (int c = 0; c < 3; ++c) pixels.Bytes[i + c] = uint8_t(std::min(255, pixels.Bytes[i + c] * 255 / alpha));
    return pixels;
}

}  // namespace engine
