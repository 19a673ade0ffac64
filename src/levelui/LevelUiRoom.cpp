/*
 * Makes the window classes of a level known to the window manager and starts the one listener that
 * works beside them. The classes are registered by type, because the level code asks for a window
 * by its class, as in GetUIWindow<UIGameBottom>(). So a new level window needs its own AddClass
 * here before such a call can name it. The Room that is returned carries the listener.
 */
#include "levelui/LevelUiRoom.h"

#include "levelui/AfterLevel.h"
#include "levelui/UIGameBackground.h"
#include "levelui/UIGameBottom.h"
#include "levelui/UIGameChallengeHead.h"
#include "levelui/UIGameEnd.h"
#include "levelui/UIGameEndConfirm.h"
#include "levelui/UIGameEndSpecial.h"
#include "levelui/UIGameEndWatchVideo.h"
#include "levelui/UIGameHead.h"
#include "levelui/UIGameHeadRank.h"
#include "levelui/UIGetMoreStar.h"
#include "levelui/UIHowToPlay.h"
#include "levelui/UIHurryUp.h"
#include "levelui/UIQuitGame.h"
#include "levelui/UIRetry.h"
#include "levelui/UIStageInfo.h"
#include "levelui/UIStageTarget.h"
#include "levelui/UITargetHelp.h"
#include "levelui/UIWinningBreak.h"
#include "ui/MapVisit.h"
#include "ui/UIWindowManager.h"

std::unique_ptr<Room> StartLevelUi() {
    UIWindowManager::AddClass<UIGameBackground>();
    UIWindowManager::AddClass<UIGameBottom>();
    UIWindowManager::AddClass<UIGameChallengeHead>();
    UIWindowManager::AddClass<UIGameEnd>();
    UIWindowManager::AddClass<UIGameEndConfirm>();
    UIWindowManager::AddClass<UIGameEndSpecial>();
    UIWindowManager::AddClass<UIGameEndWatchVideo>();
    UIWindowManager::AddClass<UIGameHead>();
    UIWindowManager::AddClass<UIGameHeadRank>();
    UIWindowManager::AddClass<UIGetMoreStar>();
    UIWindowManager::AddClass<UIHowToPlay>();
    UIWindowManager::AddClass<UIHurryUp>();
    UIWindowManager::AddClass<UIQuitGame>();
    UIWindowManager::AddClass<UIRetry>();
    UIWindowManager::AddClass<UIStageInfo>();
    UIWindowManager::AddClass<UIStageTarget>();
    UIWindowManager::AddClass<UITargetHelp>();
    UIWindowManager::AddClass<UIWinningBreak>();
    auto room = std::make_unique<Room>();
    // The handler is tied to the room, not to a window, so the caller has to hold the returned
    // room for as long as MapVisit is to reach AfterLevel::TellLate.
    MapVisit::Tells.Add(room->Tied(AfterLevel::TellLate));
    return room;
}
