#include "engine/services/KeyStore.h"

#include <condition_variable>
#include <limits>
#include <mutex>
#include <thread>

#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "engine/services/Sqlite.h"

namespace engine {

using namespace Sqlite;

namespace {

Database OpenStore(const std::filesystem::path& file) {
    Database database = Sqlite::Open(file);
    // The column has no type of its own, so that each value keeps the kind it was written with.
    Execute(database.get(), "CREATE TABLE IF NOT EXISTS keys (key TEXT PRIMARY KEY NOT NULL, value) WITHOUT ROWID");
    return database;
}

}  // namespace

// Owns the database and the thread that commits to it.
class KeyStore::Writer {
public:
    Writer(const std::filesystem::path& file, Values& values) : m_database(OpenStore(file)) {
        Load(values);
        m_set = Prepare(m_database.get(), "INSERT OR REPLACE INTO keys VALUES (?, ?)");
        m_delete = Prepare(m_database.get(), "DELETE FROM keys WHERE key = ?");
        m_thread = std::jthread([this](std::stop_token stop) { Run(stop); });
    }

    void Add(Changes changes) {
        std::lock_guard lock(m_mutex);
        Merge(m_waiting, std::move(changes));
        m_wake.notify_one();
    }

    // Answers whether everything that was added before is on the disk.
    bool Flush() {
        std::unique_lock lock(m_mutex);
        const int flush = ++m_flushesAsked;
        m_wake.notify_one();
        m_flushed.wait(lock, [&] { return m_flushesDone >= flush; });
        return m_waiting.Empty();
    }

private:
    using Clock = std::chrono::steady_clock;
    static constexpr std::chrono::seconds RetryAfter{1};

    static void Merge(Changes& older, Changes newer) {
        if (newer.deleteAllFirst || older.Empty()) {
            older = std::move(newer);
            return;
        }
        for (auto& [key, value] : newer.values) older.values.insert_or_assign(key, std::move(value));
    }

    void Load(Values& values) {
        const Statement rows = Prepare(m_database.get(), "SELECT key, value FROM keys");
        int code = 0;
        while ((code = sqlite3_step(rows.get())) == SQLITE_ROW) {
            Value& value = values[TextColumn(rows.get(), 0)];
            switch (sqlite3_column_type(rows.get(), 1)) {
                case SQLITE_INTEGER:
                    value = sqlite3_column_int(rows.get(), 1);
                    break;
                case SQLITE_FLOAT:
                    value = static_cast<float>(sqlite3_column_double(rows.get(), 1));
                    break;
                case SQLITE_NULL:
                    value = std::numeric_limits<float>::quiet_NaN();
                    break;  // how it stores that number
                default:
                    value = TextColumn(rows.get(), 1);
                    break;
            }
        }
        Check(m_database.get(), code);
    }

    void Run(const std::stop_token& stop) {
        std::unique_lock lock(m_mutex);
        while (true) {
            const auto due = [&] {
                return m_flushesAsked != m_flushesDone || (!m_waiting.Empty() && Clock::now() >= m_retryAt);
            };
            if (m_waiting.Empty())
                m_wake.wait(lock, stop, due);
            else
                m_wake.wait_until(lock, stop, m_retryAt, due);
            if (stop.stop_requested()) return;
            if (!due()) continue;

            Changes changes = std::exchange(m_waiting, {});
            const int flush = m_flushesAsked;
            lock.unlock();
            const bool committed = Guard("key store", [&] { Commit(changes); });
            if (committed && flush != m_flushesDone)
                Guard("key store", [&] { Execute(m_database.get(), "PRAGMA wal_checkpoint(TRUNCATE)"); });
            lock.lock();
            if (!committed) {
                // They stay below what has come since, and are tried again.
                Merge(changes, std::exchange(m_waiting, {}));
                m_waiting = std::move(changes);
                m_retryAt = Clock::now() + RetryAfter;
            }
            m_flushesDone = flush;
            m_flushed.notify_all();
        }
    }

    void Commit(const Changes& changes) {
        if (changes.Empty()) return;
        Execute(m_database.get(), "BEGIN IMMEDIATE");
        try {
            if (changes.deleteAllFirst) Execute(m_database.get(), "DELETE FROM keys");
            for (const auto& [key, value] : changes.values) Write(key, value);
            Execute(m_database.get(), "COMMIT");
        } catch (...) {
            sqlite3_exec(m_database.get(), "ROLLBACK", nullptr, nullptr, nullptr);
            throw;
        }
    }

    void Write(const std::string& key, const Value& value) {
        sqlite3_stmt* statement = std::holds_alternative<std::monostate>(value) ? m_delete.get() : m_set.get();
        BindText(statement, 1, key);
        if (const int* number = std::get_if<int>(&value)) sqlite3_bind_int(statement, 2, *number);
        if (const float* number = std::get_if<float>(&value)) sqlite3_bind_double(statement, 2, *number);
        if (const std::string* text = std::get_if<std::string>(&value)) BindText(statement, 2, *text);
        const int code = sqlite3_step(statement);
        sqlite3_reset(statement);
        Check(m_database.get(), code);
    }

    Database m_database;
    Statement m_set, m_delete;
    std::mutex m_mutex;
    std::condition_variable_any m_wake, m_flushed;
    Changes m_waiting;
    Clock::time_point m_retryAt;
    int m_flushesAsked = 0;
    int m_flushesDone = 0;
    std::jthread m_thread;
};

namespace {

std::unique_ptr<KeyStore>& CurrentStore() {
    static std::unique_ptr<KeyStore> store = std::make_unique<KeyStore>();
    return store;
}

void SetAside(const std::filesystem::path& file) {
    for (const char* part : {"", "-wal", "-shm"}) {
        const std::string name = file.string() + part;
        if (std::filesystem::exists(name)) std::filesystem::rename(name, name + ".damaged");
    }
}

}  // namespace

KeyStore::KeyStore() = default;

KeyStore::KeyStore(const std::filesystem::path& file) {
    try {
        m_writer = std::make_unique<Writer>(file, m_values);
    } catch (const Failure& error) {
        if (!error.Damaged) throw;
        Log::Error("the key store is damaged and starts anew; the old one is kept beside it: " + file.string());
        SetAside(file);
        m_values.clear();
        m_writer = std::make_unique<Writer>(file, m_values);
    }
}

KeyStore::~KeyStore() {
    Flush();
}

KeyStore& KeyStore::Current() {
    return *CurrentStore();
}

void KeyStore::SetCurrent(std::unique_ptr<KeyStore> store) {
    CurrentStore() = store ? std::move(store) : std::make_unique<KeyStore>();
}

bool KeyStore::Has(std::string_view key) const {
    return m_values.find(key) != m_values.end();
}

template <typename Kind>
const Kind* KeyStore::Find(std::string_view key) const {
    const auto found = m_values.find(key);
    return found == m_values.end() ? nullptr : std::get_if<Kind>(&found->second);
}

int KeyStore::GetInt(std::string_view key, int otherwise) const {
    const int* value = Find<int>(key);
    return value == nullptr ? otherwise : *value;
}

float KeyStore::GetFloat(std::string_view key, float otherwise) const {
    const float* value = Find<float>(key);
    return value == nullptr ? otherwise : *value;
}

std::string KeyStore::GetString(std::string_view key, std::string_view otherwise) const {
    const std::string* value = Find<std::string>(key);
    return value == nullptr ? std::string(otherwise) : *value;
}

template <typename Kind, typename Argument>
void KeyStore::Set(std::string_view key, Argument value) {
    if (const Kind* old = Find<Kind>(key); old != nullptr && *old == value) return;
    const std::string name(key);
    m_values.insert_or_assign(name, Kind(value));
    if (m_writer) m_changes.values.insert_or_assign(name, Kind(value));
}

void KeyStore::SetInt(std::string_view key, int value) {
    Set<int>(key, value);
}
void KeyStore::SetFloat(std::string_view key, float value) {
    Set<float>(key, value);
}
void KeyStore::SetString(std::string_view key, std::string_view value) {
    Set<std::string>(key, value);
}

void KeyStore::Delete(std::string_view key) {
    const auto found = m_values.find(key);
    if (found == m_values.end()) return;
    if (m_writer) m_changes.values.insert_or_assign(found->first, std::monostate());
    m_values.erase(found);
}

void KeyStore::DeleteAll() {
    m_values.clear();
    m_changes.values.clear();
    m_changes.deleteAllFirst = m_writer != nullptr;
}

void KeyStore::Pump() {
    if (m_writer && !m_changes.Empty()) m_writer->Add(std::exchange(m_changes, {}));
}

bool KeyStore::Flush() {
    Pump();
    return !m_writer || m_writer->Flush();
}

}  // namespace engine
