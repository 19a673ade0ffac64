// Players' games in one process, each with its own record and token, and the back end that they speak to.
#pragma once

#include <functional>
#include <memory>
#include <string>

#include <gtest/gtest.h>

#include "cloud/CloudGameUser.h"
#include "cloud/CloudInitializing.h"
#include "core/BuildEnums.h"
#include "engine/base/Log.h"

// The connection of the game that speaks just now.
class Connection {
public:
    Connection(CloudServerType type, const std::string& address);
    ~Connection();

    CloudInitializing& Settings() const { return *CloudInitializing::Instance; }
};

// Everything that is logged while it lives.
struct Logged {
    Logged() {
        engine::Log::SetSink([this](engine::Log::Level, std::string_view line) { Text += line; });
    }
    ~Logged() { engine::Log::SetSink({}); }
    std::string Text;
};

// Waits for one answer: hand out Done(), or count the answers yourself.
class Answer {
public:
    // Runs requests until `isThere` holds.
    static void Await(const std::function<bool()>& isThere);
};

// One player with his game.
class Gamer {
public:
    // Registers and logs in, at an address of his own.
    Gamer(std::string address, char digit);

    // From here on this game speaks.
    CloudGameUser& Play();

    // A record of a bucket: saved, or found.
    bool Save(const std::shared_ptr<CloudObject>& object);
    bool Delete(const std::shared_ptr<CloudObject>& object);
    CloudObjects Find(const std::string& bucket, const CloudClause& clause);
    int Count(const std::string& bucket, const CloudClause& clause);
    engine::Json Call(const std::string& function, const engine::Json& parameters);
    bool Update();

    std::string Password() const { return std::string(64, m_digit); }
    const std::string& Token() const { return m_token; }

private:
    std::string m_address, m_token;
    char m_digit;
    std::shared_ptr<CloudGameUser> m_user;
};
