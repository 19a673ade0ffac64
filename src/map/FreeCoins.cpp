#include "map/FreeCoins.h"

#include <charconv>

#include "core/Attribution.h"
#include "core/CountDownManager.h"
#include "core/GA.h"
#include "core/GameEnviroment.h"
#include "core/GlobalVars.h"
#include "economy/PaymentManager.h"
#include "economy/UINewItem.h"
#include "engine/scene/Localization.h"
#include "profile/LocalUser.h"
#include "ui/SideBoard.h"

FreeCoins::FreeCoins()
    : goldVideoId(GameEnviroment::Instance().GetAdsId(PlacementID::freeCoins)),
      m_video({.Placement = PlacementID::freeCoins,
               .Reward = [this] { OnWatched(); },
               .IsOffered = [this] { return !IsPaused(); },
               .Question = [] { return VideoTip::Offer{.IsSubWindow = false}; }}) {
    SideBoard::Of("VideoADBoard") = {
        .IsShown = Tied([this] { return m_video.CanPlay(); }),
        .IsCollectable = engine::Free([] { return true; }),
        .Text = Tied([this] { return engine::Localization::Get("TextFreeCoins", {std::to_string(Amount())}); }),
        .OnTap = Tied([this] { m_video.Tap(); }),
    };
}

bool FreeCoins::IsPaused() const {
    const GameEnviroment& build = GameEnviroment::Instance();
    return !build.DisableRewardedVideoIntervalControll && !build.TestAD &&
           CountDownManager::Instance->CountDown(m_countDown, CountDownManager::CountDownType::Local);
}

// The mediation service may name another amount.
int FreeCoins::Amount() const {
    int amount = GameEnviroment::Instance().AdsCoins;
    const std::string text = GlobalVars::Ads().GetAdData(goldVideoId, std::to_string(amount), "number");
    std::from_chars(text.data(), text.data() + text.size(), amount);
    return amount;
}

void FreeCoins::OnWatched() const {
    constexpr int Pause = 600;
    Attribution::Track("HudVideo");
    GA::LogEvent("Ads:GetCoinsFromHudVideo");
    const int coins = Amount();
    PaymentManager::GetInstance().AddCoins(coins, "WatchVideo", true);
    LocalUser::Current.ChangePayScore(PayScores::WatchRewardedVideo);
    LocalUser::Current.LastWatchFreeCoinsVideoTick = GlobalVars::TimeNow().Ticks;
    CountDownManager::Instance->StartCountDown(m_countDown, Pause, CountDownManager::CountDownType::Local);
    UINewItem::AppendGold(coins);
    UINewItem::ShowItems();
}
