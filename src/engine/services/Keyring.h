// The user's keyring, where his desktop has one. Each call waits for it, and it may ask the user to unlock it, so they
// belong into jobs; the end of the program ends them.
#pragma once

#include <map>
#include <optional>
#include <string>

namespace engine {

class Keyring {
public:
    explicit Keyring(std::string program) : m_program(std::move(program)) {}

    struct Contents {
        bool IsThere = false;   // it has answered
        bool IsLocked = false;  // the user keeps it so, and what is in it can't be seen
        std::map<std::string, std::string, std::less<>> Secrets;
    };
    // All secrets of the program.
    Contents Read() const;
    // Without a secret, the one of that name is deleted. False where the keyring refuses.
    bool Change(const std::string& name, const std::optional<std::string>& secret) const;

private:
    std::string m_program;
};

}  // namespace engine
