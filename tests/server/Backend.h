// A back end for one test, in the test's own process. Its data lie in a file, or in PostgreSQL where the environment
// names one; there players are at two servers in turn.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/base/TemporaryFolder.h"
#include "engine/services/Http.h"
#include "engine/services/Json.h"
#include "server/HttpServer.h"
#include "server/LoopbackSocket.h"
#include "server/Service.h"

class Backend {
public:
    // The clock is what players' requests say, and what counts; without one, the machine's. With records of an operator
    // of its own the test always has a file.
    explicit Backend(std::string clock = "", const std::filesystem::path& records = {});

    struct Reply {
        int Code = 0;
        engine::Json Body;
        std::string Text;
        std::string Date;
    };
    // What a game sends and gets; empty tokens are left out.
    struct Player {
        std::string Address = {}, Token = {}, Id = {};
        int64_t Number = 0;
        server::Dialect Speaks = server::Dialect::Second;
        std::string Clock = {};
        std::string SocialToken = {};

        Reply Ask(const std::string& method, const std::string& path, const engine::Json& body = nullptr) const;
        Reply Send(const std::string& method, const std::string& path, const std::string& body) const;
        // A message into the other's inbox, and a friendship with him.
        Reply Write(int type, const Player& other, const engine::Json& more = engine::Json::object()) const;
        Reply BeFriends(const Player& other) const;
        // Records of a bucket, by a clause.
        engine::Json Find(const std::string& bucket, const engine::Json& clause) const;
        engine::Json Call(const std::string& function, const engine::Json& parameters) const;
    };

    // An account that has logged in. `digit` makes its name.
    Player Join(char digit, server::Dialect dialect = server::Dialect::Second);
    const std::string& Address() { return (*m_servers)[m_next++ % m_servers->size()]->Address; }

    // Where the data lie.
    const std::string& Place() const { return m_place; }

private:
    struct Server {
        Server(const std::string& place, const std::filesystem::path& records);
        server::LoopbackSocket Socket{0};
        std::string Address;
        server::Service Service;
        server::HttpServer Http;
    };
    using Servers = std::vector<std::unique_ptr<Server>>;
    // They stay from test to test, and begin each without data.
    static Servers& OnPostgres();

    const std::string m_clock;
    engine::TemporaryFolder m_folder;
    std::string m_place;
    Servers m_own;
    Servers* m_servers = &m_own;
    size_t m_next = 0;
};

// Clauses of a query.
engine::Json All();
engine::Json Equal(const std::string& field, const engine::Json& value);
engine::Json Above(const std::string& field, int limit);
engine::Json Both(const engine::Json& one, const engine::Json& other);
