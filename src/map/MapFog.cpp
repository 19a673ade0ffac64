#include "map/MapFog.h"

#include "core/GlobalVars.h"
#include "engine/scene/Templates.h"
#include "leveldata/CapsConfig.h"

MapFog::MapFog(engine::Object parent) {
    const engine::Object mask = engine::Templates::Instantiate("StartObjects/MapMask", parent);
    m_mapNearTweener = mask.Get<engine::TweenAlpha>("MapNear");
    m_mapFogTweener = mask.Get<engine::TweenAlpha>("MapFog");
    for (const auto& tween : {m_mapNearTweener, m_mapFogTweener}) tween->Sample(0);
}

void MapFog::Open(bool open, bool playAnim) const {
    for (const auto& tween : {m_mapNearTweener, m_mapFogTweener}) {
        if (open || !playAnim) tween->Owner().SetActive(open);
        if (playAnim) tween->Play(open);
    }
}

void MapFog::SetColorOf(int area) const {
    const std::vector<float>& tint = CapsConfig::Map2FogColor;
    const bool isTinted = area == 1 && tint.size() >= 3;
    const engine::Color color = isTinted ? engine::Color{tint[0], tint[1], tint[2]} : engine::Color();
    const bool isHidden = GlobalVars::CurAppFlow() == TAppFlow::LoginScreen;
    m_mapFogTweener->Owner().Get<engine::Widget>()->SetColor(color.WithAlpha(isHidden ? 0.0f : 1.0f));
}
