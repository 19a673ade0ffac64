#include "modes/ModesRoom.h"

#include "modes/RoadLevels.h"

namespace {

class ModesRoom : public Room {
    RoadLevels m_road;
};

}  // namespace

std::unique_ptr<Room> StartModes() {
    return std::make_unique<ModesRoom>();
}
