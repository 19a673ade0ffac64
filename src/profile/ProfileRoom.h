#pragma once

#include "core/Room.h"

// The player's record, as the rooms below it know it.
std::unique_ptr<Room> StartProfile();
