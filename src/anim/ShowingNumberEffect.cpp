/*
 * Shows a rising number on a copy of a label, which is used again and again. Init makes the copy
 * and has to come first, since the other methods rely on the parts it finds. SetNumber starts a
 * showing, IsEnd tells when its time is over, and SetFree hides the copy until the next SetNumber.
 */
#include "anim/ShowingNumberEffect.h"

#include "core/Timer.h"

namespace {

struct Tint {
    TBlockColor block;
    engine::Color color;
};
constexpr engine::Color Grey{0.39f, 0.39f, 0.39f};
// A number in any other colour keeps the one it had.
const Tint Tints[] = {{TBlockColor::None, engine::Color::White()},
                      {TBlockColor::Nut1, engine::Color::White()},
                      {TBlockColor::Nut2, engine::Color::White()},
                      {TBlockColor::Purple, {0.900980f, 0.230392f, 0.877451f}},
                      {TBlockColor::Green, {0.077451f, 0.928824f, 0.297059f}},
                      {TBlockColor::Blue, {0.061765f, 0.420784f, 0.951961f}},
                      {TBlockColor::Yellow, {0.952941f, 0.890196f, 0.266667f}},
                      {TBlockColor::Red, {0.901961f, 0.223529f, 0.305882f}},
                      {TBlockColor::Cyan, {0.160784f, 0.815686f, 0.823529f}},
                      {TBlockColor::NotInUse, {0.937255f, 0.572549f, 0.125490f}},
                      {TBlockColor::WenXiang, Grey},
                      {TBlockColor::Bee, Grey}};

}  // namespace

void ShowingNumberEffect::Init(engine::Object numInstance) {
    // Everything below changes this copy; the object passed in keeps its look.
    trans = numInstance.CloneInPlace();
    label = trans.Get<engine::Label>();
    tweenAlpha = trans.Get<engine::TweenAlpha>();
    tweenPos = trans.Get<engine::TweenPosition>();
    tweenScale = trans.Get<engine::TweenScale>();
}

void ShowingNumberEffect::SetNumber(int num, float x, float y, TBlockColor color) {
    constexpr float Rise = 30, InFront = -120;
    for (const Tint& tint : Tints)
        if (tint.block == color) label->SetColor(tint.color);
    trans.SetActive(true);
    // The caller's y grows downwards: a y of 50 starts at -50 and rises to -20.
    tweenPos->From = {x, -y, 0};
    tweenPos->To = {x, Rise - y, 0};
    // The tweens have already run to their end if the copy was used before, so all three start
    // over.
    tweenPos->Restart();
    tweenAlpha->Restart();
    tweenScale->Restart();
    label->SetText(num);
    trans.SetLocalPosition({x, -y, InFront});
    startTime = Timer::millisecondNow();
}

bool ShowingNumberEffect::IsEnd() const {
    // The clock counts milliseconds and the tween seconds: a duration of 0.8 ends after 800. The
    // other two tweens have no say.
    return static_cast<float>(Timer::millisecondNow() - startTime) > tweenAlpha->Duration * 1000;
}

void ShowingNumberEffect::SetFree() const {
    constexpr float OrdinarySize = 28;
    trans.SetActive(false);
    // SetNumber doesn't touch the size, so one that was changed for this number would stay for the
    // next.
    label->SetFontSize(OrdinarySize);
}
