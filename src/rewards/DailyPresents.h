#pragma once

#include "core/Room.h"

// The reward of the day, the daily tasks and the achievements: their windows, their buttons on the map, and what is
// told of them. A part of the room.
std::unique_ptr<Room> StartDailyPresents();
