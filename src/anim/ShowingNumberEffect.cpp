#include "anim/ShowingNumberEffect.h"

#include <optional>

#include "core/Timer.h"

namespace {

std::optional<engine::Color> ColorOf(TBlockColor color) {
    switch (color) {
        case TBlockColor::None:
        case TBlockColor::Nut1:
        case TBlockColor::Nut2:
            return engine::Color::White();
        case TBlockColor::Purple:
            return engine::Color{0.900980f, 0.230392f, 0.877451f};
        case TBlockColor::Green:
            return engine::Color{0.077451f, 0.928824f, 0.297059f};
        case TBlockColor::Blue:
            return engine::Color{0.061765f, 0.420784f, 0.951961f};
        case TBlockColor::Yellow:
            return engine::Color{0.952941f, 0.890196f, 0.266667f};
        case TBlockColor::Red:
            return engine::Color{0.901961f, 0.223529f, 0.305882f};
        case TBlockColor::Cyan:
            return engine::Color{0.160784f, 0.815686f, 0.823529f};
        case TBlockColor::NotInUse:
            return engine::Color{0.937255f, 0.572549f, 0.125490f};
        case TBlockColor::WenXiang:
        case TBlockColor::Bee:
            return engine::Color{0.39f, 0.39f, 0.39f};
        default:
            return std::nullopt;
    }
}

}  // namespace

void ShowingNumberEffect::Init(engine::Object numInstance) {
    trans = numInstance.CloneInPlace();
    label = trans.Get<engine::Label>();
    tweenAlpha = trans.Get<engine::TweenAlpha>();
    tweenPos = trans.Get<engine::TweenPosition>();
    tweenScale = trans.Get<engine::TweenScale>();
}

void ShowingNumberEffect::SetNumber(int num, float x, float y, TBlockColor color) {
    constexpr float Rise = 30, InFront = -120;
    if (const auto tint = ColorOf(color)) label->SetColor(*tint);
    trans.SetActive(true);
    tweenPos->From = {x, -y, 0};
    tweenPos->To = {x, Rise - y, 0};
    tweenPos->Restart();
    tweenAlpha->Restart();
    tweenScale->Restart();
    label->SetText(num);
    trans.SetLocalPosition({x, -y, InFront});
    startTime = Timer::millisecondNow();
}

bool ShowingNumberEffect::IsEnd() const {
    return static_cast<float>(Timer::millisecondNow() - startTime) > tweenAlpha->Duration * 1000;
}

void ShowingNumberEffect::SetFree() const {
    constexpr float OrdinarySize = 28;
    trans.SetActive(false);
    label->SetFontSize(OrdinarySize);
}
