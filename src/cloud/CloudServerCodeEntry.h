// Calls functions that run on the back end:
//
//     CloudServerCodeEntry().Execute("del_friend", {{"id", user}}, callback);
#pragma once

#include <string>

#include "cloud/CloudRequestState.h"
#include "cloud/HeadParameters.h"
#include "engine/base/Life.h"
#include "engine/services/Json.h"

class CloudServerCodeEntry {
public:
    // The answer is null where the call failed; what the function returned lies under "returnedValue".
    using Callback = engine::Callback<void(const engine::Json& answer, const CloudRequestState& state)>;

    HeadParameters HeadPars = HeadParameters::Current();

    // Without parameters nothing is sent but the call.
    void Execute(const std::string& serverPoint, const engine::Json& parameters, const Callback& callback) const;
};
