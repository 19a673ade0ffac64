#include "core/TextTable.h"

#include "core/ResourceManager.h"
#include "engine/base/Errors.h"

TextTable::TextTable() {
    if (Singleton != nullptr) throw engine::Error("there is a text table already");
    Singleton = this;
}

void TextTable::AddTextMap(const std::string& fileName) {
    _textConfig.Read(ResourceManager::LoadTextFile(fileName), false);
}

std::vector<std::vector<std::string>> TextTable::GetList(const std::string& fileName) const {
    return ConfigOperator::ReadTextTable(ResourceManager::LoadTextFile(fileName), {"\t", " "});
}
