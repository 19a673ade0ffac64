// The player's finger on the map: what it drags, and what it taps.
#include <charconv>

#include "anim/CameraEffectManager.h"
#include "core/BaseApplication.h"
#include "core/GameAudio.h"
#include "core/GlobalVars.h"
#include "core/State.h"
#include "economy/HeartManager.h"
#include "economy/UINoMoreHearts.h"
#include "engine/scene/BoxCollider.h"
#include "engine/scene/Localization.h"
#include "leveldata/CapsConfig.h"
#include "leveldata/MapAreas.h"
#include "map/MapController.h"
#include "map/MapRoles.h"
#include "map/MapWindows.h"
#include "map/UIChangeMapProgress.h"
#include "play/LevelKind.h"
#include "profile/LocalUser.h"
#include "ui/InGameNoticeManager.h"
#include "ui/MapVisit.h"

using engine::Localization::Get;

namespace {

constexpr float NoticeTime = 1.5f;

// The number of "Stage12" after "Stage"; 0 for other names.
int NumberAfter(std::string_view prefix, std::string_view name) {
    int number = 0;
    if (name.starts_with(prefix)) std::from_chars(name.data() + prefix.size(), name.data() + name.size(), number);
    return number;
}

}  // namespace

void MapController::ConnectTouches() {
    engine::Input::GestureEvents& gestures = engine::Input::Gestures();
    m_gestures[0] = gestures.SimpleTap.Add(Tied([this](const Gesture& gesture) { OnTap(gesture); }));
    m_gestures[1] = gestures.SwipeStart.Add(Tied([this](const Gesture& gesture) { OnDragStart(gesture); }));
    m_gestures[2] = gestures.Swipe.Add(Tied([this](const Gesture& gesture) { OnDrag(gesture); }));
    m_gestures[3] = gestures.SwipeEnd.Add(Tied([this](const Gesture& gesture) { On_DragEnd(gesture); }));
}

void MapController::DisconnectTouches() {
    engine::Input::GestureEvents& gestures = engine::Input::Gestures();
    gestures.SimpleTap.Remove(m_gestures[0]);
    gestures.SwipeStart.Remove(m_gestures[1]);
    gestures.Swipe.Remove(m_gestures[2]);
    gestures.SwipeEnd.Remove(m_gestures[3]);
}

bool MapController::TakesTouches() const {
    return !m_camera.IsFlying() && !CameraEffectManager::Singleton->Blured() && !GlobalVars::IsLoading &&
           m_walk.Flow == HeadWalk::MoveFlow::None;
}

void MapController::OnDragStart(const Gesture& gesture) {
    m_cancelTouchEvent = gesture.StartedOnUi;
    m_camera.BeginDrag(gesture.Position.y);
}

void MapController::OnDrag(const Gesture& gesture) {
    if (m_cancelTouchEvent || !TakesTouches()) return;
    if (!m_camera.IsAtEnd() && !m_camera.IsAtStart() && m_camera.IsPulled()) UIChangeMapProgress::Hide();
    m_camera.Drag(gesture.Position.y);
}

void MapController::On_DragEnd(const Gesture&) {
    m_cancelTouchEvent = false;
    m_camera.EndDrag();
    UIChangeMapProgress::Hide();
}

void MapController::OnTap(const Gesture& gesture) {
    m_cancelTouchEvent = false;
    if (gesture.StartedOnUi || !TakesTouches()) return;
    const auto camera = GlobalVars::cameraMap.Get<engine::Camera>();
    const engine::RayHit hit = engine::RayCast(*camera, gesture.Position);
    if (!hit.Collider) return;
    // A friend on the stage before may stand in front of the newest one's button, which is what the player wants.
    const int newest = LocalUser::Current.StageAvailableCount;
    const engine::Object button = m_area->Button(newest), tapped = hit.Collider->Owner();
    const bool isCovered = button && tapped.Name().starts_with(FriendHeads::Prefix) &&
                           engine::IsUnder(*camera, gesture.Position, *button.Get<engine::BoxCollider>());
    if (isCovered) return OnTapStage(newest);
    OnTapObject(tapped);
}

void MapController::OnTapObject(engine::Object tapped) {
    const std::string& name = tapped.Name();
    if (name == "StageRewardBoard") return OnClickReward(NumberAfter("Reward", tapped.Parent().Name()));
    if (const int button = NumberAfter("Stage", name))
        return OnTapStage(MapAreas::GetStageNumFromIndex(CurrentMapIndex(), button - 1));
    if (const int button = NumberAfter("Riddle", name)) return OnRiddleClicked(button);
    if (NumberAfter("Blocker", name) > 0) return OnBlockerClicked();
    if (name == "PortalToNextArea") return OnPortalToNextArea();
    if (name == "PortalToLastArea") return OnPortalToLastArea();
    if (name.starts_with(FriendHeads::Prefix)) m_friends.OnTap(tapped);
}

// What waits for the player comes first, then that stage.
void MapController::OnTapStage(int stageNum) {
    if (!MapUI::HasWaiting()) return OnStageClicked(stageNum);
    GameAudio::PlaySound("Button");
    m_wantedStage = stageNum;
}

void MapController::OnClickReward(int key) const {
    if (TimeStages::Current().IsTimeStage(key)) return TimeStages::Current().ShowInfo(key);
    const LevelRewards* row = m_rewards.Find(key);
    if (row == nullptr) return;
    GameAudio::PlaySound("Button");
    const std::string text = key > LevelRewardTable::GateKey
                                 ? BehindGate(key - LevelRewardTable::GateKey)
                                 : Get("RewardDescribeStage", {std::to_string(key)}) + " " + Get(row->describe);
    InGameNoticeManager::Current().AddNotice(text, NoticeTime);
}

std::string MapController::BehindGate(int stage) const {
    const LevelRewards* row = m_rewards.Find(stage + LevelRewardTable::GateKey);
    return row == nullptr ? std::string() : Get("RewardDescribeBlocker") + Get(row->describe);
}

void MapController::OnRiddleClicked(int button) const {
    const std::vector<int> levels = MapRiddles::Current().LevelsIn(CurrentMapIndex());
    if (button > static_cast<int>(levels.size())) return;
    GameAudio::PlaySound("Button");
    MapRiddles::Current().OnStageClicked(levels[button - 1]);
}

void MapController::OnStageClicked(int stageNum) {
    m_wantedStage.reset();
    GameAudio::PlaySound("Button");
    if (stageNum == 0) stageNum = LocalUser::Current.StageAvailableCount;
    LevelKind::Road().Choose(stageNum);
    if (!HeartManager::CanUseHeart()) return UINoMoreHearts::Open(stageNum);
    MoveToStage(stageNum);
    BaseApplication::BaseSingleton->mCurGameState->PopUpStageInfo();
}

void MapController::ClickStage(int stageNumber) {
    ChangeMapArea(MapAreas::GetMapAreaIndex(stageNumber));
    OnStageClicked(stageNumber);
}

void MapController::MoveToStage(int stageNum, engine::Call arrived) {
    constexpr float ViewOffset = 25;  // the stage stands a little below the middle
    m_camera.SetArrival(std::move(arrived));
    if (const engine::Object button = m_area->Button(stageNum))
        m_camera.MoveTo(button.LocalPosition().z + ViewOffset);
    else
        TravelTo(MapAreas::GetMapAreaIndex(stageNum), stageNum);
}

void MapController::TryMoveToArrivedStage() {
    const int newest = LocalUser::Current.StageAvailableCount;
    if (m_area->Holds(newest)) MoveToStage(newest);
}

void MapController::OnBlockerClicked() {
    const BlockerData* row = AreaGates::Waiting();
    const engine::Object gate = AreaGates::WaitingIn(*m_area);
    if (!gate) return TellOfGate();
    m_wantedStage.reset();
    MapVisit::NoteCome(AreaGates::Window());
    AreaGates::CurBlockerIndex = static_cast<int>(row - CapsConfig::Blockers.data());
    GlobalVars::CurStageNum = row->Stage;
    GameAudio::PlaySound("Button");
    m_camera.MoveTo(gate.LocalPosition().z);
    MapWindows::PopUp(AreaGates::Window());
}

// The one behind the newest stage, which isn't won yet, or the one at the end of the road.
void MapController::TellOfGate() const {
    const int newest = LocalUser::Current.StageAvailableCount;
    const auto row = std::ranges::find(CapsConfig::Blockers, newest, &BlockerData::Stage);
    std::string text = Get("MapEnd");
    if (newest != CapsConfig::TotalStageCount && row != CapsConfig::Blockers.end())
        text = AreaGates::StarsWon() < row->UnLockStar ? Get("UIUnlockCollectStars", {std::to_string(row->UnLockStar)})
                                                       : Get("MapGateAfterStage", {std::to_string(newest)});
    InGameNoticeManager::Current().AddNotice(text, NoticeTime);
}

void MapController::OnPortalToNextArea() {
    GameAudio::PlaySound("Button");
    const int next = CurrentMapIndex() + 1;
    TravelTo(next, MapAreas::GetStageNumFromIndex(next, 0), Tied([this] {
                 StartMapFtue();
                 ShowMapStory();
             }));
}

void MapController::OnPortalToLastArea() {
    GameAudio::PlaySound("Button");
    TravelTo(CurrentMapIndex() - 1);
}
