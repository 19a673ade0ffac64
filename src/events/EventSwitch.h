// The operator's switch of an event.
#pragma once

#include "core/GameEnviroment.h"
#include "core/ServerFlag.h"

struct EventSwitch {
    // Without a back end nobody can set it, and the event is on. `otherwise` holds where the operator hasn't set it.
    static bool IsOn(std::string_view serverFlag, bool otherwise = false) {
        const bool isOn = otherwise || GameEnviroment::Instance().OffLineMode;
        return ServerFlag::Instance().GetIntFlag(serverFlag, isOn ? 1 : 0) == 1;
    }
};
