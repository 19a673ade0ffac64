// Texts by key, one table a language. A missing key answers itself and is logged once.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/scene/Label.h"

namespace engine {

namespace Localization {

// Reads a table for a language, in the place of the one it had. Lines of UTF-8: a key, then "=" or a tab, then the
// text, in which "\n" starts a new line.
void Load(const std::string& language, std::string_view table);
bool Has(const std::string& language);

const std::string& Language();
// Labels with a key show the new language at once.
void SetLanguage(const std::string& language);

const std::string& Get(std::string_view key);
// The text with the arguments in their places, see Format.
std::string Get(std::string_view key, const std::vector<std::string>& arguments);
bool Contains(std::string_view key);

// Puts the arguments in the place of "{0}", "{1}" …; a placeholder without an argument stays as it is.
std::string Format(std::string_view pattern, const std::vector<std::string>& arguments);

}  // namespace Localization

// Shows the text of a key on the label of its object.
class LocalizedText : public Component {
public:
    std::string Key;

    void Show();

    static void Describe(Fields& fields);
    void OnEnable() override { Show(); }
};

}  // namespace engine
