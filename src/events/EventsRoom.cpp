#include "events/EventsRoom.h"

namespace {

class EventsRoom : public Room {};

}  // namespace

std::unique_ptr<Room> StartEvents() {
    return std::make_unique<EventsRoom>();
}
