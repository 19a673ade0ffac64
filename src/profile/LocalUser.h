// The player's profile on this device: progress, possessions, names, and how skilled and how willing to pay the player
// seems. Features read and write the fields directly and store what they change under the key of the same name; all of
// it is read back at the start of the game.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "core/StatisticsData.h"
#include "engine/base/DateTime.h"
#include "leveldata/TableRecords.h"

class LocalUser {
public:
    // The profile of this run.
    static LocalUser Current;

    static constexpr int RiddleLevels = 30;
    static constexpr int RiddleStages = 3 * RiddleLevels;

    // Progress. Arrays by stage count from 0.
    int StageAvailableCount = 1;  // the highest stage that is open
    int FinishedStageCount = 0;
    int NeedMoveHeadToNextStage = 0;  // 1: the head on the map has yet to walk
    int CurStageNum = 0;
    int StageFTUEFinished = 0;  // tutorials up to this stage count as done
    int TotalStar = 0;
    int TotalStep = 0;  // moves used in all levels
    std::vector<int> StageStars;
    std::vector<int> StageScores;
    std::vector<int> RiddleScores;
    std::vector<int> RiddleStars;
    std::vector<int> RiddleProgress;
    std::vector<int> RiddleRewardProgress;
    std::vector<int> RiddleIsOpening;
    std::vector<int> RiddleOpenCountDown;
    std::vector<int> RiddleAskFriendCount;
    std::string RiddleAskedHelpFriends;
    // Null until it has been read.
    std::unique_ptr<StatisticsData> GameStatistics;

    // Possessions. These are the true numbers; a display holds back what is still flying to it. The services of pets
    // and achievements own what the three texts stand for.
    int Coins = 0;
    int PetPoint = 0;
    std::string FreeItems;
    std::string Pets;
    std::string PetsInChallenge;
    std::string ArchivementData;
    std::vector<int> HasBuyGiftBags;
    std::vector<int> HasBuyNewGiftBags;
    int RemoveADS = 0;

    // Name and reputation.
    std::string DisplayName = "Anonymous User";
    std::string LocalHead = "1";  // a head of the game, 1 to 6, or a picture's address
    int Sentiment = 0;            // likes received
    int SentimentChance = 3;      // likes to give today
    int Reputation = 0;

    // Challenge and activities.
    int ChallengeTakePetCount = 1;
    std::vector<int> HasPassedChallenge;
    int LastOpenChallengeUIDay = 0;
    int LastClickChallengeStartDay = 0;
    std::vector<int> ActivityLevelRewardGet;
    int ActivityLevelStartTime = 0;
    int ActivityPhoneFareProgress = 0;
    int LukyDrawWithGoldCount = 0;

    // Days, as numbers yymmdd, and times in ticks.
    int LoginGotRewardCount = 0;
    int VipStartDay = 0;
    int VipRewardedDay = 0;
    int VipGetRewardDay = -1;
    int DailyRewardedDay = 0;
    int DailyGetRewardDay = -1;
    int LastLoginToServerDay = 0;
    int LoginToServerCountToday = 0;
    int64_t LastWatchChallengeVideoTick = 0;
    int64_t LastWatchGiftTick = 0;
    int64_t LastWatchFreeCoinsVideoTick = 0;
    int64_t LastWatchHeartVideoTick = 0;

    // Scores that the game adapts to.
    float HardScore = 15;  // how skilled, 0 to 100
    std::vector<int> HardScoresCountArray;
    float PayScore = 15;
    std::vector<int> PayScoresCountArray;
    int IAPTest_UseCoinsIn1_15 = 0;
    int IAPTest_UseCoinsIn16_30 = 0;
    int IAPTest_UseCoinsIn31_40 = 0;
    int IAPTest_FailedCount1_15 = 0;
    int IAPTest_FailedCount16_30 = 0;
    int IAPTest_StepChange = 0;
    bool IAPTest_HideAd = false;

    // Reads every stored field. One that can't be read takes its default and is logged; the others still come.
    void Load();
    // Reads the lifetime statistics back; an empty text begins new ones.
    void InitStatisticsData(const std::string& json);
    void SumStars();

    // Counts a signal and adds its points. Signals from single moves count in the first stages only.
    void ChangeHardScore(HardScores reason);
    int GetHardLevel() const;  // 0 to 3
    // `points` other than 0 take the place of the signal's own.
    void ChangePayScore(PayScores reason, int points = 0);
    int GetPayLevel() const;  // 0 to 3

    void StartVIP();
    void EndVIP();
    // Moves the start of the period on by whole months, up to the present one.
    void RestartVIP();
    // Days since the start; -1 without VIP, -2 after more than 30.
    int GetVipDays() const;

    // Whether today's login reward waits. `index` counts the rewards on; its place in the week is the rest by 7.
    bool CanGetDailyReward(int& index) const;

    std::string GetDisplayName();
    bool IsDefaultName() const;
    // Whether the player should be asked for a name. The one of the social platform will do.
    bool NeedChangeName() const { return !HasSocialLogin() && IsDefaultName(); }
    static inline std::function<bool()> HasSocialLogin = [] { return false; };

    bool CanSentiment(const std::string& account) const;
    // Gives a like, which costs a chance; false where none is left or the account had one already.
    bool SaveSentimentRecord(const std::string& account);
    // True when the flag is asked for the first time today.
    static bool CheckEveryDayFlag(const std::string& flag);

    // Has paid, or came without a campaign.
    static bool IsHighRoiUser();
    // The player's group by the campaign of the install, 1 to 5; -1 for none.
    int GetUserType();

    // A day as the number yymmdd.
    static int DayNumber(engine::DateTime date);

private:
    void LoadPurchaseTest();
    // Begins a period on the day, without rewards yet; 0 for no period.
    void SetVIP(int startDay);

    static constexpr int UnknownType = -2;
    int m_usertype = UnknownType;
};
