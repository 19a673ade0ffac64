// The programs that change a whole picture: blur, waves and the like.
#pragma once

#include <functional>
#include <span>

#include "engine/render/CameraEffect.h"

namespace engine {

class EffectPrograms {
public:
    EffectPrograms();
    ~EffectPrograms();
    EffectPrograms(const EffectPrograms&) = delete;

    // What a pass reads and writes. A wide blur works on a small copy of the picture.
    enum class Pass { Whole, Shrink, Small, Grow };
    using Draw = std::function<void(Pass)>;

    // Sets up each pass of the effects, one effect after the other, and calls `draw`, which draws one triangle over the
    // picture. Neighbouring shock waves share a pass.
    void Apply(std::span<const CameraEffect> effects, const Draw& draw);

private:
    void Run(const BlurEffect& blur, const Draw& draw);
    void Run(const RadialBlurEffect& blur, const Draw& draw);
    void Run(const ShockWaveEffect& wave, const Draw& draw);
    void Run(const TwirlEffect& twirl, const Draw& draw);
    void Run(const BarsEffect& bars, const Draw& draw);
    void Run(const ShakeEffect& shake, const Draw& draw);
    void Run(const DepthOfFieldEffect& depth, const Draw& draw);
    void Run(const VignetteEffect& vignette, const Draw& draw);
    void Run(const BloomEffect& bloom, const Draw& draw);

    // Made when its effect is first used.
    struct Program {
        const char* source;
        uint32_t name = 0;
        int numbers = -1, more = -1, waves = -1;
    };
    void DrawShockWaves(const Draw& draw);
    void Use(Program& program, std::array<float, 4> numbers, std::array<float, 4> more = {});

    Program m_copy, m_shrink, m_blur, m_radialBlur, m_shockWave, m_twirl, m_bars, m_shake, m_depthOfField, m_vignette,
        m_bloom;
    uint32_t m_vertexArray = 0;
    float m_swing = 0;                                  // of the shake
    std::array<std::array<float, 4>, 16> m_shockWaves;  // that wait for their pass
    int m_shockWaveCount = 0;
};

}  // namespace engine
