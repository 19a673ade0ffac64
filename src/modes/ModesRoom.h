#pragma once

#include "core/Room.h"

// The kinds of levels that are told to all features: the road's stages.
std::unique_ptr<Room> StartModes();
