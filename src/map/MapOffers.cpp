#include "map/MapOffers.h"

#include "core/AnnouncedVersion.h"
#include "core/BackEnd.h"
#include "core/GA.h"
#include "core/GameEnviroment.h"
#include "core/GlobalVars.h"
#include "economy/GameUserItemManager.h"
#include "economy/HeartManager.h"
#include "economy/PaymentManager.h"
#include "engine/base/Time.h"
#include "leveldata/CapsConfig.h"
#include "leveldata/FestivalFacts.h"
#include "map/HeadWalk.h"
#include "map/MapRoles.h"
#include "map/MapWindows.h"
#include "profile/LocalUser.h"
#include "ui/MapVisit.h"
#include "ui/UIWindowManager.h"

namespace {

constexpr int VersionSlot = 0, PrivacySlot = 1, NoticeSlot = 2, DailySlot = 3;

bool IsChallengeReached() {
    return LocalUser::Current.StageAvailableCount >= GameEnviroment::Instance().OpenChallengeStageNum;
}

bool IsChallengeRewardDue() {
    const ChallengeOffer& challenge = ChallengeOffer::Current();
    return challenge.Exists() && IsChallengeReached() && challenge.HasChallengeBeforeNow() &&
           challenge.CanGetChallengeReward();
}

bool HasPaid() {
    return PaymentManager::PurchaseCount > 0;
}

// Developers don't wait.
double Space(double seconds) {
    return GameEnviroment::Instance().OpenDevModeOnMobile ? 1 : seconds;
}
bool IsTooSoon(double last, double space) {
    return last > 0 && engine::Time::SinceStart() - last < space;
}

}  // namespace

void MapOffers::PopNewVersion() {
    if (MapWindows::IsVisible("UIMessageBox")) return;
    if (!AnnouncedVersion::IsNewer()) return;
    HasNewVersion = true;
    const bool isShownToday = AnnouncedVersion::LastShownDay == GlobalVars::TimeNow().DayOfYear();
    if (AnnouncedVersion::IsForced() || (BackEnd::Current().IsReachable() && !isShownToday))
        MapWindows::Queue("UINewVersion", VersionSlot);
}

bool MapOffers::PopActivite() {
    constexpr double Interval = 720;
    if (HeadWalk::IsDue() || IsTooSoon(m_lastPopActivity, Space(Interval))) return false;
    ActivityPopped();
    return FestivalOffer::Current().LoginPush();
}

void MapOffers::ActivityPopped() {
    m_lastPopActivity = engine::Time::SinceStart();
}

void MapOffers::PopNewNotice() {
    if (NoticeOffer::Current().UnreadCount() > 0) MapWindows::Queue("UIServerNotice", NoticeSlot);
}

bool MapOffers::PopDailyReward() {
    const std::string window = "UIDailyRewards";
    const LocalUser& user = LocalUser::Current;
    int index = 0;
    if (HasPaid() || user.StageAvailableCount < GameEnviroment::Instance().OpenDailyRewardsStageNum ||
        !BackEnd::Current().IsRecordKnown() || MapVisit::HasComeToday(window) || !user.CanGetDailyReward(index))
        return false;
    if (MapWindows::Queue(window, DailySlot)) GA::LogEvent("DailyRewards:NormalPop");
    return true;
}

void MapOffers::PopDailyTasks(bool popOnce) {
    if (!popOnce)
        MapWindows::Queue("UIDailyTasks", MapWindows::OfferSlot);
    else if (!HasPaid() && DailyTasksOffer::Current().IsShowingDue())
        MapWindows::Invite("UIDailyTasks");
}

void MapOffers::PopNoticaions() {
    NoticeOffer::Current().PopNotification();
}

void MapOffers::PopGiftBag(bool withSpace) {
    constexpr double Interval = 300, IntervalOfPayers = 180;
    GiftOffers& gifts = GiftOffers::Current();
    const double space = LocalUser::IsHighRoiUser() ? IntervalOfPayers : Space(Interval);
    if (!gifts.Active() || gifts.IsPending() || (withSpace && IsTooSoon(m_lastPopGiftPackTime, space)) ||
        HeadWalk::IsDue() || MapTutorials::Current().HasFtue())
        return;
    m_lastPopGiftPackTime = engine::Time::SinceStart();
    gifts.PopGift(
        [] {
            GiftOffers::Current().SetPending(true);
            MapWindows::Queue("UIGift", MapWindows::OfferSlot);
        },
        false);
}

void MapOffers::PopChallengeReward() {
    const std::string window = "UIChallengeReward";
    if (!IsChallengeRewardDue() || !MapWindows::Remind(window, MapWindows::OfferSlot)) return;
    // Without a network nobody can claim it. Then it waits for the next visit.
    BackEnd::Current().FollowOtherDevices({}, engine::Free([window] { MapWindows::Withdraw(window); }));
}

void MapOffers::PopStartChallenge() {
    const ChallengeOffer& challenge = ChallengeOffer::Current();
    if (!challenge.Exists() || !IsChallengeReached()) return;
    if (IsChallengeRewardDue())
        PopChallengeReward();
    else if (!challenge.HasChallengeToday())
        InviteToChallenge();
}

bool MapOffers::InviteToChallenge() {
    constexpr double Interval = 480;
    if (!ChallengeOffer::Current().Invite()) return false;
    m_challengePopSpace = engine::Time::SinceStart() + Space(Interval);
    return true;
}

bool MapOffers::PopStartChallengeFromNormalGame() {
    const int newest = LocalUser::Current.StageAvailableCount;
    const ChallengeOffer& challenge = ChallengeOffer::Current();
    return challenge.Exists() && !HeadWalk::IsDue() && IsChallengeReached() && newest <= CapsConfig::TotalStageCount &&
           !challenge.HasChallengeToday() && engine::Time::SinceStart() > m_challengePopSpace && InviteToChallenge();
}

void MapOffers::PopLuckyDraw() {
    if (HasPaid() || !LuckyDrawOffer::Current().IsOpen() || HeadWalk::IsDue()) return;
    if (!LuckyDrawOffer::Current().CanWatchVideo() &&
        GameUserItemManager::Instance->GetItemCount(PurchasedItem::ItemDrawChance) < 1)
        return;
    if (MapWindows::Queue("UIActivityDraw", DailySlot)) GA::LogEvent("Gamb:Pop");
}

void MapOffers::PopGdprWindow() {
    MapWindows::Queue("UIPrivacyPolicy", PrivacySlot);
}

void MapOffers::AfterLogin() {
    PopNoticaions();
    if (HasPaid()) {
        PopGiftBag(true);
    } else if (!PopDailyReward()) {
        PopLuckyDraw();
    }
    PopNewNotice();
}

void MapOffers::AfterLevel(bool wasNormalLevel) {
    const auto toss = [] { return GlobalVars::Seed.Next(0, 2) == 1; };
    if (FestivalFacts::Current().IsFestivalMode()) return;
    // What is due already comes before what is new. For what the new stage brings, the map asks after the head's walk.
    MapVisit::Ask();
    if (wasNormalLevel) {
        PopGiftBag(true);
        // A gift that is due comes in any case, and then nothing beside it.
        const bool isDraw = !toss();
        if (!PopDailyReward() && isDraw) PopLuckyDraw();
    }
    if (ChallengeOffer::Current().HasChallengeToday() || !toss()) {
        if (!PopActivite()) PopStartChallengeFromNormalGame();
    } else if (!PopStartChallengeFromNormalGame()) {
        PopActivite();
    }
}

void MapOffers::AfterHearts() {
    if (HeartManager::HeartCount < 1) {
        PopGiftBag(true);
        if (PopStartChallengeFromNormalGame()) return;
    }
    PopActivite();
}
