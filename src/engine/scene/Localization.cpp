/*
 * Keeps tables of texts by language and looks keys up in the current one. Load parses a table, Get
 * answers from it, and Format fills in numbered arguments. Loading the current language or
 * switching to another makes the LocalizedText components fetch their texts again and pass them to
 * their labels. All of it shares one static store, made at its first use.
 */
#include "engine/scene/Localization.h"

#include <unordered_map>

#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/scene/Scene.h"

namespace engine {

namespace {

struct Hash {
    using is_transparent = void;
    // Together with is_transparent and equal_to<>, this lets find take a string_view without
    // building a string.
    size_t operator()(std::string_view text) const { return std::hash<std::string_view>()(text); }
};
using TextsByKey = std::unordered_map<std::string, std::string, Hash, std::equal_to<>>;

struct Texts {
    std::unordered_map<std::string, TextsByKey> byLanguage;
    std::string language;
    TextsByKey missing;  // keys that answer themselves
};

Texts& TheTexts() {
    static Texts texts;
    return texts;
}

std::string WithNewLines(std::string_view text) {
    std::string result;
    for (size_t i = 0; i < text.size(); ++i) {
        // Turns a backslash followed by n into a line break. A lone backslash at the end stays as
        // it is, since substr then gives one character.
        if (text.substr(i, 2) == "\\n") {
            result += '\n';
            ++i;
        } else {
            result += text[i];
        }
    }
    return result;
}

void ShowAll() {
    for (const Ref<LocalizedText>& text : Scene::FindAll<LocalizedText>()) text->Show();
}

}  // namespace

void Localization::Load(const std::string& language, std::string_view table) {
    TextsByKey texts;
    for (std::string_view rest = WithoutByteOrderMark(table); !rest.empty();) {
        const std::string_view line = TakePart(rest, '\n');
        // The first separator splits the line, so "a=b=c" is key "a" with the text "b=c".
        const size_t middle = line.find_first_of("=\t");
        if (middle == std::string_view::npos || line.starts_with("//")) continue;
        const std::string_view key = Trim(line.substr(0, middle));
        // A later line with the same key wins. Trimming comes before the line breaks are made, so
        // a written "\n" at either end of the text survives.
        if (!key.empty()) texts.insert_or_assign(std::string(key), WithNewLines(Trim(line.substr(middle + 1))));
    }
    // Replaces the language's whole former table rather than merging, which ends references that
    // Get returned from it. Those to missing keys end with the next line, at a Load of any
    // language.
    TheTexts().byLanguage[language] = std::move(texts);
    TheTexts().missing.clear();
    if (language == TheTexts().language) ShowAll();
}

bool Localization::Has(const std::string& language) {
    return TheTexts().byLanguage.contains(language);
}

const std::string& Localization::Language() {
    return TheTexts().language;
}

void Localization::SetLanguage(const std::string& language) {
    if (TheTexts().language == language) return;
    // The language may be set before its table is loaded; until then keys answer themselves, and
    // Load shows the texts again.
    TheTexts().language = language;
    ShowAll();
}

bool Localization::Contains(std::string_view key) {
    const auto table = TheTexts().byLanguage.find(TheTexts().language);
    return table != TheTexts().byLanguage.end() && table->second.contains(key);
}

const std::string& Localization::Get(std::string_view key) {
    Texts& texts = TheTexts();
    if (const auto table = texts.byLanguage.find(texts.language); table != texts.byLanguage.end())
        if (const auto found = table->second.find(key); found != table->second.end()) return found->second;
    Log::Missing("no text for " + std::string(key) + " in " + texts.language);
    // The key is stored so that a reference can be returned. Elements of an unordered_map stay in
    // place as it grows, so earlier references hold until the next Load.
    return texts.missing.try_emplace(std::string(key), key).first->second;
}

std::string Localization::Get(std::string_view key, const std::vector<std::string>& arguments) {
    return Format(Get(key), arguments);
}

std::string Localization::Format(std::string_view pattern, const std::vector<std::string>& arguments) {
    std::string result;
    for (size_t i = 0; i < pattern.size(); ++i) {
        if (pattern[i] == '{') {
            size_t end = i + 1, number = 0;
            // Takes three digits at most, which keeps the number below 1000.
            while (end < pattern.size() && pattern[end] >= '0' && pattern[end] <= '9' && end < i + 4)
                number = number * 10 + (pattern[end++] - '0');
            // Anything but a number in braces with an argument for it is copied unchanged: with
            // two arguments, "{1}" gives the second, while "{2}" and "{}" stay. Inserted arguments
            // aren't searched for braces again.
            if (end > i + 1 && end < pattern.size() && pattern[end] == '}' && number < arguments.size()) {
                result += arguments[number];
                i = end;
                continue;
            }
        }
        result += pattern[i];
    }
    return result;
}

void LocalizedText::Show() {
    if (const Ref<Label> label = Owner().Get<Label>()) label->SetText(Localization::Get(Key));
}

void LocalizedText::Describe(Fields& fields) {
    fields.Add("key", &LocalizedText::Key);
}

}  // namespace engine
