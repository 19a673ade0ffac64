// Who asks, when, and in which form the answer must come.
#pragma once

#include <string>

#include "engine/base/DateTime.h"
#include "server/Dialect.h"

namespace server {

struct Caller {
    std::string Player = {};  // the id
    Dialect Speaks = Dialect::Second;
    engine::DateTime Now = {};  // in UTC
    std::string Pictures = {};  // the address of published pictures, up to their ids
    std::string Person = {};    // his id on the social platform, where the request proves it
    std::string Device = {};    // a digest of the log-in that the request shows; each device has its own

    // Milliseconds since 1970, as records have them.
    int64_t Time() const { return (Now.Ticks - engine::DateTime::UnixEpochTicks) / 10'000; }
};

}  // namespace server
