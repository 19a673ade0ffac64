// The connection values of one source of requests: as they were when it was made, so it keeps an old token.
#pragma once

#include <string>

#include "core/BuildEnums.h"

struct HeadParameters {
    std::string Token;
    std::string AppId;
    std::string Appkey;  // only one of the back ends gets it
    CloudServerType ServerType = CloudServerType::None;
    std::string Url;  // that addresses begin with

    // The present ones of the game.
    static HeadParameters Current();
};
