/*
 * Shows a value as a partly filled or partly sized foreground, and turns touches on a slider back
 * into values. SetValue goes through Show, which measures the full foreground, adapts it and moves
 * the thumb, before the change action runs. All of this starts from the measured full size, not
 * the current one, so repeated changes don't add up.
 */
#include "engine/scene/ProgressBar.h"

#include "engine/scene/Action.h"
#include "engine/scene/Sprite.h"
#include "engine/scene/Touch.h"

namespace engine {

namespace {

bool IsFlat(BarDirection direction) {
    return direction == BarDirection::LeftToRight || direction == BarDirection::RightToLeft;
}

bool IsBackwards(BarDirection direction) {
    return direction == BarDirection::RightToLeft || direction == BarDirection::TopToBottom;
}

}  // namespace

void ProgressBar::SetValue(float value) {
    if (m_value == value) return;
    m_value = value;
    Show();
    RunChange<ProgressBar>("bar", m_change, value);
}

// Takes the foreground as it first stands for the full bar, so this has to run before Resize
// shrinks it. A size of 0 counts as not yet measured.
void ProgressBar::Measure() {
    if (m_fullSize != Vector2{}) return;
    m_fullSize = Foreground->Size();
    m_fullPosition = Foreground->Owner().LocalPosition();
}

Rect ProgressBar::FullRect() const {
    // The pivot is a fraction of the size: at position 50, with a width of 200 and a pivot of 0.5,
    // the left edge is at -50.
    const Vector2 pivot = PivotPoint(Foreground->GetPivot());
    const Vector3 scale = Foreground->Owner().LocalScale();
    const Vector2 size{m_fullSize.x * scale.x, m_fullSize.y * scale.y};
    return {m_fullPosition.x - pivot.x * size.x, m_fullPosition.y - pivot.y * size.y, size.x, size.y};
}

void ProgressBar::Show() {
    if (!Foreground) return;
    Measure();
    const float value = std::clamp(m_value, 0.0f, 1.0f);
    auto* sprite = dynamic_cast<BasicSprite*>(&*Foreground);
    if (sprite != nullptr && sprite->Type == FillType::Filled)
        sprite->FillAmount = value;
    else
        Resize(value);
    if (Thumb) PlaceThumb(value);
}

void ProgressBar::Resize(float value) {
    // The foreground's beginning stays where it is, whatever the pivot.
    const Vector2 pivot = PivotPoint(Foreground->GetPivot());
    const Vector3 scale = Foreground->Owner().LocalScale();
    const bool flat = IsFlat(Direction), backwards = IsBackwards(Direction);
    // The pivot moves so that the starting edge stays. From -100 to 100 with a centred pivot, a
    // value of 0.25 loses 150 and shifts by -75, which leaves -100 to -50; backwards it shifts by
    // +75, which leaves 50 to 100.
    const Vector2 lost{flat ? m_fullSize.x * (1 - value) : 0, flat ? 0 : m_fullSize.y * (1 - value)};
    const Vector2 shift{lost.x * (backwards ? 1 - pivot.x : -pivot.x), lost.y * (backwards ? 1 - pivot.y : -pivot.y)};
    Foreground->SetSize(m_fullSize - lost);
    Foreground->Owner().SetLocalPosition(m_fullPosition + Vector3(shift.x * scale.x, shift.y * scale.y));
}

void ProgressBar::PlaceThumb(float value) {
    const Rect full = FullRect();
    const float part = IsBackwards(Direction) ? 1 - value : value;
    const Vector2 end = IsFlat(Direction) ? Vector2{full.x + full.width * part, full.Center().y}
                                          : Vector2{full.Center().x, full.y + full.height * part};
    const Object parent = Foreground->Owner().Parent();
    // Setting the world position would also change the thumb's depth, so its own z is put back
    // afterwards.
    const float z = Thumb.LocalPosition().z;
    Thumb.SetPosition(parent ? parent.ToWorld(end) : Vector3(end));
    Thumb.SetLocalZ(z);
}

void ProgressBar::Describe(Fields& fields) {
    fields.Add("value", &ProgressBar::m_value)
        .Add("foreground", &ProgressBar::Foreground)
        .Add("thumb", &ProgressBar::Thumb)
        .Add("direction", &ProgressBar::Direction, {"LeftToRight", "RightToLeft", "BottomToTop", "TopToBottom"})
        .Keep(&ProgressBar::m_fullSize)
        .Keep(&ProgressBar::m_fullPosition);
}

void Slider::Describe(Fields& fields) {
    ProgressBar::Describe(fields);
    fields.Add("steps", &Slider::Steps);
}

void Slider::OnPress(bool down) {
    if (down) SetFromTouch();
}

void Slider::OnDrag(Vector2) {
    SetFromTouch();
}

void Slider::SetFromTouch() {
    if (!Foreground) return;
    const Rect full = FullRect();
    const Object parent = Foreground->Owner().Parent();
    const Vector3 touch = parent ? parent.ToLocal(Touch::Position()) : Vector3(Touch::Position());
    const bool flat = IsFlat(Direction);
    const float length = flat ? full.width : full.height;
    // A bar without length can't be divided by, and the value stays as it is.
    if (length <= 0) return;
    float value = std::clamp((flat ? touch.x - full.x : touch.y - full.y) / length, 0.0f, 1.0f);
    if (IsBackwards(Direction)) value = 1 - value;
    // Five steps have four gaps: 0.6 * 4 = 2.4 rounds to 2 and gives 0.5. A single step would
    // divide by zero, so it counts as none.
    if (Steps > 1) value = std::round(value * (Steps - 1)) / (Steps - 1);
    SetValue(value);
}

}  // namespace engine
