// For stored moments from which something is counted, such as the one in which the last heart came back. One that lies
// ahead was stored while the clock was wrong. It becomes the present one, or nothing would happen until then.
#pragma once

#include "core/Stored.h"

inline void KeepInPast(Stored<engine::DateTime>& moment, engine::DateTime now) {
    if (moment.Get() > now) moment = now;
}
