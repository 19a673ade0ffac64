// Where the back end keeps everything: an SQLite file for one server, or PostgreSQL (or what speaks its protocol) for
// any number of them. What a transaction has changed is safe once Write returns.
#pragma once

#include <functional>
#include <memory>
#include <mutex>
#include <string>
#include <utility>
#include <vector>

#include "server/Connection.h"

namespace server {

class Database {
public:
    using Work = std::function<void(Connection& connection)>;

    // A file, or a connection string such as "postgresql://backend@host/game". Its tables are brought up
    // to date; throws where they belong to a newer server.
    explicit Database(std::string place);
    ~Database();

    // Both are callable from any thread. They run the work again from its start where another transaction came in
    // between or the connection broke; so it must set its results anew each time.

    // Work that only reads sees what has been committed.
    void Read(const Work& work);
    // Runs the work as one transaction. An exception undoes all of it.
    void Write(const Work& work);
    // Brings what was written to its place in the file while others go on. Else it is up to whoever writes next, and
    // after many changes he waits long for the disk.
    void Settle();

private:
    using Pool = std::vector<std::unique_ptr<Connection>>;

    std::unique_ptr<Connection> Open() const;
    std::unique_ptr<Connection> Take();
    void GiveBack(std::unique_ptr<Connection> connection);
    void Lend(const Work& work);
    void RunTransaction(Connection& connection, const Work& work) const;

    const std::string m_place;
    const bool m_isFile;
    std::mutex m_poolMutex;
    Pool m_pool;
    // A file has one writer at a time. It is always the same, since the changes of another would empty its cache.
    std::mutex m_writing;
    std::unique_ptr<Connection> m_writer;
};

}  // namespace server
