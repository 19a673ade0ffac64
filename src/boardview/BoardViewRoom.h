#pragma once

#include "core/Room.h"

// How the board looks.
std::unique_ptr<Room> StartBoardView();
