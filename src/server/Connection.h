// One connection to the database. The statements that run on it are the same for SQLite and PostgreSQL: parameters are
// written $1, $2 and so on, texts are TEXT, numbers BIGINT, bytes BYTEA.
#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

#include "engine/base/Errors.h"

namespace server {

struct Bytes {
    explicit Bytes(std::string_view data) : Data(data) {}
    std::string_view Data;
};
using Parameter = std::variant<std::nullptr_t, int64_t, std::string_view, Bytes>;
using Parameters = std::vector<Parameter>;

// One row of an answer, valid inside the call that it is handed to.
class Row {
public:
    virtual int64_t Int(int column) const = 0;
    virtual std::string Text(int column) const = 0;
    virtual std::string Data(int column) const = 0;

protected:
    ~Row() = default;
};

// Another server, or another thread, changed the same rows first, or the connection broke: the whole work must run
// again.
class Conflict : public engine::Error {
public:
    using Error::Error;
};

class Connection {
public:
    // Answers whether it wants the next row, too.
    using Reader = std::function<bool(const Row& row)>;

    virtual ~Connection() = default;

    // Answers how many rows were changed.
    virtual int64_t Run(const std::string& sql, const Parameters& parameters = {}, const Reader& read = {}) = 0;
    // Until the end of the transaction, whoever else holds something of this name waits.
    virtual void Hold(const std::string& name) = 0;
    // Whether a further transaction can run on it.
    virtual bool Works() const = 0;

    // The first row's first column, or `otherwise` where there is no row.
    int64_t Number(const std::string& sql, const Parameters& parameters, int64_t otherwise = 0);
    std::string Text(const std::string& sql, const Parameters& parameters);

    // The bytes that this thread has read from databases and written there. Each kind of connection notes them.
    static size_t Moved() { return s_moved; }
    static void NoteMoved(size_t bytes) { s_moved += bytes; }
    static void NoteMoved(const Parameters& parameters);

private:
    static inline thread_local size_t s_moved = 0;
};

}  // namespace server
