#pragma once

#include "core/IAdsAdapter.h"
#include "core/Room.h"

// Videos, full-screen ads, and the windows around them. A build whose networks nobody can show has none.
std::unique_ptr<Room> StartAds();
// Takes the role of the ads, as the build settings have them.
std::unique_ptr<IAdsAdapter> MakeAds();
