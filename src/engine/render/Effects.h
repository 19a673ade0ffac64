// The programs that change a whole picture: blur, waves and the like.
#pragma once

#include <functional>

#include "engine/render/Camera.h"

namespace engine {

class EffectPrograms {
public:
    EffectPrograms();
    ~EffectPrograms();
    EffectPrograms(const EffectPrograms&) = delete;

    // Sets up each pass of the effect and calls `pass`, which draws one triangle over the picture.
    void Apply(const CameraEffect& effect, const std::function<void()>& pass);

private:
    // Made when its effect is first used.
    struct Program {
        const char* source;
        uint32_t name = 0;
        int numbers = -1, more = -1;
    };
    void Use(Program& program, std::array<float, 4> numbers, std::array<float, 4> more = {});

    Program m_blur, m_radialBlur, m_shockWave, m_twirl, m_bars, m_shake;
    uint32_t m_vertexArray = 0;
};

}  // namespace engine
