#pragma once

#include "core/Room.h"

// The connection to the back end, and the server beside the game.
std::unique_ptr<Room> StartCloud();
// What templates have of it. Starting the room does it, too.
void RegisterCloudParts();
