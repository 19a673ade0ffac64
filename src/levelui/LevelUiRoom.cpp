#include "levelui/LevelUiRoom.h"

#include "levelui/UIGameBackground.h"
#include "levelui/UIHowToPlay.h"
#include "levelui/UIHurryUp.h"
#include "levelui/UIStageTarget.h"
#include "ui/UIWindowManager.h"

std::unique_ptr<Room> StartLevelUi() {
    UIWindowManager::AddClass<UIGameBackground>();
    UIWindowManager::AddClass<UIHowToPlay>();
    UIWindowManager::AddClass<UIHurryUp>();
    UIWindowManager::AddClass<UIStageTarget>();
    return std::make_unique<Room>();
}
