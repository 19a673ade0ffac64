#pragma once

#include "core/Room.h"

// The pets.
std::unique_ptr<Room> StartRewards();
