/*
 * Runs a festival's full-screen map: the time left, the energy, the board that sells more of it
 * and the way into a level or back to the road. OnShow takes over the screen, then Continue draws
 * the state and, once the loading cover is gone, calls PlayNews of the subclass. Two members hold
 * this together: m_openBoard names the one open board, and m_visit dates delayed actions, so that
 * those wrapped in WhileShown lapse when it changes. Bought or watched energy passes through
 * OnEnergyCame, which redraws and then offers the level.
 */
#include "events/UIFestivalMap.h"

#include <algorithm>

#include "core/GA.h"
#include "core/GameAudio.h"
#include "core/GameEnviroment.h"
#include "core/GlobalVars.h"
#include "core/LoginState.h"
#include "core/StoreFront.h"
#include "core/StringHelper.h"
#include "core/Timer.h"
#include "economy/PaymentManager.h"
#include "engine/base/Time.h"
#include "engine/scene/Localization.h"
#include "engine/scene/Tween.h"
#include "events/FestivalManager.h"
#include "map/MapController.h"
#include "map/MapWindows.h"
#include "profile/PlayerRecord.h"
#include "ui/HudManager.h"
#include "ui/UIWindowManager.h"

namespace {

constexpr const char* BuyPanel = "BuyEnergyPanel";

// Behind this map, whose place it takes.
bool IsRoadThere() {
    const MapController* road = MapController::Instance;
    return road == nullptr || road->ShowWithPictures();
}

}  // namespace

void UIFestivalMap::OnCreate() {
    UIWindow::OnCreate();
    for (int i = 0; i < LevelCount; ++i) {
        const std::string name = "Level" + std::to_string(i + 1);
        m_levels[i] = {AddButtonClick(name, [this, i] { OnClickLevel(i); }),
                       mUIObject.Find(name).Get<engine::Label>("Label")};
        m_levels[i].label->SetText(i + 1);
    }
    AddButtonClick("ButtonClose", [this] { Leave(); });
    AddButtonClick("ButtonAddEnergy", [this] { OnClickAddEnergy(); });
    AddButtonClick("ButtonCanelBuy", [this] { CloseBoard(BuyPanel); });
    AddButtonClick("ButtonBuyEnergy", [this] { OnClickBuyEnergy(); });
    m_videoButton.emplace(
        *this, "ButtonWatchVideo",
        VideoButton::Offer{.Placement = m_video,
                           .Reward = [this] { OnWatched(); },
                           .IsOffered = [this] { return IsBoardOpen(BuyPanel) && VideoPause() <= engine::TimeSpan{}; },
                           .WithoutVideo = VideoButton::Look::Grey,
                           .Begins = [this] { GA::LogEvent(m_videoEvent); }});
    PlaceButtons();
    GetChildComponent<engine::Label>("LabelEnergyPrice")->SetText(Activity().energy.energyPrice);
}

void UIFestivalMap::OnShow() {
    UIWindow::OnShow();
    ++m_visit;
    FestivalManager::Instance->isFestivalMode = true;
    GameAudio::AutoPlayMusic();
    Activity().energy.RefreshEnergy();
    if (MapController::Instance != nullptr) MapController::Instance->Hide();
    HudManager::Current().HideAllItem(true);
    // Switched off at once, without CloseBoard's shrinking: the map appears with no board open.
    if (!m_openBoard.empty())
        for (const engine::Object object : {mUIObject.Find(m_openBoard), MaskOf(m_openBoard)}) object.SetActive(false);
    m_openBoard = {};
    Continue();
}

void UIFestivalMap::Continue() {
    // Makes the next OnUpdate write the times, even if the second hasn't changed.
    m_shownSeconds = -1;
    // Undoes LockForReward's hold on the way out. RefreshView may free levels as well, so the lock
    // below has to come after both.
    GetChildComponent<engine::Button>("ButtonClose")->SetTakesTaps(true);
    RefreshView();
    // The present that a level has won could be lost with the next one.
    if (Activity().IsSendRewards()) LockForReward();
    Timer::AddDelayFunc(engine::Free([] { return !UIWindowManager::Singleton->IsVisible("UILoading"); }),
                        WhileShown([this] {
                            if (Activity().HasEnded())
                                Leave();
                            else
                                PlayNews();
                        }));
}

// Into a level the map goes without giving the road back.
void UIFestivalMap::OnHide() {
    UIWindow::OnHide();
    ++m_visit;
    if (FestivalManager::Instance->isFestivalMode) return;
    if (MapController::Instance != nullptr) MapController::Instance->Show();
    HudManager::Current().ShowMapItems();
}

void UIFestivalMap::OnUpdate() {
    UIWindow::OnUpdate();
    MakeRoomForCounters();
    const engine::TimeSpan left = Activity().GetActivityCountDown();
    const bool isIdle = !MapWindows::IsPopUpOpen() && !MapWindows::IsVisible("UILoading");
    // A window on top or the loading cover only delays the leaving; the next update tries again.
    if (left <= engine::TimeSpan() && isIdle && Activity().HasEnded()) return Leave();
    const auto seconds = static_cast<int64_t>(left.TotalSeconds());
    // Cut to whole seconds: 59.9 and 59.4 both give 59, and the later one changes nothing. The
    // labels are thus written about once a second.
    if (seconds == m_shownSeconds) return;
    m_shownSeconds = seconds;
    GetChildComponent<engine::Label>("LabelTime")->SetText(StringHelper::GetTimeLeftString(left));
    ShowEnergyTime();
    if (IsBoardOpen(BuyPanel)) RefreshVideo();
}

// Fades Head and Foot out while the coins board is active, and back in afterwards. Alpha changes
// by 7 a second, so a full fade takes about 0.14 seconds. The clamp keeps the last step from
// passing the goal: from 0.05 down to 0 with a step of 0.11, only 0.05 is taken off.
void UIFestivalMap::MakeRoomForCounters() {
    constexpr float Speed = 7;
    const engine::Object coins = HudManager::Current().GetHudTransform("CoinsBoard");
    const float goal = coins && coins.IsActiveInHierarchy() ? 0 : 1;
    const float step = Speed * static_cast<float>(engine::Time::FrameTime());
    for (const char* name : {"Head", "Foot"}) {
        const auto part = GetChildComponent<engine::Widget>(name);
        if (part->Alpha() != goal) part->SetAlpha(part->Alpha() + std::clamp(goal - part->Alpha(), -step, step));
    }
}

bool UIFestivalMap::OnBackKey() {
    if (!m_openBoard.empty())
        CloseBoard(m_openBoard);
    else if (GetChildComponent<engine::Button>("ButtonClose")->TakesTaps())
        Leave();
    return true;
}

void UIFestivalMap::Leave() {
    ++m_visit;  // what was to come on it, such as a level, stays away
    if (!IsRoadThere()) {
        EnableColliders(false);
        // Leave starts over once the road is there. Since m_visit was raised above, a second call
        // during the wait outdates the first one's retry, and just one gets through.
        return Timer::AddDelayFunc(engine::Free(IsRoadThere), WhileShown([this] { Leave(); }));
    }
    // Cleared before HideWindow, because OnHide takes a set flag for a step into a level and
    // leaves the road hidden.
    FestivalManager::Instance->isFestivalMode = false;
    GlobalVars::SetCurAppFlow(TAppFlow::Map);
    GameAudio::AutoPlayMusic();
    HideWindow(true);
}

void UIFestivalMap::LockForReward() {
    if (!m_openBoard.empty()) CloseBoard(m_openBoard);
    GetChildComponent<engine::Button>("ButtonClose")->SetTakesTaps(false);
    for (const Level& level : m_levels) level.button->SetTakesTaps(false);
}

void UIFestivalMap::OnClickLevel(int index) {
    if (UIWindowManager::Singleton->IsVisible("UIStageInfo")) return;
    if (PlayerRecord::WaitsForMap()) return Leave();
    // Stages count from 1, so index 0 is stage 1. Set before the branch, so that it also stands
    // while energy is being bought.
    Activity().currentStageId = index + 1;
    if (Activity().GetActivityEnergy() < 1)
        ShowBuyEnergy();
    else
        OfferLevel();
}

void UIFestivalMap::OfferLevel() const {
    if (!m_openBoard.empty()) return;
    Activity().levels.Choose(Activity().currentStageId);
    LoginState::Instance->PopUpStageInfo();
}

void UIFestivalMap::OpenBoard(const char* name) {
    if (!m_openBoard.empty()) return;
    m_openBoard = name;
    const engine::Object board = mUIObject.Find(name), mask = MaskOf(name);
    for (const engine::Object object : {board, mask}) object.SetActive(true);
    mask.Get<engine::TweenAlpha>()->Restart();
    const auto tween = board.Get<engine::TweenScale>();
    // CloseBoard leaves a callback on this tween that hides the board. Kept, it would hide the
    // board again as soon as it has grown.
    tween->ClearFinished();
    tween->Restart();
}

engine::Object UIFestivalMap::MaskOf(const std::string& board) const {
    return mUIObject.Find(board + "Mask");
}

// Taken by value, because callers pass m_openBoard itself: it is emptied below while name is still
// needed to find the board and its mask. A name that isn't open does nothing, so callers needn't
// ask first.
void UIFestivalMap::CloseBoard(std::string name) {
    if (!IsBoardOpen(name)) return;
    // Has to come before m_openBoard is emptied, since IsBoardOpen reads it.
    if (IsBoardOpen(BuyPanel)) HudManager::Current().HideAllItem(false);
    m_openBoard = {};
    const engine::Object board = mUIObject.Find(name), mask = MaskOf(name);
    const auto tween = board.Get<engine::TweenScale>();
    // The objects stay until the shrinking has ended, though by m_openBoard the board already
    // counts as closed.
    tween->SetFinished([board, mask] {
        board.SetActive(false);
        mask.SetActive(false);
    });
    tween->PlayReverse();
    mask.Get<engine::TweenAlpha>()->PlayReverse();
}

void UIFestivalMap::OnClickAddEnergy() {
    if (Activity().energy.IsFull())
        mUIObject.Get<engine::TweenScale>("LabelEnergyTime")->Restart();
    else
        ShowBuyEnergy();
}

void UIFestivalMap::ShowBuyEnergy() {
    RefreshVideo();
    OpenBoard(BuyPanel);
    // OpenBoard does nothing while another board is open; the coins aren't shown then either.
    if (IsBoardOpen(BuyPanel)) HudManager::Current().SetShowItem({.bShowCoins = true});
}

// Side by side, where a build has videos.
void UIFestivalMap::PlaceButtons() const {
    constexpr float Aside = -118;
    const bool hasAds = !GameEnviroment::Instance().AdsPlatform.empty();
    // Moved 118 aside where there are ads; alone, it stands at 0.
    mUIObject.Find("ButtonBuyEnergy").SetLocalX(hasAds ? Aside : 0);
    mUIObject.Find("WatchVideoCountDown").SetActive(hasAds);
}

void UIFestivalMap::RefreshVideo() {
    const engine::TimeSpan pause = VideoPause();
    GetChildComponent<engine::Label>("WatchVideoCountDown")
        ->SetText(pause > engine::TimeSpan{}
                      ? engine::Localization::Get("FestivalVideoPause", {StringHelper::GetTimeCountDownString(pause)})
                      : "");
}

void UIFestivalMap::OnClickBuyEnergy() {
    if (!IsBoardOpen(BuyPanel)) return;
    // Closed first: OfferLevel, which OnEnergyCame calls, returns at once while a board is open.
    // If the coins don't suffice, the store comes up instead and no energy is added.
    CloseBoard(BuyPanel);
    const std::string& source = Activity().tables.festivalName;
    if (!PaymentManager::GetInstance().ConsumeCoins(Activity().energy.energyPrice, source))
        return StoreFront::Current().PopUp(StoreTab::COIN, true, source);
    Activity().energy.AddEnergy(1);
    OnEnergyCame();
}

void UIFestivalMap::OnWatched() {
    Activity().energy.AddFreeEnergy();
    OnVideoWatched();
    // As with buying, the panel has to be closed before OnEnergyCame, or no level would be
    // offered.
    CloseBoard(BuyPanel);
    OnEnergyCame();
}

void UIFestivalMap::OnEnergyReturned() {
    CloseBoard(BuyPanel);
    // A present that is being opened isn't put back on the map.
    if (!Activity().IsSendRewards()) RefreshView();
}

void UIFestivalMap::OnEnergyCame() {
    RefreshView();
    OfferLevel();
}
