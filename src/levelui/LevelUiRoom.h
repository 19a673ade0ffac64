#pragma once

#include "core/Room.h"

// The head and the windows around a level.
std::unique_ptr<Room> StartLevelUi();
