// The title's help desk, which players can write to. It takes a letter as a ticket that tells the makers what they need
// to help: the version, the device, and whether the player has ever paid.
#pragma once

#include <string>

#include "engine/base/Life.h"

class HelpDesk {
public:
    struct Letter {
        std::string Name, Email, Text;
    };

    // The title names one that can be reached safely: an account's password goes there.
    static bool Exists();
    // The answer comes once, in a later frame: whether the ticket was taken.
    static void Send(const Letter& letter, engine::Callback<void(bool isTaken)> answer);
    // The letter as it stands in the ticket, in HTML.
    static std::string Describe(const Letter& letter);
};
