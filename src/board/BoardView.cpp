#include "board/BoardView.h"

#include <fstream>

#include "engine/base/Errors.h"

SilentBoardView::SilentBoardView(const std::filesystem::path& table) {
    std::ifstream file(table);
    if (!file) throw engine::Error("no table of animation lengths: " + table.string());
    for (Entry entry; file >> entry.name >> entry.seconds;) m_entries.push_back(entry);
    if (!file.eof()) throw engine::Error("unreadable length in " + table.string() + " after " + m_entries.back().name);
}

float SilentBoardView::GetDuration(std::string_view name) const {
    if (m_entries.empty()) return 0;
    for (const Entry& entry : m_entries)
        if (entry.name == name) return entry.seconds;
    throw engine::Error("no such animation: " + std::string(name));
}
