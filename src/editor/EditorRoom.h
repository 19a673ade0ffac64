// Starts the room of the level editor.
#pragma once

#include "core/Room.h"

std::unique_ptr<Room> StartEditor();
