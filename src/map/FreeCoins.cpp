#include "map/FreeCoins.h"

#include <charconv>

#include "core/Attribution.h"
#include "core/CountDownManager.h"
#include "core/GA.h"
#include "core/GameEnviroment.h"
#include "core/GlobalVars.h"
#include "core/VideoTip.h"
#include "economy/PaymentManager.h"
#include "economy/UINewItem.h"
#include "engine/scene/Localization.h"
#include "profile/LocalUser.h"
#include "ui/SideBoard.h"

FreeCoins::FreeCoins() : goldVideoId(GameEnviroment::Instance().GetAdsId(PlacementID::freeCoins)) {
    SideBoard::Of("VideoADBoard") = {
        .IsShown = Tied([this] { return IsReady(); }),
        .IsCollectable = engine::Free([] { return true; }),
        .Text = Tied([this] {
            return engine::Localization::Format(engine::Localization::Get("TextFreeCoins"), {std::to_string(Amount())});
        }),
        .OnTap = Tied([this] {
            VideoTip::Current().ShowADTip({.IsSubWindow = false}, Tied([this] {
                                              GlobalVars::Ads().ShowVideo(Tied([this] { OnWatched(); }), goldVideoId);
                                          }));
        }),
    };
}

bool FreeCoins::IsReady() const {
    const GameEnviroment& build = GameEnviroment::Instance();
    if (!GlobalVars::Ads().IsGiftAdAvailable(goldVideoId)) return false;
    return build.DisableRewardedVideoIntervalControll || build.TestAD ||
           !CountDownManager::Instance->CountDown(m_countDown, CountDownManager::CountDownType::Local);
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
    GA::LogBoth("Ads:GetCoinsFromHudVideo");
    const int coins = Amount();
    PaymentManager::GetInstance().AddCoins(coins, "WatchVideo", true);
    UINewItem::AppendGold(coins);
    UINewItem::ShowItems();
    LocalUser::Current.ChangePayScore(PayScores::WatchRewardedVideo);
    LocalUser::Current.LastWatchFreeCoinsVideoTick = GlobalVars::TimeNow().Ticks;
    CountDownManager::Instance->StartCountDown(m_countDown, Pause, CountDownManager::CountDownType::Local);
}
