// The newer version of the game that the operator has announced to players of this one. It is known from one log-in to
// the next.
#pragma once

#include <string>

#include "core/GameVersion.h"
#include "core/Stored.h"

class AnnouncedVersion {
public:
    // Null where nothing is announced any more.
    static void Set(const GameVersion* version);

    static bool IsNewer();  // than this one
    static int Number();    // 0 for none
    static std::string Contents();
    // Nobody may play on without it.
    static bool IsForced();
    // This version is withdrawn.
    static bool IsBanned();
    // Shows where one gets it.
    static bool OpenPage();

    static inline Stored<int> LastShownDay{"LastShowNewVersionDay", -1};  // of the year
};
