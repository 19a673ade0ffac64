// What every user of an SQLite file needs: handles that close themselves, and failures as exceptions.
#pragma once

#include <filesystem>
#include <memory>
#include <string>
#include <string_view>

#include <sqlite3.h>

#include "engine/base/Errors.h"

namespace engine::Sqlite {

struct Close {
    void operator()(sqlite3* database) const { sqlite3_close_v2(database); }
    void operator()(sqlite3_stmt* statement) const { sqlite3_finalize(statement); }
};
using Database = std::unique_ptr<sqlite3, Close>;
using Statement = std::unique_ptr<sqlite3_stmt, Close>;

class Failure : public Error {
public:
    Failure(const std::string& what, bool damaged) : Error("database: " + what), Damaged(damaged) {}
    bool Damaged;  // the file is no whole database
};

// Throws unless the code says that all is well.
void Check(sqlite3* database, int code);

// Opens the file, or makes it, with a write-ahead log: a commit is safe from the process's death at once and from the
// machine's after a flush.
Database Open(const std::filesystem::path& file);
// Opens it as the library's flags say, and no more.
Database Open(const std::filesystem::path& file, int flags);
// Reads the whole file through, or one table, and throws where a page is damaged.
void CheckPages(sqlite3* database, const std::string& table = "1");
// Keeps a damaged file beside its old place, with what was written last and lies in a file of its own.
void SetAside(const std::filesystem::path& file);
void Execute(sqlite3* database, const std::string& sql);
Statement Prepare(sqlite3* database, const std::string& sql);

// The text must live until the statement is reset.
void BindText(sqlite3_stmt* statement, int place, std::string_view text);
std::string TextColumn(sqlite3_stmt* row, int column);

}  // namespace engine::Sqlite
