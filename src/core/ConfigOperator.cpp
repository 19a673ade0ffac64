/*
 * Reads configuration text into keys and values, answers typed lookups, and writes the values
 * back. Read takes the text that FindText chooses and fills _dictValues; the getters convert from
 * there at each call, while Write, Save and Dispose go the other way. ReadTextTable and ReadToList
 * share the line splitting but leave _dictValues alone.
 */
#include "core/ConfigOperator.h"

#include "core/BackEnd.h"
#include "core/BaseApplication.h"
#include "core/ResourceManager.h"
#include "core/TextValues.h"
#include "core/TypeExtend.h"
#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "engine/services/Device.h"

namespace {

constexpr std::string_view Comment = "//";

// The first place of any of the texts, and the length of that text.
std::pair<size_t, size_t> FindAny(std::string_view line, const std::vector<std::string>& texts) {
    // Without a match this stands: the whole line, followed by a separator of no length.
    std::pair<size_t, size_t> first{line.size(), 0};
    for (const std::string& text : texts) {
        if (text.empty()) continue;
        const size_t place = line.find(text);
        // Of two texts found at the same place, the one earlier in the list wins, even if the
        // other is longer.
        if (place < first.first) first = {place, text.size()};
    }
    return first;
}

}  // namespace

std::vector<std::string_view> ConfigOperator::SplitLines(std::string_view content) {
    // Editors on some systems put a byte-order mark before the text.
    if (content.starts_with("\xEF\xBB\xBF")) content.remove_prefix(3);
    // The lines are views into the content, so the caller must keep that text alive while using
    // them.
    std::vector<std::string_view> lines;
    while (!content.empty()) {
        const size_t end = std::min(content.find_first_of("\r\n"), content.size());
        lines.push_back(content.substr(0, end));
        // A "\r\n" is one break. "a\n\nb" gives three lines, the middle one empty, while a break
        // at the very end adds none.
        const size_t lineBreak = content.substr(end).starts_with("\r\n") ? 2 : 1;
        content.remove_prefix(std::min(end + lineBreak, content.size()));
    }
    return lines;
}

std::optional<std::string> ConfigOperator::FindText() const {
    // A downloaded text goes before the built-in one; in the development editor there is never a
    // downloaded one.
    if (std::optional<std::string> downloaded = FindDownloadedText(_path)) return downloaded;
    return ResourceManager::FindBuiltInText(_path, ResourceManager::LanguageFolder());
}

std::optional<std::string> ConfigOperator::FindDownloadedText(const std::string& path) {
    return engine::Device::IsDevelopmentEditor() ? std::nullopt : BackEnd::Current().DownloadedText(path);
}

bool ConfigOperator::Read() {
    const std::optional<std::string> text = FindText();
    // Returns before anything is cleared, so the values of an earlier read stay.
    if (!text) return false;
    Read(*text, true);
    return true;
}

void ConfigOperator::Read(std::string_view content, bool clearExist) {
    if (clearExist) _dictValues.Clear();
    int lineNumber = -1;
    for (std::string_view line : SplitLines(content)) {
        // Raised before any line can be skipped, so the number is the line's place in the text,
        // counted from 0. It makes the keys of comment lines unique within one text.
        ++lineNumber;
        std::string_view description;
        // "Speed 5 // fast" is cut into "Speed 5 " and the description "// fast". The mark counts
        // anywhere in the line, so no value can contain it.
        if (const size_t comment = line.find(Comment); comment != std::string_view::npos) {
            description = line.substr(comment);
            line = line.substr(0, comment);
            if (line.empty()) {
                // Kept, so that it can be written back.
                const std::string key = std::string(Comment) + std::to_string(lineNumber);
                if (!_dictValues.Contains(key)) _dictValues.Add(key, {"", std::string(description)});
                continue;
            }
        }
        const std::vector<std::string_view> pieces = Split(line, " \t", Pieces::Filled);
        if (pieces.size() > 2)
            engine::Log::Error(_path + ": " + std::string(pieces[0]) +
                               " has a value with a blank in it and is left out");
        // Blank lines and keys without a value end here.
        if (pieces.size() != 2) continue;
        const std::string key(pieces[0]);
        // The first value of a key wins, also over a later Read that doesn't clear.
        if (!_dictValues.Contains(key)) _dictValues.Add(key, {std::string(pieces[1]), std::string(description)});
    }
}

const ConfigOperator::ConfigItem* ConfigOperator::Find(const std::string& key) const {
    const ConfigItem* item = _dictValues.TryGet(key);
    if (item == nullptr && OnMissingKey) OnMissingKey(_path, key);
    return item;
}

bool ConfigOperator::GetIntValue(const std::string& key, int& value) const {
    const ConfigItem* item = Find(key);
    // A missing key sets 0 and doesn't leave the caller's value; only the result tells it from a
    // stored 0.
    value = item == nullptr ? 0 : TypeExtend::ToInt(item->Value);
    return item != nullptr;
}

bool ConfigOperator::GetStringValue(const std::string& key, std::string& value) const {
    const ConfigItem* item = Find(key);
    value = item == nullptr ? "" : item->Value;
    return item != nullptr;
}

bool ConfigOperator::GetFloatValue(const std::string& key, float& value) const {
    const ConfigItem* item = Find(key);
    value = item == nullptr ? 0 : TypeExtend::ToSingle(item->Value);
    return item != nullptr;
}

bool ConfigOperator::GetBoolValue(const std::string& key, bool& value) const {
    const ConfigItem* item = Find(key);
    value = item != nullptr && TypeExtend::ToBool(item->Value);
    return item != nullptr;
}

int ConfigOperator::GetIntValue(const std::string& key) const {
    int value;
    GetIntValue(key, value);
    return value;
}

std::string ConfigOperator::GetStringValue(const std::string& key) const {
    std::string value;
    GetStringValue(key, value);
    return value;
}

float ConfigOperator::GetFloatValue(const std::string& key) const {
    float value;
    GetFloatValue(key, value);
    return value;
}

bool ConfigOperator::GetBoolValue(const std::string& key) const {
    bool value;
    GetBoolValue(key, value);
    return value;
}

void ConfigOperator::ReadSetting(const std::string& key, int& setting) const {
    // If the getter throws, the assignment isn't reached and the setting keeps its value.
    engine::Guard(_path + " " + key, [&] { setting = GetIntValue(key); });
}
void ConfigOperator::ReadSetting(const std::string& key, float& setting) const {
    engine::Guard(_path + " " + key, [&] { setting = GetFloatValue(key); });
}

void ConfigOperator::Write(const std::string& key, const std::string& value) {
    // Adds the key if it is new; an existing item keeps its description.
    _dictValues[key].Value = value;
}

void ConfigOperator::Save() const {
    std::string content = "\xEF\xBB\xBF";
    for (const auto& [key, item] : _dictValues) {
        const bool isComment = key.find(Comment) != std::string::npos;
        // A comment line is written from its description alone, since its key was made up by Read.
        // Other lines are parted by tabs, at which Read splits them again.
        content += isComment ? item.Description : key + "\t\t\t" + item.Value + "\t\t\t\t" + item.Description;
        content += '\n';
    }
    ResourceManager::WriteEditedText(_path, content);
}

void ConfigOperator::Save(std::string_view content) const {
    ResourceManager::WriteEditedText(_path, content);
}

void ConfigOperator::Dispose() {
    // Without a path there is no file to write, so the values are only cleared.
    if (!_path.empty()) Save();
    _dictValues.Clear();
}

std::vector<std::vector<std::string>> ConfigOperator::ReadTextTable(std::string_view content,
                                                                    const std::vector<std::string>& separators) {
    std::vector<std::vector<std::string>> rows;
    for (std::string_view line : SplitLines(content)) {
        // Unlike in Read, a comment mark anywhere drops the whole line.
        if (line.find(Comment) != std::string_view::npos) continue;
        std::vector<std::string> fields;
        while (!line.empty()) {
            const auto [end, length] = FindAny(line, separators);
            // Separators side by side make no empty field: "a,,b" split at "," gives two fields,
            // so a field's index is its column only where no earlier cell is empty.
            if (end > 0) fields.emplace_back(line.substr(0, end));
            // Each pass takes at least one character off, because empty separators are skipped and
            // a line without a match goes whole.
            line.remove_prefix(std::min(end + length, line.size()));
        }
        if (!fields.empty()) rows.push_back(std::move(fields));
    }
    return rows;
}

void ConfigOperator::ReadToList(std::function<void(std::optional<std::vector<std::string>>)> callback) const {
    // The text is found now, on the calling thread, and the job owns its copy. The callback is
    // part of the work, so with EnableAsyncOperation on it runs on the job's thread, not the main
    // one.
    BaseApplication::RunAsync([text = FindText(), callback = std::move(callback)] {
        if (!text) {
            callback(std::nullopt);
            return;
        }
        std::vector<std::string> lines;
        // Empty lines are left out, but comment lines are passed on.
        for (const std::string_view line : SplitLines(*text))
            if (!line.empty()) lines.emplace_back(line);
        callback(std::move(lines));
    });
}
