/*
 * Lays out and draws a label's text, and lets a typewriter reveal it. Layout() builds a style from
 * the label's fields and refreshes m_layout, so drawing, measuring and letter counting call it
 * first and the setters needn't. The typewriter adds up letters by frame time and sets
 * ShownLetters, which Draw hands to the layout.
 */
#include "engine/scene/Label.h"

#include "engine/base/Time.h"
#include "engine/scene/Node.h"

namespace engine {

void Label::SetText(int64_t number) {
    m_text = std::to_string(number);
}

const TextLayout& Label::Layout() const {
    TextStyle style;
    style.Size = m_fontSize;
    style.Width = m_size.x;
    style.Height = m_overflow == TextOverflow::Grow ? 0 : m_size.y;
    style.Overflow = m_overflow;
    // Pivots count row by row, three to a row, so the remainder is the column: pivot 5 gives 2. An
    // explicit align only loses the place of Automatic: Center, 2, becomes 1. TextAlign has to
    // count its columns from 0 in the same order.
    const int column = m_align == LabelAlign::Automatic ? static_cast<int>(m_pivot) % 3 : static_cast<int>(m_align) - 1;
    style.Align = static_cast<TextAlign>(column);
    style.Spacing = m_spacing;
    style.MaxLines = m_maxLines;
    style.ColorTags = m_colorTags;
    if (m_gradient) {
        style.Top = m_gradientTop;
        style.Bottom = m_gradientBottom;
    }
    if (m_effect == LabelEffect::Shadow) {
        style.ShadowColor = m_effectColor;
        // The distance counts downwards but y points up: {1, 1} becomes {1, -1}.
        style.Shadow = {m_effectDistance.x, -m_effectDistance.y};
    } else if (m_effect != LabelEffect::None) {
        style.OutlineColor = m_effectColor;
        // Outlines have a single width, the larger part without its sign: {1, -3} gives 3.
        style.Outline = std::max(std::abs(m_effectDistance.x), std::abs(m_effectDistance.y));
    }
    m_layout.Set(m_text, style);
    return m_layout;
}

Vector2 Label::PrintedSize() const {
    const TextLayout& layout = Layout();
    return {layout.Width(), layout.Height()};
}

Vector2 Label::Size() const {
    if (m_overflow != TextOverflow::Grow) return m_size;
    const Vector2 printed = PrintedSize();
    return {m_size.x > 0 ? m_size.x : printed.x, printed.y};
}

void Label::Describe(Fields& fields) {
    Widget::Describe(fields);
    fields.Add("text", &Label::m_text)
        .Add("fontSize", &Label::m_fontSize)
        .Add("overflow", &Label::m_overflow, {"Shrink", "Clamp", "Grow"})
        .Add("align", &Label::m_align, {"Automatic", "Left", "Center", "Right"})
        .Add("maxLines", &Label::m_maxLines)
        .Add("spacing", &Label::m_spacing)
        .Add("effect", &Label::m_effect, {"None", "Shadow", "Outline", "Outline8"})
        .Add("effectColor", &Label::m_effectColor)
        .Add("effectDistance", &Label::m_effectDistance)
        .Add("gradient", &Label::m_gradient)
        .Add("gradientTop", &Label::m_gradientTop)
        .Add("gradientBottom", &Label::m_gradientBottom)
        .Add("colorTags", &Label::m_colorTags);
}

void Label::Draw(DrawList& list, float alpha) {
    if (m_text.empty()) return;
    Layout();
    Transform3 place = OwnerNode()->World();
    const Rect rect = LocalRect();
    Vector2 middle = rect.Center();
    // The text stands where the pivot is: at the top, in the middle or at the bottom of its box.
    const int row = static_cast<int>(m_pivot) / 3;
    // Half of the free height moves the text up in row 0 and down in row 2: 40 in a box of 100
    // gives 30, 0 or -30. A text higher than its box stays centred, as min leaves no free height.
    middle.y += (1 - row) * (rect.height - std::min(m_layout.Height(), rect.height)) / 2;
    if (middle != Vector2{}) place.origin = place.Apply(middle);
    m_layout.Write(list, place, (m_color * Tint).WithAlpha(alpha), ShownLetters);
}

void Typewriter::Describe(Fields& fields) {
    fields.Add("lettersPerSecond", &Typewriter::LettersPerSecond);
}

void Typewriter::OnEnable() {
    Restart();
}

void Typewriter::Restart() {
    m_letters = 0;
    m_typing = true;
    if (const Ref<Label> label = Owner().Get<Label>()) label->ShownLetters = 0;
}

void Typewriter::Finish() {
    if (!m_typing) return;
    // Cleared before the action runs, so that a Restart from inside the action lasts. The action
    // is copied because it may replace m_finished while it runs.
    m_typing = false;
    if (const Ref<Label> label = Owner().Get<Label>()) label->ShownLetters = -1;
    const std::function<void()> finished = m_finished;
    if (finished) Guard("end of a typewriter", finished);
}

void Typewriter::OnUpdate() {
    if (!m_typing) return;
    const Ref<Label> label = Owner().Get<Label>();
    m_letters += Time::FrameTime() * LettersPerSecond;
    // Without a label there is nothing to type, and an empty text has 0 letters, so both finish at
    // the first update.
    if (!label || m_letters >= label->Layout().Letters())
        Finish();
    else
        label->ShownLetters = static_cast<int>(m_letters);
}

}  // namespace engine
