/*
 * Changes a whole picture by one camera effect, such as a blur or a twirl, with a fragment shader
 * for each kind. Apply finds out which effect it holds and turns its settings into the two vectors
 * that the shaders read. For each pass it lets Use make the program ready and then calls back to
 * have the triangle drawn. The callback draws with what Use left bound, so nothing may bind
 * another program in between. Everything from constructor to destructor needs a current OpenGL
 * context.
 */
#include "engine/render/Effects.h"

#include <GLES3/gl3.h>

#include "engine/base/Time.h"
#include "engine/render/Screen.h"
#include "engine/render/Shader.h"

namespace engine {

namespace {

// One triangle that covers the whole picture.
constexpr const char* VertexShader = R"(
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
    for (int i = 0; i < 12; ++i) sum += texture(picture, place - away * (float(i) / 11.0) * 0.2);
    result = sum / 12.0;
}
)";

// numbers: centre, radius of the ring, its strength; more: height of a picture as wide as 1.
constexpr const char* ShockWave = R"(
void main() {
    vec2 away = (place - numbers.xy) * vec2(1.0, more.x);
    float distance = length(away);
    float fromRing = (distance - numbers.z) / 0.08;
    float push = numbers.w * fromRing * exp(-fromRing * fromRing);
    vec2 direction = distance > 0.0 ? away / distance : vec2(0.0);
    vec4 color = texture(picture, place - direction * push / vec2(1.0, more.x));
    result = color + vec4(vec3(max(0.0, numbers.w * 4.0 * exp(-fromRing * fromRing))), 0.0);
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

// Centres whose height is measured in screen widths.
Vector2 FromWidths(Vector2 center) {
    // On a picture 1000 wide and 2000 high, a y of 0.75 lies a quarter of the width from the
    // middle, which is an eighth of the height: 0.625.
    return {center.x, (center.y - 0.5f) * Screen::PixelWidth() / Screen::PixelHeight() + 0.5f};
}

constexpr float ShockWaveLength = 0.7f;

}  // namespace

// Only the sources are stored here; Use compiles each one when it is first needed.
EffectPrograms::EffectPrograms()
    : m_blur{Blur}, m_radialBlur{RadialBlur}, m_shockWave{ShockWave}, m_twirl{Twirl}, m_bars{Bars}, m_shake{Shake} {
    // Stays empty, as the corners come from gl_VertexID. Binding it keeps attributes that others
    // have enabled out of the draw.
    glGenVertexArrays(1, &m_vertexArray);
}

EffectPrograms::~EffectPrograms() {
    // A name of 0 means that the effect was never used. A new program must be added to this list
    // too, or it is not deleted.
    for (const Program* program : {&m_blur, &m_radialBlur, &m_shockWave, &m_twirl, &m_bars, &m_shake})
        if (program->name != 0) glDeleteProgram(program->name);
    glDeleteVertexArrays(1, &m_vertexArray);
}

void EffectPrograms::Use(Program& program, std::array<float, 4> numbers, std::array<float, 4> more) {
    if (program.name == 0) {
        // The shared declarations come first, because each source uses their names.
        program.name = MakeProgram(VertexShader, std::string(Beginning) + program.source);
        program.numbers = glGetUniformLocation(program.name, "numbers");
        program.more = glGetUniformLocation(program.name, "more");
    }
    // Must come before the uniforms, which go to the program in use.
    glUseProgram(program.name);
    glUniform4fv(program.numbers, 1, numbers.data());
    // The location is -1 in programs that don't read `more`, because the shader compiler drops it
    // there.
    if (program.more >= 0) glUniform4fv(program.more, 1, more.data());
    glBindVertexArray(m_vertexArray);
}

void EffectPrograms::Apply(const CameraEffect& effect, const std::function<void()>& pass) {
    if (const auto* blur = std::get_if<BlurEffect>(&effect)) {
        // Steps are in logical units, so that every screen blurs alike.
        const float x = Screen::PixelsPerUnit() / Screen::PixelWidth(), y = Screen::PixelsPerUnit() / Screen::PixelHeight();
        for (int i = 0; i < std::clamp(blur->Iterations, 0, 3); ++i) {
            // Each round reaches farther: a Spread of 0.5 gives steps of 1, 3 and 5 units.
            const float step = 1 + i * (1 + blur->Spread * 2);
            // First sideways, then up and down: two passes of five reads do the work of a whole
            // square of samples. The second must read what the first has drawn.
            Use(m_blur, {x * step, 0});
            pass();
            Use(m_blur, {0, y * step});
            pass();
        }
    } else if (const auto* radial = std::get_if<RadialBlurEffect>(&effect)) {
        if (radial->Intensity == 0) return;
        const Vector2 center = FromWidths(radial->Center);
        // The farthest of the twelve samples lies a fifth of the way to the centre at an intensity
        // of 1. At 0 all would fall on the same spot, hence the return above.
        Use(m_radialBlur, {center.x, center.y, radial->Intensity});
        pass();
    } else if (const auto* wave = std::get_if<ShockWaveEffect>(&effect)) {
        const float part = wave->Time / ShockWaveLength;
        // Before its start and after its end the wave has no ring, so the pass is saved.
        if (part < 0 || part >= 1) return;
        const Vector2 center = FromWidths(wave->Center);
        // The ring widens while it weakens: at a Time of 0.35 `part` is 0.5, the radius 0.6 of the
        // width and the strength 0.02.
        Use(m_shockWave, {center.x, center.y, part * 1.2f, 0.04f * (1 - part)},
            {float(Screen::PixelHeight()) / Screen::PixelWidth()});
        pass();
    } else if (const auto* twirl = std::get_if<TwirlEffect>(&effect)) {
        if (twirl->Angle == 0) return;
        Use(m_twirl, {twirl->Center.x, twirl->Center.y, twirl->Radius.x, twirl->Radius.y}, {ToRadians(twirl->Angle)});
        pass();
    } else if (const auto* bars = std::get_if<BarsEffect>(&effect)) {
        // A Size of 0.8 gives 0.4: the picture is clear up to 0.39 from the middle and black from
        // 0.4 on.
        Use(m_bars, {bars->Size / 2, 0.01f});
        pass();
    } else if (const auto* shake = std::get_if<ShakeEffect>(&effect)) {
        const float time = static_cast<float>(Time::SinceStart()) * shake->Speed;
        // The two directions swing at different rates, so the picture wanders instead of going
        // round one ellipse. X and Y are the largest offsets, in parts of the picture.
        Use(m_shake, {std::sin(time) * shake->X, std::cos(time * 1.3f) * shake->Y});
        pass();
    }
}

}  // namespace engine
