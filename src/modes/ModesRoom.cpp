/*
 * Starts the modes beside and on the road: StartModes makes their windows known to
 * UIWindowManager, then builds one room that owns the kinds of levels and the challenge's managers
 * for as long as it lives. The room also puts the challenge on the side board, whose callbacks ask
 * the manager anew instead of keeping a state of their own.
 */
#include "modes/ModesRoom.h"

#include "core/LoginState.h"
#include "economy/GameUserItemManager.h"
#include "modes/ChallengeCourse.h"
#include "modes/ChallengeLevels.h"
#include "modes/ChallengeManager.h"
#include "modes/RiddleLevels.h"
#include "modes/RoadLevels.h"
#include "modes/UIChallengeEnd.h"
#include "modes/UIChallengeList.h"
#include "modes/UIChallengeMap.h"
#include "modes/UIChallengeNotice.h"
#include "modes/UIChallengeReward.h"
#include "modes/UIChallengeRoomList.h"
#include "modes/UIChallengeRuleAndReward.h"
#include "modes/UIChallengeStage.h"
#include "modes/UIPassOthers.h"
#include "modes/UIRiddle.h"
#include "modes/UIRiddleBottom.h"
#include "modes/UIRiddleReduceTime.h"
#include "modes/UIRiddleRetry.h"
#include "modes/UIUnlockRiddle.h"
#include "ui/SideBoard.h"
#include "ui/UIWindowManager.h"

namespace {

class ModesRoom : public Room {
public:
    ModesRoom() {
        // The members are built before this body runs, so m_challenge can be tied here. The two
        // callbacks that reach into it go through its Tied; the badge and the tap use global
        // instances and capture nothing.
        SideBoard::Of("ChallengeBoard") = {
            .IsShown = m_challenge.Tied([this] { return m_challenge.Exists() && m_challenge.HasOpenChallenge(); }),
            .Badge = [] { return GameUserItemManager::Instance->GetItemCount(PurchasedItem::Item_Challenge); },
            .IsCollectable = m_challenge.Tied([this] { return m_challenge.CanGetChallengeReward(); }),
            .OnTap = [] { LoginState::Instance->PopChallengeListUI(); },
        };
    }

private:
    // Members are built in this order and destroyed in reverse, so the road is the first to come
    // and the last to go.
    RoadLevels m_road;
    RiddleLevels m_riddles;
    ChallengeManager m_challenge;
    ChallengeCourse m_course;
    ChallengeLevels m_challengeLevels;
};

}  // namespace

std::unique_ptr<Room> StartModes() {
    UIWindowManager::AddClass<UIChallengeEnd>();
    UIWindowManager::AddClass<UIChallengeList>();
    UIWindowManager::AddClass<UIChallengeMap>();
    UIWindowManager::AddClass<UIChallengeNotice>();
    UIWindowManager::AddClass<UIChallengeReward>();
    UIWindowManager::AddClass<UIChallengeRoomList>();
    UIWindowManager::AddClass<UIChallengeRuleAndReward>();
    UIWindowManager::AddClass<UIChallengeStage>();
    UIWindowManager::AddClass<UIPassOthers>();
    UIWindowManager::AddClass<UIRiddle>();
    UIWindowManager::AddClass<UIRiddleBottom>();
    UIWindowManager::AddClass<UIRiddleReduceTime>();
    UIWindowManager::AddClass<UIRiddleRetry>();
    UIWindowManager::AddClass<UIUnlockRiddle>();
    // Comes after the windows are registered, so that code run by the members' constructors finds
    // their classes known.
    return std::make_unique<ModesRoom>();
}
