#include "engine/services/KeyStoreFile.h"

#include <cstring>
#include <fstream>
#include <limits>

#include "engine/base/Text.h"
#include "engine/services/Files.h"
#include "engine/services/Sqlite.h"

namespace engine {

using namespace Sqlite;

namespace {

using Path = std::filesystem::path;

constexpr size_t PageSize = 4096;

// Every value stands on two pages, in the table and in its copy, so that nothing is lost with one of them. The column
// has no type of its own, so that each value keeps the kind it was written with.
constexpr const char* MakeTables = R"(
    CREATE TABLE IF NOT EXISTS keys (key TEXT PRIMARY KEY NOT NULL, value) WITHOUT ROWID;
    CREATE TABLE IF NOT EXISTS copies (key TEXT PRIMARY KEY NOT NULL, value) WITHOUT ROWID;
    CREATE TRIGGER IF NOT EXISTS copy_new AFTER INSERT ON keys BEGIN
        INSERT OR REPLACE INTO copies VALUES (new.key, new.value);
    END;
    CREATE TRIGGER IF NOT EXISTS copy_change AFTER UPDATE ON keys BEGIN
        INSERT OR REPLACE INTO copies VALUES (new.key, new.value);
    END;
    CREATE TRIGGER IF NOT EXISTS copy_end AFTER DELETE ON keys BEGIN
        DELETE FROM copies WHERE key = old.key;
    END;
    INSERT OR IGNORE INTO copies SELECT * FROM keys;
)";
constexpr const char* FindDifference = "SELECT * FROM keys EXCEPT SELECT * FROM copies LIMIT 1";

KeyValue ValueColumn(sqlite3_stmt* row, int column) {
    switch (sqlite3_column_type(row, column)) {
        case SQLITE_INTEGER:
            return sqlite3_column_int(row, column);
        case SQLITE_FLOAT:
            return static_cast<float>(sqlite3_column_double(row, column));
        case SQLITE_NULL:
            return std::numeric_limits<float>::quiet_NaN();  // how it stores that number
        default:
            return TextColumn(row, column);
    }
}

// Both orders, since a damaged page ends each of them. What is no key may stand on such a page.
constexpr const char* FirstToLast = "SELECT key, value FROM keys WHERE typeof(key) = 'text' ORDER BY key";
constexpr const char* LastToFirst = "SELECT key, value FROM keys WHERE typeof(key) = 'text' ORDER BY key DESC";

// A damaged page may leave zeros or noise in a text.
bool IsSound(const KeyValue& value) {
    const std::string* text = std::get_if<std::string>(&value);
    for (size_t place = 0; text != nullptr && place < text->size();)
        if (const char32_t letter = ReadLetter(*text, place); letter == 0 || letter == U'\ufffd') return false;
    return true;
}

// Adds what isn't there yet, or better.
void ReadRows(sqlite3* database, const char* sql, KeyValues& values) {
    const Statement rows = Prepare(database, sql);
    int code = 0;
    while ((code = sqlite3_step(rows.get())) == SQLITE_ROW) {
        const std::string key = TextColumn(rows.get(), 0);
        if (!IsSound(key)) continue;
        const auto [place, isNew] = values.try_emplace(key, ValueColumn(rows.get(), 1));
        if (!isNew && !IsSound(place->second)) place->second = ValueColumn(rows.get(), 1);
    }
    Check(database, code);
}

// The bytes of the file's pages, whatever is on them.
std::string ReadPages(const Path& file) {
    std::string pages;
    try {
        // So what was written last, which lies beside the file, is part of them.
        const Database database = Open(file, SQLITE_OPEN_READONLY);
        sqlite3_int64 size = 0;
        const std::unique_ptr<unsigned char, decltype(&sqlite3_free)> copy(
            sqlite3_serialize(database.get(), "main", &size, 0), sqlite3_free);
        if (copy) pages.assign(reinterpret_cast<const char*>(copy.get()), static_cast<size_t>(size));
    } catch (const Error&) {
    }
    if (!pages.empty()) return pages;
    // It can't be opened without its first page, nor always where nothing can be written.
    std::error_code missing;
    const uintmax_t size = std::filesystem::file_size(file, missing);
    if (missing) return {};
    pages.resize(size);
    for (size_t place = 0; place < size; place += PageSize)
        std::ifstream(file, std::ios::binary).seekg(place).read(&pages[place], std::min(PageSize, size - place));
    return pages;
}

// A database in memory with these pages, but for the first: that comes new, since it is the same in every store.
Database OpenPages(const std::string& pages) {
    Database database = Open(":memory:", SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE);
    Execute(database.get(), "PRAGMA page_size = 4096; PRAGMA auto_vacuum = NONE");
    Execute(database.get(), MakeTables);
    sqlite3_int64 newSize = 0;
    const std::unique_ptr<unsigned char, decltype(&sqlite3_free)> first(
        sqlite3_serialize(database.get(), "main", &newSize, 0), sqlite3_free);
    const size_t size = pages.size() / PageSize * PageSize;
    auto* bytes = static_cast<unsigned char*>(sqlite3_malloc64(size));
    if (!first || bytes == nullptr) throw std::bad_alloc();
    std::memcpy(bytes, pages.data(), size);
    std::memcpy(bytes, first.get(), PageSize);
    constexpr size_t CountPlace = 28;  // the first page says how many there are
    for (size_t i = 0; i < 4; ++i) bytes[CountPlace + i] = static_cast<unsigned char>(size / PageSize >> (24 - 8 * i));
    Check(database.get(),
          sqlite3_deserialize(database.get(), "main", bytes, size, size, SQLITE_DESERIALIZE_FREEONCLOSE));
    return database;
}

// Where a new file grows that will take the damaged one's place.
Path NewFile(const Path& file) {
    return file.string() + ".new";
}

// The parts of the old file go one after the other, so this may have to be done again after a crash.
void TakeNewFile(const Path& file) {
    Sqlite::SetAside(file);
    std::filesystem::rename(NewFile(file), file);
}

}  // namespace

struct KeyStoreFile::Handles {
    Database database;
    Statement set, remove;

    void Write(const std::string& key, const KeyValue& value) const {
        sqlite3_stmt* statement = std::holds_alternative<std::monostate>(value) ? remove.get() : set.get();
        BindText(statement, 1, key);
        if (const int* number = std::get_if<int>(&value)) sqlite3_bind_int(statement, 2, *number);
        if (const float* number = std::get_if<float>(&value)) sqlite3_bind_double(statement, 2, *number);
        if (const std::string* text = std::get_if<std::string>(&value)) BindText(statement, 2, *text);
        const int code = sqlite3_step(statement);
        sqlite3_reset(statement);
        Check(database.get(), code);
    }
};

KeyStoreFile::KeyStoreFile(const Path& file) : m_handles(std::make_unique<Handles>()) {
    if (!Files::Exists(file) && Files::Exists(NewFile(file))) TakeNewFile(file);
    m_handles->database = Open(file);
    sqlite3* database = m_handles->database.get();
    Execute(database, MakeTables);
    m_handles->set = Prepare(database, "INSERT OR REPLACE INTO keys VALUES (?, ?)");
    m_handles->remove = Prepare(database, "DELETE FROM keys WHERE key = ?");
}

KeyStoreFile::~KeyStoreFile() = default;

KeyValues KeyStoreFile::Read() const {
    sqlite3* database = m_handles->database.get();
    CheckWhole(database);
    const Statement difference = Prepare(database, FindDifference);
    if (sqlite3_step(difference.get()) != SQLITE_DONE) throw Failure("a value and its copy differ", true);
    KeyValues values;
    ReadRows(database, FirstToLast, values);
    return values;
}

void KeyStoreFile::Write(const KeyChanges& changes) {
    if (changes.Empty()) return;
    sqlite3* database = m_handles->database.get();
    Execute(database, "BEGIN IMMEDIATE");
    try {
        if (changes.AreAll) Execute(database, "DELETE FROM keys");
        for (const auto& [key, value] : changes.Values) m_handles->Write(key, value);
        Execute(database, "COMMIT");
    } catch (...) {
        sqlite3_exec(database, "ROLLBACK", nullptr, nullptr, nullptr);
        throw;
    }
}

void KeyStoreFile::Settle() {
    Execute(m_handles->database.get(), "PRAGMA wal_checkpoint(TRUNCATE)");
}

KeyValues KeyStoreFile::Salvage(const Path& file) {
    KeyValues values;
    const std::string pages = ReadPages(file);
    if (pages.size() < 2 * PageSize) return values;
    const Database database = OpenPages(pages);
    for (size_t page = 2; page <= pages.size() / PageSize; ++page) {
        // Each page is read as if the table began there, so that none is out of reach because another is bad.
        const std::string begin =
            "PRAGMA writable_schema = ON; UPDATE sqlite_schema SET rootpage = " + std::to_string(page) +
            "; PRAGMA writable_schema = RESET";
        for (const char* order : {FirstToLast, LastToFirst}) {
            try {
                Execute(database.get(), begin);
                ReadRows(database.get(), order, values);
            } catch (const Failure&) {
                // What comes after the damage is met from the other end, or on its own page.
            }
        }
    }
    return values;
}

void KeyStoreFile::Replace(const Path& file, const KeyValues& values) {
    for (const char* part : {"", "-wal", "-shm"}) Files::Delete(NewFile(file).string() + part);
    {
        KeyStoreFile made(NewFile(file));
        made.Write({values, true});
        made.Settle();
    }
    TakeNewFile(file);
}

}  // namespace engine
