#include "ui/PlayerName.h"

#include "engine/base/Text.h"
#include "engine/render/Fonts.h"

namespace {

// Control characters, and whatever turns or hides letters after it.
bool IsInvisible(char32_t letter) {
    return letter < 0x20 || (letter >= 0x7F && letter < 0xA0) || (letter >= 0x200B && letter < 0x2010) ||
           (letter >= 0x2028 && letter < 0x202F) || (letter >= 0x2060 && letter < 0x2070) || letter == 0xFEFF ||
           letter == 0xFFFD;
}

// Chinese letters and pictures are twice as wide as others.
int ColumnsOf(char32_t letter) {
    return letter < 0x2E80 ? 1 : 2;
}

}  // namespace

std::string PlayerName(std::string_view name, int mostColumns) {
    constexpr int MostMarks = 2;  // a Thai letter has that many; more would cover the line above
    std::string shown;
    int columns = 0, marks = 0;
    size_t end = 0;  // of the part before which "…" has room
    for (size_t place = 0; place < name.size();) {
        const size_t first = place;
        const char32_t letter = engine::ReadLetter(name, place);
        const bool isBlank = letter == ' ' || IsInvisible(letter);
        if (!isBlank && !engine::Fonts::Has(letter)) continue;
        marks = engine::Fonts::IsMark(letter) ? marks + 1 : 0;
        if (marks > MostMarks) continue;
        if (isBlank && (shown.empty() || shown.back() == ' ')) continue;
        columns += ColumnsOf(letter);
        if (columns > mostColumns) return std::string(engine::Trim(shown.substr(0, end))) + "…";
        // Between square brackets, labels read colours.
        if (isBlank)
            shown += ' ';
        else if (letter == '[' || letter == ']')
            shown += letter == '[' ? '(' : ')';
        else
            shown += name.substr(first, place - first);
        if (columns < mostColumns) end = shown.size();
    }
    shown = engine::Trim(shown);
    return shown.empty() ? "User" : shown;
}

void ShowPlayerName(const engine::Ref<engine::Label>& label, std::string_view name) {
    constexpr float Readable = 0.8f;  // of the label's letters
    constexpr int Most = 20, Fewest = 6;
    for (int columns = Most; columns >= Fewest;) {
        label->SetText(PlayerName(name, columns));
        const float size = label->Layout().UsedSize() / (Readable * label->FontSize());
        if (size >= 1) return;
        // Letters become as much larger as the line becomes shorter.
        columns = std::min(columns - 1, static_cast<int>(static_cast<float>(columns) * size));
    }
}
