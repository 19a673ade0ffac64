#pragma once

#include "core/Room.h"

// The timed events: what goes on beside the road on each day of the week, and the festivals.
std::unique_ptr<Room> StartEvents();
