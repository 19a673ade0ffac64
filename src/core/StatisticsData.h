// What the player has done since the first start. One record lives in the profile; features add to its counters in
// place, and it is stored when the game pauses or quits. Numbers that nothing here explains count what they say.
#pragma once

#include <string>
#include <vector>

#include "core/PuzzleEnums.h"

class StatisticsData {
public:
    // The stage that the player is working on: tries, failures by reason, and what was spent.
    struct StageStatistics {
        int WinCount = 0;
        int FaileCount = 0;   // no moves left
        int FaileCount1 = 0;  // a time bomb ran out
        int FaileCount2 = 0;  // both at once
        int FaileCount3 = 0;  // too few points
        int FaileCount4 = 0;  // nothing left to swap
        int QuitCount = 0;
        int PlayTime = 0;  // seconds of the last level; while it runs, when it started
        int UseSteps = 0;
        int QuitStep = 0;
        int CostCoins = 0;
        int CostItem = 0;
        int FaileCount5 = 0;  // lost although moves had been added

        void StartPlay();
        void EndPlay();
        int GetFailCount() const;
        // Everything to zero, except the items spent.
        void Reset();

        template <typename Fields>
        void DescribeJson(Fields& fields) {
            fields("w", WinCount);
            fields("f", FaileCount);
            fields("f1", FaileCount1);
            fields("f2", FaileCount2);
            fields("f3", FaileCount3);
            fields("f4", FaileCount4);
            fields("q", QuitCount);
            fields("p", PlayTime);
            fields("u", UseSteps);
            fields("q1", QuitStep);
            fields("c1", CostCoins);
            fields("c2", CostItem);
            fields("f5", FaileCount5);
        }
    };

    int MaxCombo = 0;
    int MaxOneStepEatIce = 0;
    int MaxOneStepEatBottle = 0;
    int MaxOneStepEatCage = 0;
    int MaxOneStepEatColorBomb = 0;
    int MaxOneStepEatCream = 0;
    int MaxOneStepEatTimeBomb = 0;
    int MaxUseHammerInGame = 0;
    int MaxUse5MoreStepInGame = 0;
    int LeftZeroStepInGame = 0;
    bool HasPayment = false;
    int TotalCostGold = 0;
    int TotalMoveSteps = 0;
    int TotalUseHeart = 0;
    int TotalusePetPoint = 0;
    int ContinuousLoginCount = 0;
    int PetTotalLevel = 0;
    int TotalSentiment = 0;
    int SendHeartCount = 0;
    int GetHeartCount = 0;
    int DeleteFriendCount = 0;
    int UnLockBlockHelpCount = 0;
    int PlayCount = 0;
    std::vector<int> UnLockBoxHelpCount;  // by (riddle - 1) * 4 + box
    int FriendCount = 0;
    std::vector<int> OpenBoxUseGold;          // by the same
    std::vector<int> ChallengeStageFinished;  // by stages cleared in a run
    std::vector<int> TotalEatSomeBlocks;      // by colour - 1
    std::vector<int> PayGolds;                // by the product's pay index
    StageStatistics Stage;
    StageStatistics RiddleStage;
    float MaxPurchase = 0;
    std::vector<int> UsedItems;  // by item
    int UseAddStepItemAfterFail3Times = 0;
    int UseGoldAfterFail3Times = 0;
    int Failed3TimesWithItemCount = 0;
    int Failed3TimesWithGoldCount = 0;
    int DontUseHeartItemWhenNoHeart = 0;
    int DontUseGoldWhenNoHeart = 0;
    int NoHeartWithItemCount = 0;
    int NoHeartWithCoinsCount = 0;
    int FinishedStage = 0;

    // Fills the lists up to their full lengths; longer ones stay. Call it once the record has been made or read.
    void Init();

    // The record of the stage kind that is played now: riddles or all others.
    StageStatistics& GetStageStatistics();

    // Each adds to one entry of a list. An index outside its list is logged and skipped, so that statistics never stop
    // what they count.
    void FinishedChallengeStage(int stage);
    void AddEatBlock(TBlockColor color, int count);
    void PayGetGolds(int index, int gold);
    void AddUsedItem(int item, int count);
    void AddUnLockBoxHelp(int riddle, int box);
    void AddOpenBoxUseGold(int riddle, int box, int gold);

    // The stored form. An empty text gives a new record; an unreadable one throws.
    static StatisticsData FromJson(const std::string& text);
    std::string ToJson() const;

    // Stores the profile's record; nothing while there is none.
    static void Save();
    // What it has stored.
    static std::string StoredText();

    template <typename Fields>
    void DescribeJson(Fields& fields) {
        fields("MaxCombo", MaxCombo);
        fields("MaxOneStepEatIce", MaxOneStepEatIce);
        fields("MaxOneStepEatBottle", MaxOneStepEatBottle);
        fields("MaxOneStepEatCage", MaxOneStepEatCage);
        fields("MaxOneStepEatColorBomb", MaxOneStepEatColorBomb);
        fields("MaxOneStepEatCream", MaxOneStepEatCream);
        fields("MaxOneStepEatTimeBomb", MaxOneStepEatTimeBomb);
        fields("MaxUseHammerInGame", MaxUseHammerInGame);
        fields("MaxUse5MoreStepInGame", MaxUse5MoreStepInGame);
        fields("LeftZeroStepInGame", LeftZeroStepInGame);
        fields("HasPayment", HasPayment);
        fields("TotalCostGold", TotalCostGold);
        fields("TotalMoveSteps", TotalMoveSteps);
        fields("TotalUseHeart", TotalUseHeart);
        fields("TotalusePetPoint", TotalusePetPoint);
        fields("ContinuousLoginCount", ContinuousLoginCount);
        fields("PetTotalLevel", PetTotalLevel);
        fields("TotalSentiment", TotalSentiment);
        fields("SendHeartCount", SendHeartCount);
        fields("GetHeartCount", GetHeartCount);
        fields("DeleteFriendCount", DeleteFriendCount);
        fields("UnLockBlockHelpCount", UnLockBlockHelpCount);
        fields("PlayCount", PlayCount);
        fields("UnLockBoxHelpCount", UnLockBoxHelpCount);
        fields("FriendCount", FriendCount);
        fields("OpenBoxUseGold", OpenBoxUseGold);
        fields("ChallengeStageFinished", ChallengeStageFinished);
        fields("TotalEatSomeBlocks", TotalEatSomeBlocks);
        fields("PayGolds", PayGolds);
        fields("Stage", Stage);
        fields("RiddleStage", RiddleStage);
        fields("MaxPurchase", MaxPurchase);
        fields("UsedItems", UsedItems);
        fields("UseAddStepItemAfterFail3Times", UseAddStepItemAfterFail3Times);
        fields("UseGoldAfterFail3Times", UseGoldAfterFail3Times);
        fields("Failed3TimesWithItemCount", Failed3TimesWithItemCount);
        fields("Failed3TimesWithGoldCount", Failed3TimesWithGoldCount);
        fields("DontUseHeartItemWhenNoHeart", DontUseHeartItemWhenNoHeart);
        fields("DontUseGoldWhenNoHeart", DontUseGoldWhenNoHeart);
        fields("NoHeartWithItemCount", NoHeartWithItemCount);
        fields("NoHeartWithCoinsCount", NoHeartWithCoinsCount);
        fields("FinishedStage", FinishedStage);
    }
};
