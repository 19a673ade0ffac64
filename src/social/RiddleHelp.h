// The boxes of the riddles, whose wait friends can shorten. Riddles lie above, and take this role.
#pragma once

#include <set>
#include <string>

#include "engine/base/Role.h"

struct RiddleBox {
    int Riddle = 0;  // from 1
    int Index = 0;   // of the box, from 0
};

class RiddleHelp : public engine::Role<RiddleHelp> {
public:
    // The next box of the riddle that the player looks at.
    virtual RiddleBox NextBox() const { return {}; }
    // Friends who were asked about the riddle's next box; no one is asked twice.
    virtual std::set<std::string> GetAskedHelpFriends(int /*riddle*/) const { return {}; }
    virtual void AddAskedHelpFriends(int /*riddle*/, const std::string& /*userId*/) {}
    // A friend has answered about that box. False where that changes nothing.
    virtual bool FriendReduceTime(int /*riddle*/, int /*boxIndex*/, const std::string& /*userId*/) { return false; }
    // The player has closed the window in which he asked, and comes back to the box.
    virtual void ShowBox() {}
};
