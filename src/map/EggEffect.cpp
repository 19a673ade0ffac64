#include "map/EggEffect.h"

#include "core/Timer.h"
#include "engine/base/Log.h"
#include "engine/scene/Templates.h"
#include "ui/UIToolkits.h"

EggEffect::EggEffect(engine::Object map) : m_eggParticle(engine::Templates::Instantiate("Effects/EggEffect", map)) {
    UIToolkits::SetActive(m_eggParticle, false);
}

void EggEffect::PlaceAt(engine::Object stage) {
    m_isShowStageOpenEffect = true;
    if (m_eggParticle) m_eggParticle.SetPosition(stage.Position());
}

void EggEffect::Show() {
    constexpr double Duration = 3;
    if (!std::exchange(m_isShowStageOpenEffect, false)) return;
    if (!m_eggParticle) return engine::Log::Error("EggParticle is Null");
    m_eggParticle.SetActive(true);
    Timer::AddDelayFunc(Duration, Tied([this] { m_eggParticle.SetActive(false); }));
}
