/*
 * Runs SQL on one SQLite file, with each text prepared once and kept for the next time. Run takes
 * the statement from StatementFor, binds the parameters, steps through the rows and hands each to
 * the reader as a SqliteRow. The statement is reset on every way out, so the next run of the same
 * text starts afresh.
 */
#include "server/SqliteConnection.h"

#include <algorithm>
#include <memory>

namespace server {

namespace Sqlite = engine::Sqlite;

namespace {

class SqliteRow final : public Row {
public:
    // Looks at the statement's current row and owns nothing, so it is of use only during the
    // reader's call.
    explicit SqliteRow(sqlite3_stmt* statement) : m_statement(statement) {}
    int64_t Int(int column) const override { return sqlite3_column_int64(m_statement, column); }
    std::string Text(int column) const override {
        std::string text = Sqlite::TextColumn(m_statement, column);
        Connection::NoteMoved(text.size());
        return text;
    }
    std::string Data(int column) const override { return Text(column); }

private:
    sqlite3_stmt* m_statement;
};

void Bind(sqlite3_stmt* statement, int place, const Parameter& parameter) {
    if (const int64_t* number = std::get_if<int64_t>(&parameter))
        sqlite3_bind_int64(statement, place, *number);
    else if (const std::string_view* text = std::get_if<std::string_view>(&parameter))
        Sqlite::BindText(statement, place, *text);
    else if (const Bytes* bytes = std::get_if<Bytes>(&parameter))
        sqlite3_bind_blob64(statement, place, bytes->Data.data(), bytes->Data.size(), SQLITE_STATIC);
    else
        sqlite3_bind_null(statement, place);
}

}  // namespace

SqliteConnection::SqliteConnection(const std::string& file) : m_database(Sqlite::Open(file)) {}

sqlite3_stmt* SqliteConnection::StatementFor(const std::string& sql) {
    Sqlite::Statement& statement = m_statements[sql];
    if (!statement) {
        std::string numbered = sql;
        // "$1" becomes "?1", so a number that stands twice in the text still takes one value.
        // Every '$' is replaced, even inside a quoted text.
        std::ranges::replace(numbered, '$', '?');  // its own way to write a numbered parameter
        statement = Sqlite::Prepare(m_database.get(), numbered.c_str());
    }
    return statement.get();
}

int64_t SqliteConnection::Run(const std::string& sql, const Parameters& parameters, const Reader& read) {
    // Resets instead of finalizing, as m_statements owns the statement. A reader must not run the
    // same text again: it would get this very statement in the midst of its rows.
    const std::unique_ptr<sqlite3_stmt, decltype(&sqlite3_reset)> statement(StatementFor(sql), sqlite3_reset);
    NoteMoved(parameters);
    // SQLite counts parameters from 1. A reset keeps old bindings, so each run has to give all of
    // its values anew.
    for (size_t i = 0; i < parameters.size(); ++i) Bind(statement.get(), static_cast<int>(i) + 1, parameters[i]);
    int code = 0;
    while ((code = sqlite3_step(statement.get())) == SQLITE_ROW)
        if (read && !read(SqliteRow(statement.get()))) return 0;
    Sqlite::Check(m_database.get(), code);
    // Counts the rows of the last INSERT, UPDATE or DELETE on this connection, so it tells nothing
    // after a SELECT.
    return sqlite3_changes64(m_database.get());
}

}  // namespace server
