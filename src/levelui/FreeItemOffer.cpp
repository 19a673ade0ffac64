/*
 * Lets the player earn a free booster by watching a video, with a wait between two videos that
 * depends on the player's pay level. RefreshGiftAD decides what is seen: the button when a video
 * can be had now, otherwise the target board, perhaps with a countdown. Update runs the countdown
 * and calls it again at the end. The start of a video stores the time from which the wait counts,
 * and its reward draws the booster and leaves it in GlobalVars for the next level.
 */
#include "levelui/FreeItemOffer.h"

#include "core/GA.h"
#include "core/GameEnviroment.h"
#include "core/GlobalVars.h"
#include "core/StringHelper.h"
#include "economy/GameUserItemManager.h"
#include "economy/ItemTimeLimitManager.h"
#include "economy/SubscribeManager.h"
#include "engine/scene/Localization.h"
#include "leveldata/CapsConfig.h"
#include "profile/LocalUser.h"
#include "ui/UIMessageBox.h"

namespace {

constexpr PurchasedItem Items[] = {PurchasedItem::ItemPreGame_PlusStep, PurchasedItem::ItemPreGame_AddEatColor,
                                   PurchasedItem::ItemPreGame_AddBomb};

// A booster that the player doesn't have for free already, and that the stage allows.
PurchasedItem DrawItem() {
    constexpr PurchasedItem Colour = PurchasedItem::ItemPreGame_AddEatColor;
    const auto& random = GlobalVars::Seed;
    PurchasedItem item = Items[random.Next(0, 3)];
    const ItemTimeLimitManager* limits = ItemTimeLimitManager::Instance;
    const bool needsNoColour = SubscribeManager::Instance->IsRewardItem() ||
                               (limits != nullptr && limits->IsItemLimitActive(Colour)) ||
                               !CapsConfig::AllowsBooster(Colour, GlobalVars::CurStageNum);
    // The subscription check above is about its reward item, and it fits here as long as that is
    // the colour booster. Another reward item stops the build.
    static_assert(SubscribeManager::RewardStageItem == Colour);
    // Twice 0 or 1 gives index 0 or 2, which skips the colour booster in the middle of the list.
    // Reordering the list would break this.
    if (item == Colour && needsNoColour) item = Items[random.Next(0, 2) * 2];
    // The unlock stage itself still counts as locked: with 12 there, the booster can be won from
    // stage 13 on. A locked draw falls back to the first in the list, which isn't checked again.
    const bool isLocked = GlobalVars::CurStageNum <= CapsConfig::GameItems[static_cast<size_t>(item)].UnLockStage;
    return isLocked ? Items[0] : item;
}

}  // namespace

FreeItemOffer::FreeItemOffer(UIWindow& window, engine::Call whenWon)
    : m_adBtn(window.mUIObject.Find("AdBtn")),
      m_targetBoard(window.mUIObject.Find("TargetBoard")),
      m_giftTips(window.mUIObject.Find("GiftTips")),
      m_giftCountDown(window.GetChildComponent<engine::Label>("GiftCountDown")),
      m_whenWon(std::move(whenWon)),
      // The time counts from the start of the video, so that a broken one can't be had again at once.
      m_video({.Placement = PlacementID::freeItem,
               .Reward = [this] { GiveItem(); },
               .Question =
                   [] {
                       return VideoTip::Offer{engine::Localization::Get("TitleFreeItem"),
                                              engine::Localization::Get("WatchGetItem"), "BoxNoItem"};
                   },
               .Begins =
                   [this] {
                       // The time has to be stored before the refresh, which then finds the wait
                       // running and takes the button away.
                       LocalUser::Current.LastWatchGiftTick = GlobalVars::TimeNow().Ticks;
                       RefreshGiftAD();
                   }},
              &window) {
    window.AddButtonClick("AdBtn", [this] { m_video.Tap(); });
}

// On the road, the first stages do without.
bool FreeItemOffer::IsOffered() {
    constexpr int LastStageWithout = 40;
    const GameEnviroment& build = GameEnviroment::Instance();
    const TAppFlow flow = GlobalVars::CurAppFlow();
    const bool isOnRoad = flow == TAppFlow::Map || flow == TAppFlow::GameMode_Normal;
    const bool isOpen =
        GlobalVars::CurStageNum > LastStageWithout || build.TestAD || build.DisableRewardedVideoIntervalControll;
    // One free booster at a time: while one is waiting to be used, the map, the normal level and
    // the riddle screen offer no other.
    if ((isOnRoad || flow == TAppFlow::RiddleScreen) && GlobalVars::FreeStartStageItem != PurchasedItem::None)
        return false;
    // The stage limit counts on the road alone. Elsewhere it is enough that a video can play.
    return (isOpen || !isOnRoad) && m_video.CanPlay();
}

void FreeItemOffer::RefreshGiftAD() {
    constexpr int IntervalOf[] = {180, 0, 1800, 3600};  // by how likely the player is to pay
    const LocalUser& user = LocalUser::Current;
    // The pay level is used as an index, so it must stay within 0 to 3.
    m_adInterval = IntervalOf[user.GetPayLevel()];
    const bool isOffered = IsOffered();
    const bool isReady =
        isOffered && (GameEnviroment::Instance().DisableRewardedVideoIntervalControll || SecondsLeft() < 0);
    m_adBtn.SetActive(isReady);
    m_targetBoard.SetActive(!isReady);
    const float patient = static_cast<float>(CapsConfig::Instance->PayScoresMap.GetOr(PayScores::NormalScore).val);
    // The wait is shown to players whose pay score is at or below the limit. Others just see the
    // target board.
    m_giftTips.SetActive(isOffered && !isReady && user.PayScore <= patient);
}

int FreeItemOffer::SecondsLeft() const {
    const int64_t now = GlobalVars::TimeNow().Ticks;
    // A reference to the stored value, so that the correction below is kept. With a time in the
    // future the wait would be longer than the interval.
    Stored<int64_t>& last = LocalUser::Current.LastWatchGiftTick;
    // The clock was put back.
    if (last > now) last = now;
    const int64_t watched = (now - last) / engine::TimeSpan::PerSecond;  // a long time ago for whoever never did
    // Zero still means waiting. With an interval of 180, 180 seconds give 0 and 181 give -1, which
    // is ready. The floor of -1 is applied before the cast, so a very long time can't overflow the
    // int.
    return static_cast<int>(std::max<int64_t>(m_adInterval - watched, -1));
}

void FreeItemOffer::Update() {
    // The countdown is visible just while a video is offered but not ready, so it also tells
    // whether there is anything to do here.
    if (!m_giftTips.IsActive()) return;
    const int left = SecondsLeft();
    if (left < 0) return RefreshGiftAD();
    m_giftCountDown->SetText(StringHelper::GetTimeCountDownString(left, false));
}

// The booster is the player's at once, and stays so until a level begins.
void FreeItemOffer::GiveItem() {
    using engine::Localization::Get;
    const PurchasedItem item = DrawItem();
    GlobalVars::FreeStartStageItem = item;
    // If the player had chosen the same booster, that choice is dropped, so that it isn't taken
    // twice for one level.
    for (PurchasedItem& chosen : GlobalVars::StartStageItem)
        if (chosen == item) chosen = PurchasedItem::None;
    LocalUser::Current.ChangePayScore(PayScores::WatchGiftVideo);
    const bool isOnMap = GlobalVars::CurAppFlow() == TAppFlow::Map;
    GA::LogEvent(isOnMap ? "Ads:Watch GiftVideo" : "Ads:Watch GiftVideo Riddle");
    // Called after the booster is in GlobalVars and the double choice is gone, so the window can
    // redraw itself from them.
    m_whenWon();
    const std::string name = Get(GameUserItemManager::GetItemString(item));
    UIMessageBox::Show(Get("TxtGetFreeItemByAD", {name}), true);
    UIMessageBox::SetItemIcon(item);
}
