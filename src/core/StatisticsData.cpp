/*
 * Counts what the player does in one record, and turns that record into JSON text and back. Init
 * has to size the lists before anything is counted, because AddTo never lengthens them and drops
 * what has no place. Save takes the record from PlayerFacts and stores its text; StoredText
 * returns that text, which FromJson can read.
 */
#include "core/StatisticsData.h"

#include "core/DB.h"
#include "core/GlobalVars.h"
#include "core/PlayerFacts.h"
#include "core/RiddleFacts.h"
#include "engine/base/Log.h"
#include "engine/base/Time.h"
#include "engine/services/JsonRecord.h"

namespace {

constexpr const char* StatisticsKey = "GameStatistics";
constexpr int BoxesOfRiddle = 4;

// Riddles count from 1, and their boxes from 0.
int PlaceOfBox(int riddle, int box) {
    // Riddle 2, box 1 has place (2 - 1) * 4 + 1 = 5. The box must be 0 to 3, since box 4 would
    // count for the next riddle.
    return (riddle - 1) * BoxesOfRiddle + box;
}

void Lengthen(std::vector<int>& list, int length) {
    // New places start at 0, and the counts already there stay.
    if (static_cast<int>(list.size()) < length) list.resize(length);
}

void AddTo(std::vector<int>& list, const char* name, int index, int count) {
    if (index < 0 || index >= static_cast<int>(list.size())) {
        engine::Log::ErrorOnce(std::string("the statistics have no place ") + name + "[" + std::to_string(index) + "]");
        return;
    }
    list[index] += count;
}

}  // namespace

void StatisticsData::StageStatistics::StartPlay() {
    PlayTime = static_cast<int>(engine::Time::SinceStart());
}

void StatisticsData::StageStatistics::EndPlay() {
    // Until here PlayTime is the start: begun at second 120 and ended at 185, it becomes 65. Call
    // this once for each StartPlay, as a second call would subtract the duration.
    PlayTime = static_cast<int>(engine::Time::SinceStart()) - PlayTime;
}

int StatisticsData::StageStatistics::GetFailCount() const {
    // Quits aren't failures, and are left out.
    return FaileCount + FaileCount1 + FaileCount2 + FaileCount3 + FaileCount4 + FaileCount5;
}

void StatisticsData::StageStatistics::Reset() {
    const int itemsSpent = CostItem;
    *this = {};
    CostItem = itemsSpent;
}

void StatisticsData::Init() {
    // Colours count from 1, so the last one, MaxCount - 1, has index MaxCount - 2.
    Lengthen(TotalEatSomeBlocks, ToNumber(TBlockColor::MaxCount) - 1);
    Lengthen(UsedItems, PurchasedItemCount);
    Lengthen(ChallengeStageFinished, 6);
    Lengthen(PayGolds, 15);
    Lengthen(OpenBoxUseGold, BoxesOfRiddle * RiddleFacts::Current().Count());
    Lengthen(UnLockBoxHelpCount, BoxesOfRiddle * RiddleFacts::Current().Count());
}

StatisticsData::StageStatistics& StatisticsData::GetStageStatistics() {
    const TAppFlow flow = GlobalVars::CurAppFlow();
    return flow == TAppFlow::GameMode_Riddle || flow == TAppFlow::RiddleScreen ? RiddleStage : Stage;
}

void StatisticsData::FinishedChallengeStage(int stage) {
    AddTo(ChallengeStageFinished, "ChallengeStageFinished", stage, 1);
}

void StatisticsData::AddEatBlock(TBlockColor color, int count) {
    AddTo(TotalEatSomeBlocks, "TotalEatSomeBlocks", static_cast<int>(color) - 1, count);
}

void StatisticsData::PayGetGolds(int index, int gold) {
    // An amount of 0 or less is skipped before the index is looked at, so it logs nothing.
    if (gold > 0) AddTo(PayGolds, "PayGolds", index, gold);
}

void StatisticsData::AddUsedItem(int item, int count) {
    AddTo(UsedItems, "UsedItems", item, count);
}
void StatisticsData::AddUnLockBoxHelp(int riddle, int box) {
    AddTo(UnLockBoxHelpCount, "UnLockBoxHelpCount", PlaceOfBox(riddle, box), 1);
}
void StatisticsData::AddOpenBoxUseGold(int riddle, int box, int gold) {
    AddTo(OpenBoxUseGold, "OpenBoxUseGold", PlaceOfBox(riddle, box), gold);
}

StatisticsData StatisticsData::FromJson(const std::string& text) {
    // A new record has empty lists, so it needs Init as much as one that was read.
    return text.empty() ? StatisticsData() : engine::ReadRecord<StatisticsData>(engine::ParseJson(text));
}

std::string StatisticsData::ToJson() const {
    return engine::PrintJson(engine::WriteRecord(*this));
}

void StatisticsData::Save() {
    if (const StatisticsData* statistics = PlayerFacts::Current().Statistics())
        DB::SetString(StatisticsKey, statistics->ToJson());
}

std::string StatisticsData::StoredText() {
    return DB::GetString(StatisticsKey);
}
