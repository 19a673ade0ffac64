#include "leveldata/ConfigTable.h"

#include "core/BackEnd.h"
#include "core/ConfigOperator.h"
#include "core/ResourceManager.h"
#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "leveldata/CapsConfig.h"

namespace {

std::vector<TableRow> RowsOf(const std::string& text) {
    std::vector<TableRow> rows;
    for (std::vector<std::string>& fields : ConfigOperator::ReadTextTable(text, {"\t", " "}))
        rows.emplace_back(std::move(fields));
    return rows;
}

int ReadRows(const std::string& name, const std::string& text, const ConfigTable::Read& read, bool isOwn) {
    int count = 0;
    for (const TableRow& row : RowsOf(text)) {
        try {
            read(row);
            ++count;
        } catch (const std::exception& error) {
            (isOwn ? engine::Log::Missing
                   : engine::Log::Error)("a row of " + name + ", " + row.Text(0) + ": " + error.what());
        }
    }
    return count;
}

}  // namespace

const std::string& TableRow::Text(size_t field) const {
    if (field >= m_fields.size()) throw engine::Error("there is no field " + std::to_string(field));
    return m_fields[field];
}

GameRewards TableRow::Rewards(size_t field, RewardTexts texts) const {
    return CapsConfig::TranslateStrToRewards(Text(field), texts);
}

ConfigTable ConfigTable::Named(const std::string& name) {
    ConfigTable table(name);
    if (!table.Exists()) engine::Log::Missing("no table is called " + name);
    return table;
}

ConfigTable::ConfigTable(const std::string& name) : m_name(name), m_text(ResourceManager::LoadTextFile(name)) {
    if (BackEnd::Current().DownloadedText(name))
        m_builtIn = ResourceManager::FindBuiltInText(name, ResourceManager::LanguageFolder()).value_or("");
}

void ConfigTable::Each(const Read& read) const {
    const bool isSent = !m_builtIn.empty();
    if (ReadRows(m_name, m_text, read, !isSent) == 0 && isSent) ReadRows(m_name, m_builtIn, read, true);
}

void ConfigTable::EachBuiltIn(const Read& read) const {
    ReadRows(m_name, m_builtIn, read, true);
}

void ConfigTable::Whole(const std::function<void(const std::vector<TableRow>&)>& read) const {
    const std::vector<TableRow> rows = RowsOf(m_text);
    if (m_builtIn.empty()) return read(rows);
    if (rows.empty() || !engine::Guard(m_name, [&] { read(rows); })) read(RowsOf(m_builtIn));
}
