#include "map/MapRoom.h"

#include "map/CloudMovement.h"
#include "map/FreeCoins.h"
#include "map/UIBlockComplete.h"
#include "map/UIBlocker.h"
#include "map/UIBlockerSelector.h"
#include "map/UIChangeMapProgress.h"
#include "map/UIComeingSoon.h"
#include "map/UIComic.h"
#include "map/UIStory.h"
#include "ui/UIWindowManager.h"

namespace {

class MapRoom : public Room {
    FreeCoins m_freeCoins;
};

}  // namespace

std::unique_ptr<Room> StartMap() {
    engine::Components::Register<CloudMovement>("CloudMovement");
    engine::Components::Register<blockerSelectorLayer>("blockerSelectorLayer");
    UIWindowManager::AddClass<UIBlockComplete>();
    UIWindowManager::AddClass<UIBlocker>();
    UIWindowManager::AddClass<UIBlockerSelector>();
    UIWindowManager::AddClass<UIChangeMapProgress>();
    UIWindowManager::AddClass<UIComeingSoon>();
    UIWindowManager::AddClass<UIComic>();
    UIWindowManager::AddClass<UIStory>();
    return std::make_unique<MapRoom>();
}
