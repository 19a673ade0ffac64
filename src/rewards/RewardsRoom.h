#pragma once

#include "core/Room.h"

// Pets, the piggy bank, gift packs, and the presents of each day.
std::unique_ptr<Room> StartRewards();
