#include "engine/services/Sqlite.h"

#include "engine/services/Files.h"

namespace engine {

void Sqlite::Check(sqlite3* database, int code) {
    if (code == SQLITE_OK || code == SQLITE_DONE || code == SQLITE_ROW) return;
    const int kind = code & 0xff, exactly = sqlite3_extended_errcode(database);
    // A statement of ours is only wrong where a table isn't as it was made.
    throw Failure(sqlite3_errmsg(database), kind == SQLITE_CORRUPT || kind == SQLITE_NOTADB || kind == SQLITE_ERROR ||
                                                exactly == SQLITE_IOERR_READ || exactly == SQLITE_IOERR_CORRUPTFS);
}

Sqlite::Database Sqlite::Open(const std::filesystem::path& file) {
    if (file.has_parent_path()) std::filesystem::create_directories(file.parent_path());
    Database database = Open(file, SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE);
    sqlite3_busy_timeout(database.get(), 2000);
    Execute(database.get(), "PRAGMA journal_mode = WAL");
    Execute(database.get(), "PRAGMA synchronous = NORMAL");
    return database;
}

Sqlite::Database Sqlite::Open(const std::filesystem::path& file, int flags) {
    sqlite3* handle = nullptr;
    const int code = sqlite3_open_v2(file.c_str(), &handle, flags, nullptr);
    Database database(handle);
    Check(handle, code);
    return database;
}

void Sqlite::CheckPages(sqlite3* database, const std::string& table) {
    const Statement check = Prepare(database, "PRAGMA quick_check(" + table + ")");
    Check(database, sqlite3_step(check.get()));
    if (const std::string found = TextColumn(check.get(), 0); found != "ok") throw Failure(found, true);
}

void Sqlite::SetAside(const std::filesystem::path& file) {
    for (const char* part : {"", "-wal"}) Files::SetAside(file.string() + part);
    Files::Delete(file.string() + "-shm");
}

void Sqlite::Execute(sqlite3* database, const std::string& sql) {
    Check(database, sqlite3_exec(database, sql.c_str(), nullptr, nullptr, nullptr));
}

Sqlite::Statement Sqlite::Prepare(sqlite3* database, const std::string& sql) {
    sqlite3_stmt* statement = nullptr;
    Check(database, sqlite3_prepare_v2(database, sql.c_str(), -1, &statement, nullptr));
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
