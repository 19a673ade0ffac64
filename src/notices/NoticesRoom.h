// Starts the room of the notices: presents for those who come back, the operator's news, and questions to the player.
#pragma once

#include "core/Room.h"

std::unique_ptr<Room> StartNotices();
