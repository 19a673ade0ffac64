// The game's table of texts by key, merged from configuration files. The first file that defines a key wins.
#pragma once

#include "core/ConfigOperator.h"

class TextTable {
public:
    static inline TextTable* Singleton = nullptr;

    // There is one; a second one throws.
    TextTable();
    ~TextTable() { Singleton = nullptr; }
    TextTable(const TextTable&) = delete;
    TextTable& operator=(const TextTable&) = delete;

    void AddTextMap(const std::string& fileName);
    // Empty where the key is missing.
    std::string GetString(const std::string& key) const { return _textConfig.GetStringValue(key); }
    // The rows of a file, whose fields are set apart by tabs and blanks. The table itself is not touched.
    std::vector<std::vector<std::string>> GetList(const std::string& fileName) const;
    // In memory only.
    void Write(const std::string& name, const std::string& value) { _textConfig.Write(name, value); }
    void Clear() { _textConfig.Dispose(); }

private:
    ConfigOperator _textConfig;
};
