#include "engine/services/Sqlite.h"

namespace engine {

Sqlite::Failure::Failure(sqlite3* database, int code)
    : Error(std::string("database: ") + sqlite3_errmsg(database)),
      Damaged((code & 0xff) == SQLITE_CORRUPT || (code & 0xff) == SQLITE_NOTADB) {}

void Sqlite::Check(sqlite3* database, int code) {
    if (code != SQLITE_OK && code != SQLITE_DONE && code != SQLITE_ROW) throw Failure(database, code);
}

Sqlite::Database Sqlite::Open(const std::filesystem::path& file) {
    if (file.has_parent_path()) std::filesystem::create_directories(file.parent_path());
    sqlite3* handle = nullptr;
    const int code = sqlite3_open(file.c_str(), &handle);
    Database database(handle);
    Check(handle, code);
    sqlite3_busy_timeout(handle, 2000);
    Execute(handle, "PRAGMA journal_mode = WAL");
    Execute(handle, "PRAGMA synchronous = NORMAL");
    return database;
}

void Sqlite::Execute(sqlite3* database, const char* sql) {
    Check(database, sqlite3_exec(database, sql, nullptr, nullptr, nullptr));
}

Sqlite::Statement Sqlite::Prepare(sqlite3* database, const char* sql) {
    sqlite3_stmt* statement = nullptr;
    Check(database, sqlite3_prepare_v2(database, sql, -1, &statement, nullptr));
    return Statement(statement);
}

void Sqlite::BindText(sqlite3_stmt* statement, int place, std::string_view text) {
    // An empty view may have no address, which would bind NULL.
    const char* bytes = text.empty() ? "" : text.data();
    Check(sqlite3_db_handle(statement),
          sqlite3_bind_text64(statement, place, bytes, text.size(), SQLITE_STATIC, SQLITE_UTF8));
}

std::string Sqlite::TextColumn(sqlite3_stmt* row, int column) {
    const void* text = sqlite3_column_blob(row, column);
    return {static_cast<const char*>(text),
            text == nullptr ? 0 : static_cast<size_t>(sqlite3_column_bytes(row, column))};
}

}  // namespace engine
