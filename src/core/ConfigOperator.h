// Reads one configuration text, found by its file name: first the copy downloaded from the back end, then the one built
// into the game, then that of the language's folder. A text is read in one of four forms: items of a key and a value,
// rows of fields, plain lines, or a JSON record (ConfigRecord.h). Missing files and keys read as empty; a value that is
// there but isn't what was asked for throws.
#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/OrderedMap.h"

class ConfigOperator {
public:
    struct ConfigItem {
        std::string Value;
        std::string Description;  // with its "//"
    };

    ConfigOperator() = default;
    // The file name, without extension and folder: "GameConfig".
    explicit ConfigOperator(std::string path) : _path(std::move(path)) {}

    // An item is a line "key value // description"; a value holds no blanks. The first of two equal keys holds.

    // Reads the items of the file. False, and nothing changes, where there is no such text.
    bool Read();
    // Reads items from a text, in place of the present ones or in addition to them.
    void Read(std::string_view content, bool clearExist);

    int GetIntValue(const std::string& key) const;
    std::string GetStringValue(const std::string& key) const;
    float GetFloatValue(const std::string& key) const;
    bool GetBoolValue(const std::string& key) const;
    // The same; they answer whether the key is there.
    bool GetIntValue(const std::string& key, int& value) const;
    bool GetStringValue(const std::string& key, std::string& value) const;
    bool GetFloatValue(const std::string& key, float& value) const;
    bool GetBoolValue(const std::string& key, bool& value) const;
    // Puts the number into a setting, which becomes 0 without its key. What isn't a number is logged, and the setting
    // stays as it is.
    void ReadSetting(const std::string& key, int& setting) const;
    void ReadSetting(const std::string& key, float& setting) const;

    void Write(const std::string& key, const std::string& value);
    void Remove(const std::string& key) { _dictValues.Remove(key); }
    const engine::OrderedMap<std::string, ConfigItem>& Items() const { return _dictValues; }

    // Where a developer works on the game's texts, writes the items, or a whole text, back to the file; elsewhere
    // nothing happens. Throws where the file can't be written.
    void Save() const;
    void Save(std::string_view content) const;
    // Saves, then drops all items.
    void Dispose();

    // The rows of a text: its lines, split at every separator, without empty fields. Lines that hold "//" are no rows.
    static std::vector<std::vector<std::string>> ReadTextTable(std::string_view content,
                                                               const std::vector<std::string>& separators);
    // All lines of a text, empty ones too.
    static std::vector<std::string_view> SplitLines(std::string_view content);

    // Hands over the file's lines without the empty ones, or nothing where there is no such text. The callback runs on
    // the background thread that splits the text.
    void ReadToList(std::function<void(std::optional<std::vector<std::string>>)> callback) const;

    // The file's whole text; none where there is no such text.
    std::optional<std::string> FindText() const;
    // The copy from the back end. None where a developer works on the game's own texts.
    static std::optional<std::string> FindDownloadedText(const std::string& path);

    // Learns of each question for a key that the file doesn't have, by file and key. Tests use it to find what the
    // shipped texts lack.
    static inline std::function<void(const std::string& path, const std::string& key)> OnMissingKey;

private:
    const ConfigItem* Find(const std::string& key) const;

    std::string _path;
    engine::OrderedMap<std::string, ConfigItem> _dictValues;
};
