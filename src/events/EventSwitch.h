// The operator's switch of an event.
#pragma once

#include "core/GameEnviroment.h"
#include "core/ServerFlag.h"

struct EventSwitch {
    // Without a back end nobody can set it, and the event is on.
    static bool IsOn(std::string_view serverFlag) {
        return ServerFlag::Instance().GetIntFlag(serverFlag, GameEnviroment::Instance().OffLineMode ? 1 : 0) == 1;
    }
};
