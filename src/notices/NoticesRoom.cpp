#include "notices/NoticesRoom.h"

std::unique_ptr<Room> StartNotices() { return std::make_unique<Room>(); }
