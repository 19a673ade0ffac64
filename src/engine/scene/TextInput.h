// A line of text that the player types, with the on-screen keyboard and input methods.
#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "engine/app/Input.h"
#include "engine/scene/Label.h"

namespace engine {

enum class InputKind { Text, Integer, Number, Password };

class TextInput : public Component {
public:
    const std::string& Text() const { return m_text; }
    // Runs the change action when the text changes, unless an action of some text input is running already.
    void SetText(std::string_view text);

    // At each change of the text; replaces the former action.
    void SetChange(std::function<void(const std::string& text)> action) { m_change = std::move(action); }

    void Focus();  // the keyboard writes into it; the input that had it loses it
    void Unfocus();
    bool HasFocus() const { return Focused() == Ref<const TextInput>(this); }
    static Ref<TextInput> Focused();  // the one that has the keyboard, or none

    int Limit = 0;          // letters, 0 for any number
    bool Replaces = false;  // what is typed first after a tap takes the place of the old text
    InputKind Kind = InputKind::Text;
    std::string Hint;  // seen while it is empty
    Color HintColor{0.6f, 0.6f, 0.6f, 1};
    Ref<Label> Shown;  // the label that shows it; the one on its object or below it unless set

    static void Describe(Fields& fields);
    void OnStart() override;
    void OnUpdate() override;
    void OnDisable() override { Unfocus(); }
    void OnClick() override { Focus(); }

private:
    void Change(std::string text);
    void Type(std::string_view text);
    void Press(Input::Key key);
    void Show();
    // A text of many lines, whose label grows inside a panel that clips, begins at its top; the caret stays in sight.
    void ScrollTo(float line) const;
    bool Accepts(char32_t letter) const;

    std::string m_text, m_composing;
    size_t m_caret = 0;  // in bytes
    bool m_isUntouched = false;
    Color m_color;  // of the label when the hint isn't seen
    bool m_hintShown = false;
    Ref<Label> m_caretMark;
    std::function<void(const std::string&)> m_change;
};

}  // namespace engine
