#include "server/PostgresConnection.h"

#include <cstdlib>

namespace server {

namespace {

class PostgresRow final : public Row {
public:
    PostgresRow(const PGresult* result, int row) : m_result(result), m_row(row) {}
    int64_t Int(int column) const override { return std::strtoll(Value(column), nullptr, 10); }
    std::string Text(int column) const override { return {Value(column), Length(column)}; }
    std::string Data(int column) const override {
        size_t length = 0;
        const std::unique_ptr<unsigned char, decltype(&PQfreemem)> bytes(
            PQunescapeBytea(reinterpret_cast<const unsigned char*>(Value(column)), &length), PQfreemem);
        return {reinterpret_cast<const char*>(bytes.get()), length};
    }

private:
    const char* Value(int column) const { return PQgetvalue(m_result, m_row, column); }
    size_t Length(int column) const { return static_cast<size_t>(PQgetlength(m_result, m_row, column)); }
    const PGresult* m_result;
    int m_row;
};

// The parameters as the protocol wants them: texts, but for bytes, which travel as they are.
struct Packed {
    explicit Packed(const Parameters& parameters) {
        Texts.reserve(parameters.size());  // the pointers below must stay
        for (const Parameter& parameter : parameters) {
            if (const Bytes* bytes = std::get_if<Bytes>(&parameter)) {
                Add(bytes->Data, 1);
            } else if (std::holds_alternative<std::nullptr_t>(parameter)) {
                Values.push_back(nullptr);
                Lengths.push_back(0);
                Formats.push_back(0);
            } else {
                const int64_t* number = std::get_if<int64_t>(&parameter);
                Add(number != nullptr ? std::to_string(*number) : std::string(std::get<std::string_view>(parameter)),
                    0);
            }
        }
    }
    void Add(std::string_view text, int format) {
        Values.push_back(Texts.emplace_back(text).c_str());
        Lengths.push_back(static_cast<int>(text.size()));
        Formats.push_back(format);
    }
    std::vector<std::string> Texts;
    std::vector<const char*> Values;
    std::vector<int> Lengths, Formats;
};

// A machine that has vanished is given up after a few seconds, so that the next one that the string names can answer.
// So can one that takes writes, where the first has come back as a copy of it. What the string itself says comes last
// and counts.
PGconn* Connect(const std::string& place) {
    constexpr const char* Names[] = {"target_session_attrs",
                                     "connect_timeout",
                                     "tcp_user_timeout",
                                     "keepalives_idle",
                                     "keepalives_interval",
                                     "dbname",
                                     nullptr};
    const char* values[] = {"read-write", "2", "3000", "2", "1", place.c_str(), nullptr};
    return PQconnectdbParams(Names, values, /*expand_dbname=*/1);
}

}  // namespace

PostgresConnection::PostgresConnection(const std::string& place) : m_connection(Connect(place), PQfinish) {
    if (!Works()) throw engine::Error(std::string("database: ") + PQerrorMessage(m_connection.get()));
    // No notices such as "the table is there already".
    PQsetNoticeProcessor(
        m_connection.get(), [](void*, const char*) {}, nullptr);
}

bool PostgresConnection::Works() const {
    return PQstatus(m_connection.get()) == CONNECTION_OK;
}

PostgresConnection::Result PostgresConnection::Checked(PGresult* answer) const {
    Result result(answer, PQclear);
    const ExecStatusType status = PQresultStatus(result.get());
    if (status == PGRES_COMMAND_OK || status == PGRES_TUPLES_OK) return result;
    // Another connection can do all of it: the server has started anew, or another one has taken its place.
    if (!Works()) throw Conflict("database: the connection is lost");
    const char* state = PQresultErrorField(result.get(), PG_DIAG_SQLSTATE);
    const std::string code = state == nullptr ? "" : state;
    // Only the message's first part: the rest can quote values.
    const char* message = PQresultErrorField(result.get(), PG_DIAG_MESSAGE_PRIMARY);
    const std::string text = std::string("database: ") + (message == nullptr ? "no answer" : message);
    constexpr const char *NotSerializable = "40001", *Deadlock = "40P01", *Unique = "23505";
    if (code == NotSerializable || code == Deadlock || code == Unique) throw Conflict(text);
    throw engine::Error(text);
}

const std::string& PostgresConnection::NameOf(const std::string& sql) {
    const auto known = m_names.find(sql);
    if (known != m_names.end()) return known->second;
    const std::string name = "s" + std::to_string(m_names.size());
    Checked(PQprepare(m_connection.get(), name.c_str(), sql.c_str(), 0, nullptr));
    return m_names[sql] = name;
}

PostgresConnection::Result PostgresConnection::Execute(const std::string& sql, const Parameters& parameters) {
    // What makes tables or begins and ends transactions runs seldom, or even when nothing else may.
    if (parameters.empty()) {
        PGresult* const answer = PQexec(m_connection.get(), sql.c_str());
        // Nobody knows whether the changes were kept, so they must not be made again.
        if (sql == "COMMIT" && !Works()) throw engine::Error("database: the connection was lost at the end");
        return Checked(answer);
    }
    const Packed packed(parameters);
    return Checked(PQexecPrepared(m_connection.get(), NameOf(sql).c_str(), static_cast<int>(parameters.size()),
                                  packed.Values.data(), packed.Lengths.data(), packed.Formats.data(), 0));
}

int64_t PostgresConnection::Run(const std::string& sql, const Parameters& parameters, const Reader& read) {
    const Result result = Execute(sql, parameters);
    NoteMoved(parameters);
    for (int row = 0; row < PQntuples(result.get()); ++row)
        for (int column = 0; column < PQnfields(result.get()); ++column)
            NoteMoved(static_cast<size_t>(PQgetlength(result.get(), row, column)));
    if (read)
        for (int row = 0; row < PQntuples(result.get()); ++row)
            if (!read(PostgresRow(result.get(), row))) break;
    return std::strtoll(PQcmdTuples(result.get()), nullptr, 10);
}

// The row of that name stays changed, and so locked, until the transaction ends. What is read after this is up to date.
void PostgresConnection::Hold(const std::string& name) {
    Run("INSERT INTO counters VALUES ($1, 1) ON CONFLICT (name) DO UPDATE SET value = counters.value + 1", {name}, {});
}

}  // namespace server
