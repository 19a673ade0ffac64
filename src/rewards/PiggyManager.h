// The piggy bank. Each star of a won level drops coins into it; with enough of them it can be opened, and gives them
// back with boosters on top. The first bank opens for free, three more for money, and then there is none any more. A
// full one waits some days to be opened; then it is lost.
#pragma once

#include "core/BaseManager.h"
#include "core/LogOut.h"
#include "core/Stored.h"
#include "economy/RewardFeatures.h"
#include "leveldata/TableRecords.h"

class PiggyManager : public Manager<PiggyManager> {
public:
    using Items = engine::OrderedMap<PurchasedItem, int>;

    PiggyManager();

    Stored<PiggyType> CurrType{LogOut::KeepsForPlayer("KEY_PIGGY_TYPE")};
    Stored<int> CurrCoin{LogOut::GoesWithPlayer("KEY_PIGGY_COIN")};
    // The player has seen that the bank can be opened.
    Stored<bool> AlreadyMinCoin{LogOut::GoesWithPlayer("KEY_ALREADY_MIN_COIN")};
    // Full banks lost since the last one that was opened.
    Stored<int> PiggyResetTimes{LogOut::KeepsForPlayer("KEY_PIGGY_RESET_TIMES")};

    bool IsCoinAdd = false;  // its button on the map has yet to bounce
    // What has led the player to the bank.
    bool PushOnLogin = false, PushOnFull = false;

    // Brings type, coins and count-down up to date with the finished stages and the clock.
    void IsCanOpenPiggy();
    // There is a bank to be seen.
    bool IsPiggyOpen() const;
    bool IsPiggyFull() const { return CurrCoin >= GetMaxCoin(); }
    bool IsCanOpen() const { return CurrCoin >= GetMinOpenCoin(); }
    bool IsFree() const { return CurrType == PiggyType::Free; }
    // A win of this stage, which is the newest one, brings the next bank.
    bool GetOpenState(int stage) const;

    // What the stars of a won level have done to the bank, for the window that shows it.
    struct Win {
        int coinsBefore = 0, coins = 0;
        int stars = 0;
        int starsTaken = 0;  // the others bounce off a full bank
        bool wasFull = false;
        Items items = {};  // they fly in, since the bank can be opened now, or is full
    };
    Win AddStars(int stars);
    void AddCoinToPiggy(int stars);
    // While the bank is full, only each fifth win shows it.
    bool IsWinShown();

    // Of the present bank.
    int GetStarsToCoin(int stars) const { return stars * Row().stars; }
    int GetMaxCoin() const { return Row().maxCoin; }
    int GetMinOpenCoin() const { return Row().minOpenCoin; }
    float GetPiggyPrice() const { return Row().price; }
    float GetCoinSlider() const { return static_cast<float>(CurrCoin) / static_cast<float>(GetMaxCoin()); }
    float GetCanOpenSlider() const;
    std::string GetCoinText() const;
    // Until a full bank is lost; zero while it isn't full. The last days are shown as hours.
    engine::TimeSpan GetCountDown() const;
    static constexpr int DaysAsHours = 2;
    const Items& GetRewardItem() const { return IsPiggyFull() ? Row().fullReward : Row().unFullReward; }
    const Items& GetCanOpenRewardItem() const { return Row().unFullReward; }
    int GetRewardsCount() const { return Row().fullReward.Count(); }
    // What opening pays now: the coins first.
    GameRewards GetPiggyRewards() const;
    // The bag that stands for the bank in the store; 0 for one that costs nothing.
    int GiftBagId() const;

    // The bank was opened and has paid: the next one takes its place.
    void OpenPiggy();
    // The same for the bank that is sold as that bag. Its payment may come when the bank was lost or opened long ago:
    // it gives what was in it at the sale, and what has come since.
    void Sell(int bag);
    GameRewards GetPaidRewards(int bag) const;
    void OpenPaid(int bag);
    // A full bank was lost, by now, and the player has yet to be told.
    bool IsLossNew() {
        IsCanOpenPiggy();
        return m_isLossNew;
    }
    // He knows.
    void ClearPiggy();
    // Lets the reminder wait for the map.
    void PushPiggyMessage();

private:
    static bool HasTable();
    static GameRewards RewardsOf(const PiggyData& bank, int coins);
    const PiggyData& Row() const;
    // The finished stages that a bank needs.
    static int GateOf(PiggyType type);
    bool HasPaidType() const { return CurrType >= PiggyType::Level1 && CurrType <= PiggyType::Level3; }
    void Empty();
    void ForgetOpenTime();
    void CheckCountDown();
    void QueuePush();
    void LogOpening() const;
    void TrackFirstOpening() const;

    StoredList m_sold{LogOut::Keeps("KEY_PIGGY_SOLD"), static_cast<int>(PiggyType::Finish)};  // coins, by type
    // Since then the bank is full; UTC.
    Stored<engine::DateTime> OpenTime{LogOut::GoesWithPlayer("KEY_PIGGY_OPEN_TIME_LONG")};
    Stored<bool> m_isLossNew{LogOut::GoesWithPlayer("KEY_PIGGY_LOST")};  // the player has yet to be told
    bool isPiggyOpen = false;
    int FinishLevelTimes = 0;  // wins that didn't show the full bank
};
