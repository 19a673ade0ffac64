#include "engine/scene/TextInput.h"

#include "engine/base/Text.h"
#include "engine/base/Time.h"
#include "engine/render/Screen.h"
#include "engine/scene/Action.h"
#include "engine/scene/Panel.h"

namespace engine {

namespace {

Ref<TextInput> s_focused;

bool BeginsLetter(char byte) {
    return (byte & 0xC0) != 0x80;
}

int CountLetters(std::string_view text) {
    return static_cast<int>(std::count_if(text.begin(), text.end(), BeginsLetter));
}

// The place of the letter before, and of the one after.
size_t Before(std::string_view text, size_t place) {
    if (place > 0) --place;
    while (place > 0 && !BeginsLetter(text[place])) --place;
    return place;
}
size_t After(std::string_view text, size_t place) {
    if (place < text.size()) ++place;
    while (place < text.size() && !BeginsLetter(text[place])) ++place;
    return place;
}

}  // namespace

Ref<TextInput> TextInput::Focused() {
    return s_focused;
}

void TextInput::SetText(std::string_view text) {
    if (m_text == text) return;
    m_caret = text.size();
    Change(std::string(text));
}

void TextInput::Change(std::string text) {
    m_text = std::move(text);
    Show();
    RunChange<TextInput>("text input", m_change, m_text);
}

void TextInput::Focus() {
    if (HasFocus()) return;
    if (s_focused) s_focused->Unfocus();
    s_focused = this;
    m_caret = m_text.size();
    m_isUntouched = true;

    const Object owner = Owner();
    const Ref<Widget> widget = owner.Get<Widget>();
    const Rect local = widget ? widget->LocalRect() : Rect{-1, -1, 2, 2};
    const Vector2 corner = Screen::ToPixel(Vector2(owner.ToWorld(Vector2{local.x, local.y})));
    const Vector2 end = Screen::ToPixel(Vector2(owner.ToWorld(Vector2{local.x + local.width, local.y + local.height})));
    const Ref<TextInput> self = this;
    Input::StartText({[self](std::string_view text) {
                          if (self) self->Type(text);
                      },
                      [self](std::string_view composing) {
                          if (!self) return;
                          self->m_composing = composing;
                          self->Show();
                      },
                      [self](Input::Key key) {
                          if (self) self->Press(key);
                      }},
                     {corner.x, corner.y, end.x - corner.x, end.y - corner.y});
    Show();
}

void TextInput::Unfocus() {
    if (!HasFocus()) return;
    s_focused = {};
    m_composing.clear();
    Input::StopText();
    Show();
}

bool TextInput::Accepts(char32_t letter) const {
    if (letter < ' ') return false;
    const bool digit = letter >= '0' && letter <= '9';
    if (Kind == InputKind::Integer) return digit || letter == '-';
    if (Kind == InputKind::Number) return digit || letter == '-' || letter == '.';
    return true;
}

void TextInput::Type(std::string_view text) {
    std::string typed, changed = Replaces && m_isUntouched ? "" : m_text;
    int room = Limit > 0 ? Limit - CountLetters(changed) : static_cast<int>(text.size());
    for (size_t place = 0; place < text.size() && room > 0;) {
        const size_t start = place;
        if (!Accepts(ReadLetter(text, place))) continue;
        typed += text.substr(start, place - start);
        --room;
    }
    m_composing.clear();
    if (typed.empty()) return Show();
    m_isUntouched = false;
    m_caret = std::min(m_caret, changed.size());
    changed.insert(m_caret, typed);
    m_caret += typed.size();
    Change(std::move(changed));
}

void TextInput::Press(Input::Key key) {
    m_isUntouched = false;
    std::string changed = m_text;
    m_caret = std::min(m_caret, changed.size());
    switch (key) {
        case Input::Key::Left:
            m_caret = Before(m_text, m_caret);
            return Show();
        case Input::Key::Right:
            m_caret = After(m_text, m_caret);
            return Show();
        case Input::Key::Home:
            m_caret = 0;
            return Show();
        case Input::Key::End:
            m_caret = m_text.size();
            return Show();
        case Input::Key::Backspace: {
            const size_t from = Before(m_text, m_caret);
            if (from == m_caret) return;
            changed.erase(from, m_caret - from);
            m_caret = from;
            return Change(std::move(changed));
        }
        case Input::Key::Delete:
            if (m_caret == m_text.size()) return;
            changed.erase(m_caret, After(m_text, m_caret) - m_caret);
            return Change(std::move(changed));
        case Input::Key::Enter:
        case Input::Key::Back:
            return Unfocus();
        default:
            return;
    }
}

void TextInput::OnStart() {
    Show();
}

void TextInput::Show() {
    if (!Shown) Shown = Owner().GetBelow<Label>();
    if (!Shown) return;
    Shown->SetColorTags(false);
    if (!m_hintShown) m_color = Shown->GetColor();
    const bool focused = HasFocus();
    m_hintShown = m_text.empty() && m_composing.empty() && !focused;
    Shown->SetColor(m_hintShown ? HintColor : m_color);
    std::string text = Kind == InputKind::Password ? std::string(CountLetters(m_text), '*') : m_text;
    const size_t caret = Kind == InputKind::Password ? CountLetters(std::string_view(m_text).substr(0, m_caret))
                                                     : std::min(m_caret, text.size());
    text.insert(caret, m_composing);
    Shown->SetText(m_hintShown ? Hint : text);

    Vector2 place = Shown->Layout().CaretAt(caret + m_composing.size());
    ScrollTo(place.y);
    // Too near, it would make another letter of the last one.
    constexpr float Gap = 0.1f;
    if (caret + m_composing.size() == text.size()) place.x += Gap * Shown->Layout().UsedSize();

    if (focused && !m_caretMark) {
        m_caretMark = Object::Create("Caret", Shown->Owner()).Add<Label>();
        m_caretMark->SetText("|");
        m_caretMark->SetSize({20, Shown->Height()});
    }
    if (!m_caretMark) return;
    m_caretMark->Owner().SetActive(focused);
    m_caretMark->SetColor(m_color);
    m_caretMark->SetDepth(Shown->Depth() + 1);
    m_caretMark->SetFontSize(Shown->Layout().UsedSize());
    m_caretMark->Owner().SetLocalPosition(Shown->LocalRect().Center() + place);
}

void TextInput::ScrollTo(float line) const {
    const Ref<Panel> box = Shown->Owner().Parent().Get<Panel>();
    if (!box || !box->Clips) return;
    const float below = Shown->Height() / 2 - line + Shown->Layout().UsedSize();
    Shown->Owner().SetLocalY(box->ClipSize.y / 2 + std::max(0.0f, below - box->ClipSize.y));
}

void TextInput::OnUpdate() {
    if (m_caretMark && HasFocus()) m_caretMark->SetAlpha(std::fmod(Time::SinceStart(), 1.0) < 0.6 ? 1.0f : 0.0f);
}

void TextInput::Describe(Fields& fields) {
    fields.Add("text", &TextInput::m_text)
        .Add("limit", &TextInput::Limit)
        .Add("replaces", &TextInput::Replaces)
        .Add("kind", &TextInput::Kind, {"Text", "Integer", "Number", "Password"})
        .Add("hint", &TextInput::Hint)
        .Add("hintColor", &TextInput::HintColor)
        .Add("label", &TextInput::Shown);
}

}  // namespace engine
