#include "modes/ModesRoom.h"

#include "modes/RiddleLevels.h"
#include "modes/RoadLevels.h"
#include "modes/UIRiddle.h"
#include "modes/UIRiddleBottom.h"
#include "modes/UIRiddleReduceTime.h"
#include "modes/UIRiddleRetry.h"
#include "modes/UIUnlockRiddle.h"
#include "ui/UIWindowManager.h"

namespace {

class ModesRoom : public Room {
    RoadLevels m_road;
    RiddleLevels m_riddles;
};

}  // namespace

std::unique_ptr<Room> StartModes() {
    UIWindowManager::AddClass<UIRiddle>();
    UIWindowManager::AddClass<UIRiddleBottom>();
    UIWindowManager::AddClass<UIRiddleReduceTime>();
    UIWindowManager::AddClass<UIRiddleRetry>();
    UIWindowManager::AddClass<UIUnlockRiddle>();
    return std::make_unique<ModesRoom>();
}
