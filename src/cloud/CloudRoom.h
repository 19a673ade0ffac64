#pragma once

#include "core/Room.h"

// The connection to the back end, and the server beside the game.
std::unique_ptr<Room> StartCloud();
