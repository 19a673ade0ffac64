// A text on the screen.
#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "engine/render/TextLayout.h"
#include "engine/scene/Widget.h"

namespace engine {

enum class LabelEffect { None, Shadow, Outline, Outline8 };
enum class LabelAlign { Automatic, Left, Center, Right };  // automatic: as the pivot

class Label : public Widget {
public:
    const std::string& Text() const { return m_text; }
    void SetText(std::string_view text) { m_text = text; }
    void SetText(int64_t number);  // in plain decimal

    float FontSize() const { return m_fontSize; }
    void SetFontSize(float size) { m_fontSize = size; }
    // A growing label keeps its width and takes the height of its text; set to width 0, it takes the text's width too.
    TextOverflow Overflow() const { return m_overflow; }
    void SetOverflow(TextOverflow overflow) { m_overflow = overflow; }
    LabelAlign Align() const { return m_align; }
    void SetAlign(LabelAlign align) { m_align = align; }
    int MaxLines() const { return m_maxLines; }
    void SetSpacingX(float spacing) { m_spacing.x = spacing; }
    void SetSpacingY(float spacing) { m_spacing.y = spacing; }

    LabelEffect EffectStyle() const { return m_effect; }
    void SetEffectStyle(LabelEffect effect) { m_effect = effect; }
    void SetEffectColor(const Color& color) { m_effectColor = color; }
    void SetEffectDistance(Vector2 distance) { m_effectDistance = distance; }  // to the right and down

    // From the top of each line to its bottom; the label's colour multiplies it.
    bool HasGradient() const { return m_gradient; }
    Color GradientTop() const { return m_gradientTop; }
    Color GradientBottom() const { return m_gradientBottom; }
    void SetGradient(bool gradient) { m_gradient = gradient; }
    void SetGradientTop(const Color& color) { m_gradientTop = color; }
    void SetGradientBottom(const Color& color) { m_gradientBottom = color; }

    // Whether "[ff0000]red[-]" colours. Switch it off for texts from strangers.
    bool ColorTags() const { return m_colorTags; }
    void SetColorTags(bool tags) { m_colorTags = tags; }

    // Of the text as it is printed.
    Vector2 PrintedSize() const;
    // The letters that are shown, for a typewriter; negative for all.
    int ShownLetters = -1;
    const TextLayout& Layout() const;

    Vector2 Size() const override;
    static void Describe(Fields& fields);
    void Draw(DrawList& list, float alpha) override;

private:
    std::string m_text;
    float m_fontSize = 30;
    TextOverflow m_overflow = TextOverflow::Shrink;
    LabelAlign m_align = LabelAlign::Automatic;
    int m_maxLines = 0;
    Vector2 m_spacing;
    LabelEffect m_effect = LabelEffect::None;
    Color m_effectColor{0, 0, 0, 1};
    Vector2 m_effectDistance{1, 1};
    bool m_gradient = false;
    Color m_gradientTop, m_gradientBottom{0.7f, 0.7f, 0.7f, 1};
    bool m_colorTags = true;
    mutable TextLayout m_layout;  // follows the fields above when it is asked for
};

// Reveals the text of its object's label letter by letter, from each time it is enabled.
class Typewriter : public Component {
public:
    float LettersPerSecond = 20;

    void Restart();  // from the first letter
    void Finish();   // shows the whole text, and runs the finished action
    bool IsTyping() const { return m_typing; }
    // Runs once the whole text is shown, for an empty text too; replaces the former action.
    void SetFinished(std::function<void()> action) { m_finished = std::move(action); }

    static void Describe(Fields& fields);
    void OnEnable() override;
    void OnUpdate() override;

private:
    std::function<void()> m_finished;
    double m_letters = 0;
    bool m_typing = false;
};

}  // namespace engine
