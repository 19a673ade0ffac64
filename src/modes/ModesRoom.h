#pragma once

#include "core/Room.h"

// The kinds of levels that are told to all features: the road's stages, and the riddles beside it.
std::unique_ptr<Room> StartModes();
