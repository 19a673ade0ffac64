#include "map/MapRoom.h"

#include "core/BackEnd.h"
#include "core/GlobalVars.h"
#include "economy/EconomyEvents.h"
#include "map/CloudMovement.h"
#include "map/FreeCoins.h"
#include "map/MapController.h"
#include "map/MapOffers.h"
#include "map/MapWindows.h"
#include "map/UIBlockComplete.h"
#include "map/UIBlocker.h"
#include "map/UIBlockerSelector.h"
#include "map/UIChangeMapProgress.h"
#include "map/UIComeingSoon.h"
#include "map/UIComic.h"
#include "map/UIStory.h"
#include "profile/LocalUser.h"
#include "ui/MapVisit.h"
#include "ui/UIWindowManager.h"

namespace {

class MapRoom : public Room {
public:
    MapRoom() {
        EconomyEvents::StageWanted.Add(Tied(OpenStage));
        // Before the log-in nobody knows what he has had today.
        MapVisit::Asks.Add(Tied([] {
            if (!BackEnd::Current().IsTimeKnown()) return;
            MapOffers::PopDailyReward();
            MapOffers::PopChallengeReward();
        }));
        EconomyEvents::HeartsWindowHid.Add(Tied(MapOffers::AfterHearts));
    }

private:
    // A new stage offers itself only where the player has nothing else open by now.
    static void OpenStage(int stage) {
        const bool isInTheWay = stage == 0 && MapWindows::IsPopUpOpen();
        if (GlobalVars::CurAppFlow() != TAppFlow::Map || GlobalVars::IsLoading || isInTheWay) return;
        if (stage == 0)
            MapController::OfferNext();
        else
            MapController::Instance->ClickStage(stage);
    }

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
