/*
 * Brings the events into the game: StartEvents registers their windows and then builds the room
 * that hooks them into the map. The room puts the lucky draw on the side board, adds its reminder
 * to what a visit to the map asks, and tells the stage event when a gate opens. These hooks are
 * callbacks, so the board and the reminder follow the draw's state at the moment they are called.
 * Both ask the same offer object, which the room owns.
 */
#include "events/EventsRoom.h"

#include "board/GameUitil.h"
#include "core/LogOut.h"
#include "economy/GameUserItemManager.h"
#include "engine/scene/Localization.h"
#include "events/ActivityManager.h"
#include "events/CollectionManager.h"
#include "events/EventsInLevel.h"
#include "events/UIActivity.h"
#include "events/UIActivityDraw.h"
#include "events/UIChasingInfo.h"
#include "events/UIChasingReward.h"
#include "events/UIChasingTip.h"
#include "events/UIChristmasMap.h"
#include "events/UIChristmasPush.h"
#include "events/UIChristmasReward.h"
#include "events/UICollectionInfo.h"
#include "events/UICollectionReward.h"
#include "events/UIHalloweenMap.h"
#include "events/UIHalloweenProgress.h"
#include "events/UIHalloweenPush.h"
#include "events/UIHalloweenReward.h"
#include "events/UITimeStage.h"
#include "events/UITimeStageInfo.h"
#include "events/UIWinningStreak.h"
#include "leveldata/CustomConfig.h"
#include "map/MapController.h"
#include "map/MapWindows.h"
#include "profile/LocalUser.h"
#include "ui/MapVisit.h"
#include "ui/SideBoard.h"
#include "ui/UIWindowManager.h"

namespace {

// How far a player has come in each event, and what he has been given there. So their managers store it.
const std::string MarksOfEvents[] = {LogOut::KeepsAllForPlayer("Key_"),     LogOut::KeepsAllForPlayer("Christmas_Key_"),
                                     LogOut::KeepsAllForPlayer("Win_Key_"), LogOut::KeepsAllForPlayer("TimeStage"),
                                     LogOut::KeepsAllForPlayer("Activity"), LogOut::KeepsAllForPlayer("LukyDraw"),
                                     LogOut::KeepsAllForPlayer("LuckyDraw")};

class DrawOffer : public LuckyDrawOffer {
public:
    // The manager is tested first because the rewards are read through it. An empty reward list
    // keeps the draw closed, and exactly the required number of finished stages is enough to open
    // it.
    bool IsOpen() const override {
        return ActivityManager::Instance != nullptr &&
               !ActivityManager::Instance->Draw.GetLuckyDrawRewardData().empty() &&
               LocalUser::Current.FinishedStageCount >= CustomConfig::OpenLuckyDrawStage;
    }
    bool CanWatchVideo() const override { return UIActivityDraw::CanWatchVideo(); }
};

class EventsRoom : public Room {
public:
    EventsRoom() {
        m_drawOffer.Take();
        GameUitil::FestiveColor = CollectionManager::FestiveColor;
        ShowDrawBoard();
        MapVisit::Asks.Add(Tied([this] {
            // A prize alone isn't enough: while the draw is closed to the player, nothing reminds
            // him of it.
            if (m_drawOffer.IsOpen() && UIActivityDraw::HasPrize())
                MapWindows::Remind("UIActivityDraw", MapWindows::PresentSlot);
        }));
        // Whoever waits at a gate has won the stage before it already.
        MapController::BlockerUnlocked.Add(Tied([](int) { EventsInLevel::StageOpened(); }));
    }

private:
    void ShowDrawBoard() {
        SideBoard::Of("LuckyDrawBoard") = {
            .IsShown = Tied([this] { return m_drawOffer.IsOpen(); }),
            .Badge = Tied([this] {
                // A video that can be watched counts like one more chance: two chances in store
                // and a video show 3.
                return GameUserItemManager::Instance->GetItemCount(PurchasedItem::ItemDrawChance) +
                       (m_drawOffer.CanWatchVideo() ? 1 : 0);
            }),
            .TimeLeft = engine::Free([] { return UIActivityDraw::VideoPauseLeft(); }),
            // The time takes its place.
            .Text = engine::Free([] {
                // A pause of exactly zero counts as over, so the title is back as soon as nothing
                // is left.
                const bool isPaused = UIActivityDraw::VideoPauseLeft() > engine::TimeSpan();
                return isPaused ? "" : engine::Localization::Get("UIActivityDrawTitle");
            }),
            .OnTap = engine::Free([] { MapWindows::PopUp("UIActivityDraw"); }),
        };
    }

    // Callbacks that use it capture the room and are wrapped in Tied; those in Free capture
    // nothing and don't need the room.
    DrawOffer m_drawOffer;
};

}  // namespace

std::unique_ptr<Room> StartEvents() {
    UIWindowManager::AddClass<UIActivity>();
    UIWindowManager::AddClass<UIActivityDraw>();
    UIWindowManager::AddClass<UIChasingInfo>();
    UIWindowManager::AddClass<UIChasingReward>();
    UIWindowManager::AddClass<UIChasingTip>();
    UIWindowManager::AddClass<UICollectionInfo>();
    UIWindowManager::AddClass<UICollectionReward>();
    UIWindowManager::AddClass<UITimeStage>();
    UIWindowManager::AddClass<UITimeStageInfo>();
    UIWindowManager::AddClass<UIWinningStreak>();
    UIWindowManager::AddClass<UIChristmasMap>();
    UIWindowManager::AddClass<UIChristmasPush>();
    UIWindowManager::AddClass<UIChristmasReward>();
    UIWindowManager::AddClass<UIHalloweenMap>();
    UIWindowManager::AddClass<UIHalloweenProgress>();
    UIWindowManager::AddClass<UIHalloweenPush>();
    UIWindowManager::AddClass<UIHalloweenReward>();
    // Built last, so that the draw's window, which its callbacks open by name, is registered
    // before one of them can run.
    return std::make_unique<EventsRoom>();
}
