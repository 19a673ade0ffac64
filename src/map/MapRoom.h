#pragma once

#include "core/Room.h"

// The map and the heads-up display.
std::unique_ptr<Room> StartMap();
