#pragma once

#include "core/Room.h"

// What teaches the game, and the stories between the levels.
std::unique_ptr<Room> StartTutorial();
