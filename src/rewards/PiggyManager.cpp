#include "rewards/PiggyManager.h"

#include <algorithm>

#include "core/Attribution.h"
#include "core/DB.h"
#include "core/GA.h"
#include "core/GameEnviroment.h"
#include "core/GlobalVars.h"
#include "core/PastMoment.h"
#include "core/ServerFlag.h"
#include "core/TitleTraits.h"
#include "economy/PaymentManager.h"
#include "engine/scene/Localization.h"
#include "leveldata/CapsConfig.h"
#include "map/MapWindows.h"
#include "profile/LocalUser.h"
#include "ui/MapVisit.h"

namespace {

constexpr PiggyType Banks[] = {PiggyType::Free, PiggyType::Level1, PiggyType::Level2, PiggyType::Level3};

// The banks that cost money: their bags in the store, and the prices that reports name.
struct PaidBank {
    PiggyType type;
    int giftBag;
    const char* price;
};
constexpr PaidBank PaidBanks[] = {
    {PiggyType::Level1, 16, "5.99"}, {PiggyType::Level2, 17, "14.99"}, {PiggyType::Level3, 18, "49.99"}};

const PaidBank* FindPaid(PiggyType type) {
    const PaidBank* found = std::ranges::find(PaidBanks, type, &PaidBank::type);
    return found == std::end(PaidBanks) ? nullptr : found;
}

PiggyType TypeOf(int giftBag) {
    const PaidBank* found = std::ranges::find(PaidBanks, giftBag, &PaidBank::giftBag);
    if (found == std::end(PaidBanks)) throw engine::Error("no piggy bank is sold as " + std::to_string(giftBag));
    return found->type;
}

std::string NumberOf(PiggyType type) {
    return std::to_string(static_cast<int>(type) - static_cast<int>(PiggyType::Free));
}

}  // namespace

PiggyManager::PiggyManager() {
    if (GameEnviroment::Instance().OpenPiggy) CapsConfig::Instance->LoadPiggyConfig();
    MapVisit::Asks.Add(Tied([this] {
        if (m_isLossNew) MapWindows::Remind("UIPiggyClear", MapWindows::OfferSlot);
    }));
}

bool PiggyManager::HasTable() {
    return std::ranges::all_of(Banks,
                               [](PiggyType type) { return CapsConfig::Instance->PiggyConfigMap.Contains(type); });
}
// Where there is no bank, the first one answers.
const PiggyData& PiggyManager::Row() const {
    const auto& banks = CapsConfig::Instance->PiggyConfigMap;
    const PiggyData* row = banks.TryGet(CurrType);
    return row == nullptr ? banks.At(PiggyType::Free) : *row;
}
int PiggyManager::GateOf(PiggyType type) {
    return CapsConfig::Instance->PiggyConfigMap.At(type).openLevel - 1;
}

void PiggyManager::IsCanOpenPiggy() {
    isPiggyOpen = false;
    if (!GameEnviroment::Instance().OpenPiggy || !HasTable()) return;
    if (CurrType < PiggyType::Null || CurrType > PiggyType::Finish) CurrType = PiggyType::Finish;
    const int finished = LocalUser::Current.FinishedStageCount;
    if (CurrType == PiggyType::Null && finished >= GateOf(PiggyType::Free)) {
        CurrType = PiggyType::Free;
        Empty();
    }
    if (CurrType == PiggyType::Null || CurrType == PiggyType::Finish) return Empty();
    // After a log-in the stages may come later than the bank, which keeps what is in it.
    if (finished < GateOf(CurrType)) return;
    isPiggyOpen = true;
    CheckCountDown();
}

void PiggyManager::CheckCountDown() {
    if (!IsPiggyFull()) return ForgetOpenTime();
    const engine::DateTime now = GlobalVars::TimeUtcNow();
    if (OpenTime == engine::DateTime{}) OpenTime = now;
    KeepInPast(OpenTime, now);
    if (GetCountDown() > engine::TimeSpan{}) return;
    Empty();
    m_isLossNew = true;
    MapVisit::AskAgain();
}

void PiggyManager::Empty() {
    if (CurrCoin != 0) CurrCoin = 0;
    ForgetOpenTime();
}

void PiggyManager::ForgetOpenTime() {
    if (OpenTime == engine::DateTime{}) return;
    OpenTime.Assume({});
    DB::DeleteKey(OpenTime.Key());
}

bool PiggyManager::IsPiggyOpen() const {
    return isPiggyOpen && ServerFlag::Instance().GetIntFlag("OpenPiggy", 1) == 1 &&
           (IsFree() || PaymentManager::GetInstance().CanPay());
}

bool PiggyManager::GetOpenState(int stage) const {
    return GameEnviroment::Instance().OpenPiggy && HasPaidType() && HasTable() && Row().openLevel == stage + 1 &&
           OpenTime == engine::DateTime{} && PaymentManager::GetInstance().CanPay();
}

void PiggyManager::AddCoinToPiggy(int stars) {
    const int before = CurrCoin;
    CurrCoin = std::min(before + GetStarsToCoin(stars), GetMaxCoin());
    const auto type = static_cast<size_t>(CurrType.Get());
    if (m_sold[type] > 0) m_sold.Set(type, m_sold[type] + CurrCoin - before);
    IsCoinAdd = true;
    if (!IsPiggyFull()) return;
    GA::LogEvent("Piggy:Full_stock");
    GA::LogEvent({"Piggy:full_level", NumberOf(CurrType)});
}

PiggyManager::Win PiggyManager::AddStars(int stars) {
    Win win{.coinsBefore = CurrCoin, .coins = CurrCoin, .stars = stars, .wasFull = IsPiggyFull()};
    if (win.wasFull) return win;
    for (; win.starsTaken < stars && !IsPiggyFull(); ++win.starsTaken) AddCoinToPiggy(1);
    win.coins = CurrCoin;
    if (IsCanOpen() && !AlreadyMinCoin) {
        AlreadyMinCoin = true;
        win.items = GetRewardItem();
    } else if (IsPiggyFull()) {
        for (const auto& [item, count] : GetRewardItem()) win.items[item] = count - GetCanOpenRewardItem().GetOr(item);
        if (!IsFree()) {
            PushOnFull = true;
            QueuePush();
        }
    }
    return win;
}

bool PiggyManager::IsWinShown() {
    constexpr int Interval = 5;
    if (!IsPiggyFull()) return true;
    FinishLevelTimes = (FinishLevelTimes + 1) % Interval;
    return FinishLevelTimes == 0;
}

float PiggyManager::GetCanOpenSlider() const {
    return static_cast<float>(GetMinOpenCoin()) / static_cast<float>(GetMaxCoin());
}

std::string PiggyManager::GetCoinText() const {
    return IsPiggyFull() ? engine::Localization::Get("Piggy_CoinFull") : std::to_string(CurrCoin);
}

engine::TimeSpan PiggyManager::GetCountDown() const {
    if (!IsPiggyFull()) return {};
    const engine::TimeSpan left =
        engine::TimeSpan::FromDays(Row().timeLimit) - (GlobalVars::TimeUtcNow() - OpenTime.Get());
    return std::max(left, engine::TimeSpan{});
}

GameRewards PiggyManager::RewardsOf(const PiggyData& bank, int coins) {
    GameRewards rewards{{{.Type = GameRewardType::Gold, .Value = coins}}};
    for (const auto& [item, count] : coins >= bank.maxCoin ? bank.fullReward : bank.unFullReward)
        rewards.Items.push_back({.Type = GameRewardType::Item, .Value = count, .ItemId = item});
    return rewards;
}

GameRewards PiggyManager::GetPiggyRewards() const {
    return RewardsOf(Row(), CurrCoin);
}

void PiggyManager::Sell(int bag) {
    if (const PiggyType type = TypeOf(bag); type == CurrType) m_sold.Set(static_cast<size_t>(type), CurrCoin);
}

GameRewards PiggyManager::GetPaidRewards(int bag) const {
    const PiggyType type = TypeOf(bag);
    const int inside = type == CurrType ? CurrCoin : 0;
    return RewardsOf(CapsConfig::Instance->PiggyConfigMap.At(type),
                     std::max(m_sold[static_cast<size_t>(type)], inside));
}

void PiggyManager::OpenPaid(int bag) {
    if (TypeOf(bag) == CurrType) OpenPiggy();
}

int PiggyManager::GiftBagId() const {
    const PaidBank* paid = FindPaid(CurrType);
    return paid == nullptr ? 0 : paid->giftBag;
}

void PiggyManager::OpenPiggy() {
    LogOpening();
    TrackFirstOpening();
    Empty();
    CurrType = static_cast<PiggyType>(static_cast<int>(CurrType.Get()) + 1);
    AlreadyMinCoin = false;
    PiggyResetTimes = 0;
    PushOnLogin = PushOnFull = false;
    IsCanOpenPiggy();
}

void PiggyManager::LogOpening() const {
    const PaidBank* paid = FindPaid(CurrType);
    const char* const opened = IsPiggyFull() ? "Piggy:Full_open" : "Piggy:Not_full_open";
    GA::LogEvent("Piggy:Open_piggy");
    if (paid != nullptr) {
        if (!PushOnLogin && !PushOnFull) GA::LogEvent("Piggy:window_purchase");
        if (PushOnLogin) GA::LogEvent("Piggy:Login_purchase");
        if (PushOnFull) GA::LogEvent("Piggy:mainscreen_purchase");
    }
    GA::LogEvent(opened);
    GA::LogEvent({"Piggy:Open_piggy_level", NumberOf(CurrType)});
    if (paid == nullptr) return GA::LogEvent({opened, "_level0"});
    GA::LogEvent({"Piggy:purchase:", paid->price});
    GA::LogEvent({"Piggy:purchase_level", NumberOf(CurrType), ":", paid->price});
}

// Once a player. The key is the event's token.
void PiggyManager::TrackFirstOpening() const {
    const GameEnviroment& build = GameEnviroment::Instance();
    const std::string event = "OpenPiggy";
    const std::string* token = build.AttributionTokens.TryGet(event);
    if (!TitleTraits::Current().TracksSpending || token == nullptr || DB::GetInt(*token) != 0) return;
    Attribution::Track(event);
    DB::SetInt(*token, 1);
}

void PiggyManager::ClearPiggy() {
    m_isLossNew = false;
    PiggyResetTimes += 1;
    FinishLevelTimes = 0;
    AlreadyMinCoin = false;
}

void PiggyManager::QueuePush() {
    MapWindows::Queue("UIPiggyPush", MapWindows::OfferSlot);
}
void PiggyManager::PushPiggyMessage() {
    PushOnLogin = true;
    QueuePush();
}
