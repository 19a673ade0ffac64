#pragma once

#include "core/Room.h"

// The log-in to a social platform, and what shows players to each other.
std::unique_ptr<Room> StartSocial();
