#include "engine/render/EffectPrograms.h"

#include <GLES3/gl3.h>

#include "engine/base/Time.h"
#include "engine/render/Screen.h"
#include "engine/render/Shader.h"

namespace engine {

namespace {

// One triangle that covers the whole picture.
constexpr const char* EffectVertexShader = R"(
out vec2 place;
void main() {
    place = vec2(gl_VertexID == 1 ? 2.0 : 0.0, gl_VertexID == 2 ? 2.0 : 0.0);
    gl_Position = vec4(place * 2.0 - 1.0, 0.0, 1.0);
}
)";

constexpr const char* Beginning = R"(
uniform sampler2D picture;
uniform vec4 numbers;
uniform vec4 more;
in vec2 place;
out vec4 result;
)";

constexpr const char* CopyShader = R"(
void main() { result = texture(picture, place); }
)";

// numbers: a quarter of a texel of the smaller picture.
constexpr const char* ShrinkShader = R"(
void main() {
    vec4 sum = vec4(0.0);
    for (int i = 0; i < 16; ++i) sum += texture(picture, place + (vec2(i & 3, i >> 2) - 1.5) * numbers.xy);
    result = sum / 16.0;
}
)";

// numbers: the step between samples. A bell curve of nine texels in five reads.
constexpr const char* Blur = R"(
void main() {
    vec2 near = numbers.xy * 1.3846, far = numbers.xy * 3.2308;
    result = texture(picture, place) * 0.2270 +
             (texture(picture, place + near) + texture(picture, place - near)) * 0.3162 +
             (texture(picture, place + far) + texture(picture, place - far)) * 0.0703;
}
)";

// numbers: centre, intensity.
constexpr const char* RadialBlur = R"(
void main() {
    vec2 away = (place - numbers.xy) * numbers.z;
    vec4 sum = vec4(0.0);
    for (int i = 0; i < 12; ++i) sum += texture(picture, place - away * (float(i) / 11.0));
    result = sum / 12.0;
}
)";

// waves: centre, radius of the ring, its strength; numbers: how many, height of a picture as wide as 1.
constexpr const char* ShockWave = R"(
uniform vec4 waves[16];
void main() {
    vec2 shift = vec2(0.0);
    for (int i = 0; i < int(numbers.x); ++i) {
        vec2 away = (place - waves[i].xy) * vec2(1.0, numbers.y);
        float distance = length(away);
        float fromRing = (distance - waves[i].z) / 0.08;
        float push = waves[i].w * fromRing * exp(-fromRing * fromRing);
        if (distance > 0.0) shift += away / distance * push;
    }
    result = texture(picture, place - shift / vec2(1.0, numbers.y));
}
)";

// numbers: centre, radius; more: angle.
constexpr const char* Twirl = R"(
void main() {
    vec2 away = (place - numbers.xy) / max(numbers.zw, vec2(0.0001));
    float inside = max(0.0, 1.0 - length(away));
    float angle = more.x * inside * inside;
    vec2 turned = vec2(away.x * cos(angle) - away.y * sin(angle), away.x * sin(angle) + away.y * cos(angle));
    result = texture(picture, numbers.xy + turned * numbers.zw);
}
)";

// numbers: half the height that stays open, width of its soft edge.
constexpr const char* Bars = R"(
void main() {
    float open = 1.0 - smoothstep(numbers.x - numbers.y, numbers.x, abs(place.y - 0.5));
    result = vec4(texture(picture, place).rgb * open, 1.0);
}
)";

// numbers: offset.
constexpr const char* Shake = R"(
void main() { result = texture(picture, place + numbers.xy); }
)";

// A disc of points, evenly spread: the angle between two is the golden one.
constexpr const char* Disc = R"(
vec2 discPoint(int i, float count) {
    float angle = float(i) * 2.39996;
    return vec2(cos(angle), sin(angle)) * sqrt((float(i) + 0.5) / count);
}
)";

// numbers: middle and half height of what is sharp; more: the largest blur's width and height.
constexpr const char* DepthOfField = R"(
void main() {
    float soft = clamp((abs(place.y - numbers.x) - numbers.y) * 3.0, 0.0, 1.0);
    vec4 sum = vec4(0.0);
    for (int i = 0; i < 24; ++i) sum += texture(picture, place + discPoint(i, 24.0) * more.xy * soft);
    result = sum / 24.0;
}
)";

// numbers: intensity; more: how far colours part, in width and height.
constexpr const char* Vignette = R"(
void main() {
    vec2 away = place - 0.5;
    float corner = dot(away, away) * 2.0;
    vec2 part = away * corner * more.xy * 2.0;
    vec4 color = texture(picture, place);
    result = vec4(texture(picture, place - part).r, color.g, texture(picture, place + part).b, color.a);
    result.rgb *= clamp(1.0 - corner * corner * numbers.x * 0.5, 0.0, 1.0);
}
)";

// numbers: intensity, threshold; more: reach in width and height. Light is screened over the picture.
constexpr const char* Bloom = R"(
void main() {
    vec3 light = vec3(0.0);
    for (int i = 0; i < 32; ++i)
        light += max(texture(picture, place + discPoint(i, 32.0) * more.xy).rgb - numbers.y, 0.0);
    vec4 color = texture(picture, place);
    result = vec4(1.0 - (1.0 - color.rgb) * (1.0 - clamp(light / 32.0 * numbers.x, 0.0, 1.0)), color.a);
}
)";

// Centres whose height is measured in screen widths.
Vector2 FromWidths(Vector2 center) {
    return {center.x, (center.y - 0.5f) * Screen::PixelWidth() / Screen::PixelHeight() + 0.5f};
}

// In parts of the picture, so that every screen looks alike.
Vector2 LogicalUnit() {
    return {Screen::PixelsPerUnit() / Screen::PixelWidth(), Screen::PixelsPerUnit() / Screen::PixelHeight()};
}

}  // namespace

EffectPrograms::EffectPrograms()
    : m_copy{CopyShader},
      m_shrink{ShrinkShader},
      m_blur{Blur},
      m_radialBlur{RadialBlur},
      m_shockWave{ShockWave},
      m_twirl{Twirl},
      m_bars{Bars},
      m_shake{Shake},
      m_depthOfField{DepthOfField},
      m_vignette{Vignette},
      m_bloom{Bloom} {
    glGenVertexArrays(1, &m_vertexArray);
}

EffectPrograms::~EffectPrograms() {
    for (const Program* program : {&m_copy, &m_shrink, &m_blur, &m_radialBlur, &m_shockWave, &m_twirl, &m_bars,
                                   &m_shake, &m_depthOfField, &m_vignette, &m_bloom})
        if (program->name != 0) glDeleteProgram(program->name);
    glDeleteVertexArrays(1, &m_vertexArray);
}

void EffectPrograms::Use(Program& program, std::array<float, 4> numbers, std::array<float, 4> more) {
    if (program.name == 0) {
        std::string fragment = Beginning;
        fragment.append(Disc).append(program.source);
        program.name = MakeProgram(EffectVertexShader, fragment);
        program.numbers = glGetUniformLocation(program.name, "numbers");
        program.more = glGetUniformLocation(program.name, "more");
        program.waves = glGetUniformLocation(program.name, "waves");
    }
    glUseProgram(program.name);
    glUniform4fv(program.numbers, 1, numbers.data());
    if (program.more >= 0) glUniform4fv(program.more, 1, more.data());
    glBindVertexArray(m_vertexArray);
}

void EffectPrograms::Apply(std::span<const CameraEffect> effects, const Draw& draw) {
    for (const CameraEffect& effect : effects) {
        if (!std::holds_alternative<ShockWaveEffect>(effect)) DrawShockWaves(draw);
        std::visit([&](const auto& one) { Run(one, draw); }, effect);
    }
    DrawShockWaves(draw);
}

void EffectPrograms::Run(const BlurEffect& blur, const Draw& draw) {
    const int iterations = std::clamp(blur.Iterations, 0, 3);
    if (iterations == 0) return;
    // The small picture has the same size on every screen, and so has the blur: its unit is two of the screen's.
    const Vector2 texel{2.0f / Screen::Width(), 2.0f / Screen::Height()};
    constexpr float SmallTexel = 1.5f;
    Use(m_shrink, {texel.x * SmallTexel / 4, texel.y * SmallTexel / 4});
    draw(Pass::Shrink);
    for (int i = 0; i < iterations; ++i) {
        const float step = 1 + i * blur.Spread;
        Use(m_blur, {texel.x * step, 0});
        draw(Pass::Small);
        Use(m_blur, {0, texel.y * step});
        draw(Pass::Small);
    }
    Use(m_copy, {});
    draw(Pass::Grow);
}

void EffectPrograms::Run(const RadialBlurEffect& blur, const Draw& draw) {
    if (blur.Intensity == 0) return;
    const Vector2 center = FromWidths(blur.Center);
    Use(m_radialBlur, {center.x, center.y, blur.Intensity});
    draw(Pass::Whole);
}

void EffectPrograms::Run(const ShockWaveEffect& wave, const Draw& draw) {
    constexpr float Length = 0.7f;
    const float part = wave.Time / Length;
    if (part < 0 || part >= 1) return;
    if (m_shockWaveCount == static_cast<int>(m_shockWaves.size())) DrawShockWaves(draw);
    const Vector2 center = FromWidths(wave.Center);
    m_shockWaves[m_shockWaveCount++] = {center.x, center.y, part * 1.2f, 0.04f * (1 - part)};
}

void EffectPrograms::DrawShockWaves(const Draw& draw) {
    if (m_shockWaveCount == 0) return;
    Use(m_shockWave, {float(m_shockWaveCount), float(Screen::PixelHeight()) / Screen::PixelWidth()});
    glUniform4fv(m_shockWave.waves, m_shockWaveCount, m_shockWaves[0].data());
    draw(Pass::Whole);
    m_shockWaveCount = 0;
}

void EffectPrograms::Run(const TwirlEffect& twirl, const Draw& draw) {
    if (twirl.Angle == 0) return;
    Use(m_twirl, {twirl.Center.x, twirl.Center.y, twirl.Radius.x, twirl.Radius.y}, {ToRadians(twirl.Angle)});
    draw(Pass::Whole);
}

void EffectPrograms::Run(const BarsEffect& bars, const Draw& draw) {
    constexpr float Soft = 0.005f, AllOpen = 0.8f;
    Use(m_bars, {bars.Size / AllOpen / 2 + Soft, Soft});
    draw(Pass::Whole);
}

void EffectPrograms::Run(const ShakeEffect& shake, const Draw& draw) {
    // The speed may change meanwhile, so the swing is carried on from frame to frame.
    constexpr float SwingsPerSpeed = 2.5f, Reach = 0.1f;
    m_swing = std::fmod(m_swing + static_cast<float>(Time::FrameTime()) * shake.Speed * SwingsPerSpeed, 20 * Pi);
    Use(m_shake, {std::sin(m_swing) * shake.X * Reach, std::cos(m_swing * 1.3f) * shake.Y * Reach});
    draw(Pass::Whole);
}

void EffectPrograms::Run(const DepthOfFieldEffect& depth, const Draw& draw) {
    const Vector2 unit = LogicalUnit();
    Use(m_depthOfField, {depth.Focus, depth.FocusSize / 2}, {unit.x * depth.Blur, unit.y * depth.Blur});
    draw(Pass::Whole);
}

void EffectPrograms::Run(const VignetteEffect& vignette, const Draw& draw) {
    const Vector2 unit = LogicalUnit();
    Use(m_vignette, {vignette.Intensity}, {unit.x * vignette.Fringing, unit.y * vignette.Fringing});
    draw(Pass::Whole);
}

void EffectPrograms::Run(const BloomEffect& bloom, const Draw& draw) {
    constexpr float Reach = 60;
    const Vector2 unit = LogicalUnit();
    Use(m_bloom, {bloom.Intensity, bloom.Threshold}, {unit.x * bloom.Spread * Reach, unit.y * bloom.Spread * Reach});
    draw(Pass::Whole);
}

}  // namespace engine
