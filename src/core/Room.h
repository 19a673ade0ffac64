// A room of the game while the application runs. Each room has one function that starts it: it makes the room's windows
// known, subscribes to events and takes the roles that the room fills. All this ends with the object.
//
//     std::unique_ptr<Room> StartEconomy();
//
// Managers and steps whose order among the rooms matters stand in the lists of the application.
#pragma once

#include <memory>

#include "engine/base/Life.h"

class Room : public engine::Living {
public:
    virtual ~Room() = default;
};
