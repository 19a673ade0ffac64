// The functions that a game calls by name: friends, the rooms of the challenge, the end of an account.
#pragma once

#include <string>

#include "engine/services/Json.h"
#include "server/Caller.h"
#include "server/Database.h"

namespace server::ServerFunctions {

// What the function returns. Refuses an unknown name, and whatever is said for another player.
engine::Json Call(const std::string& name, const engine::Json& parameters, const Caller& caller, Database& database);

}  // namespace server::ServerFunctions
