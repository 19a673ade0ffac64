#pragma once

#include "core/Room.h"

// Items, hearts, coins and purchases.
std::unique_ptr<Room> StartEconomy();
