// Which file a level is read from, how its moves are changed for the player, and the reading itself.
#include "core/ConfigOperator.h"
#include "core/GA.h"
#include "core/GameEnviroment.h"
#include "core/GlobalVars.h"
#include "core/PlayerFacts.h"
#include "core/PurchaseFacts.h"
#include "core/ResourceManager.h"
#include "core/RiddleFacts.h"
#include "core/StatisticsData.h"
#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "leveldata/CapsConfig.h"
#include "leveldata/FestivalFacts.h"
#include "leveldata/LevelReader.h"
#include "leveldata/StageData.h"

namespace {

// Loads a level into this StageData and adjusts its step limit to the player. LoadStageData
// chooses the file name by riddle number, level list or festival, and tries a downloaded text
// before the built-in one; the LoadCurrent methods wrap it and turn an exception into a logged
// false. Reading goes through ReadItems, which fills a fresh level and moves it in only when the
// reader has finished, so a failed read leaves no half-filled level behind. LoadedStageNum and
// fileName must be set before that, since ReadItems carries them over.
constexpr int FirstRenumberedRiddle = 28;
constexpr int RiddleNumberOffset = 200;

// The row of the level list for the player's group, or the plain row.
const LevelMapItem& FindLevel(int levelNum) {
    if (!CapsConfig::Instance) throw engine::Error("the level list is not loaded");
    const auto& levels = CapsConfig::Instance->LevelMap;
    const std::string number = std::to_string(levelNum);
    const std::string variant = GlobalVars::ABTest == 1 ? "B" : GlobalVars::ABTest == 2 ? "C" : "";
    const LevelMapItem& plain = levels.At(number);
    // With ABTest 1, level 12 is looked up as 12B; if there is no such row, the plain row 12
    // serves.
    const LevelMapItem* special = variant.empty() ? nullptr : levels.TryGet(number + variant);
    return special == nullptr ? plain : *special;
}

void ReportStepChange(const char* reason, int steps) {
    GA::LogEvent({"StepChangeReason:", reason}, steps);
}

// How many moves more or fewer the player gets than the file says.
int StepChangeForPlayer(int levelStepChange, int stepLimit) {
    int change = 0;
    // A change set for the level itself takes the place of the one for hard levels; the two are
    // never added up.
    if (levelStepChange != 0) {
        change = levelStepChange;
        ReportStepChange("LevelConfig", change);
    } else if (PlayerFacts::Current().HardLevel() >= 2) {
        change = -2;
        ReportStepChange("Hard", change);
    }

    const int payLevel = PlayerFacts::Current().PayLevel();
    if (payLevel == 3) {
        engine::Log::Info("Payer Reduce Step 4");
        change -= 4;
        ReportStepChange("Payer", -4);
    } else if (payLevel == 2) {
        ReportStepChange("PayTrender", -2);
        change -= 2;
    }

    if (StatisticsData* statistics = PlayerFacts::Current().Statistics()) {
        const StatisticsData::StageStatistics& stage = statistics->GetStageStatistics();
        // Whole division: 6 failures without a win give 1 more move, 9 give 2. A single win ends
        // the help.
        if (stage.FaileCount >= 6 && stage.WinCount == 0) change += stage.FaileCount / 4;
    }
    if (GameEnviroment::Instance().ABTestIncreaseIAP && PlayerFacts::Current().IsInPurchaseTest())
        change += PlayerFacts::Current().TestStepChange();

    // Bounds only the loss, not the gain. With a limit of 25, a hard level (-2) and pay level 3
    // (-4) come to -6, which is raised to -3.
    const int floor = stepLimit < 20 ? -2 : stepLimit < 30 ? -3 : -5;
    return std::max(change, floor);
}

}  // namespace

void StageData::Renew(StageData&& level) {
    // Board is kept aside because the move would replace it with the pointer of the fresh level.
    LevelBoard* board = Board;
    *this = std::move(level);
    Board = board;
}

void StageData::ReadItems(std::unique_ptr<ConfigOperator> file, int levelNum) {
    const std::unique_ptr<StageData> level = CreateStageData();
    LevelReader(*level, *file, levelNum).Read();
    level->LoadedStageNum = LoadedStageNum;
    level->fileName = fileName;
    // The file is handed over only now, as the reader works on it until Read returns.
    level->_config = std::move(file);
    level->ConstStepLimit = level->StepLimit;
    Renew(std::move(*level));
}

void StageData::ReadFile(const std::string& name) {
    Renew(std::move(*CreateStageData()));
    // Set after Renew, which would otherwise wipe it.
    fileName = name;
    auto file = std::make_unique<ConfigOperator>(name);
    if (!file->Read()) throw engine::Error("there is no level file " + name);
    ReadItems(std::move(file), LoadedStageNum);
}

void StageData::ReadText(const std::string& text) {
    Renew(std::move(*CreateStageData()));
    auto file = std::make_unique<ConfigOperator>();
    file->Read(text, true);
    ReadItems(std::move(file), LoadedStageNum);
}

void StageData::LoadStageData(int levelNum, bool isRiddle) {
    Renew(std::move(*CreateStageData()));
    LoadedStageNum = levelNum;
    int stepChange = 0;
    if (isRiddle) {
        // Riddle 27 keeps its number, while riddle 28 is loaded as 228. The file name and the
        // reader still use the number as given.
        if (levelNum >= FirstRenumberedRiddle) LoadedStageNum = levelNum + RiddleNumberOffset;
        fileName = "RiddleLevel" + std::to_string(levelNum);
    } else {
        const LevelMapItem& level = FindLevel(levelNum);
        stepChange = level.stepChange;
        fileName = FestivalFacts::Current().IsFestivalMode() ? FestivalFacts::Current().StageFile(levelNum - 1)
                                                             : level.fileName;
    }

    const auto read = [&](const std::string& text) {
        auto file = std::make_unique<ConfigOperator>(fileName);
        file->Read(text, true);
        ReadItems(std::move(file), levelNum);
    };
    const std::optional<std::string> sent = ConfigOperator::FindDownloadedText(fileName);
    // The built-in text is read both when nothing was downloaded and when the guarded read of the
    // downloaded text doesn't succeed.
    if (!sent || !engine::Guard("sent level " + fileName, [&] { read(*sent); })) {
        const auto builtIn = ResourceManager::FindBuiltInText(fileName, ResourceManager::LanguageFolder());
        if (!builtIn) throw engine::Error("there is no level file " + fileName);
        read(*builtIn);
    }

    // In other modes the limit stays as the file gives it.
    if (GlobalVars::CurAppFlow() != TAppFlow::GameMode_Normal) return;
    const int change = StepChangeForPlayer(stepChange, StepLimit);
    engine::Log::Info("Level " + std::to_string(levelNum) + "Change Step" + std::to_string(change));
    // A level without a limit keeps none, and one with a limit never loses it.
    if (PurchaseFacts::Current().Count() >= 1 && StepLimit > 0) StepLimit = std::max(StepLimit + change, 1);
    // ReadItems has set this from the file's limit, so it must follow the changed one.
    ConstStepLimit = StepLimit;
}

template <typename Number>
bool StageData::LoadCurrent(const char* what, const Number& number, bool isRiddle) {
    try {
        // When this throws, the former level is already gone, because LoadStageData renews the
        // object before it looks for a file.
        LoadStageData(number(), isRiddle);
        return true;
    } catch (const std::exception& error) {
        engine::Log::Error(std::string("Error loading ") + what + " " + std::to_string(number()) +
                           " ex:" + error.what());
        return false;
    }
}

bool StageData::LoadCurrentStage() {
    return LoadCurrent(
        "stage", [] { return GlobalVars::CurStageNum; }, false);
}
bool StageData::LoadCurrentRiddleStage() {
    return LoadCurrent(
        "riddle", [] { return RiddleFacts::Current().LevelId(); }, true);
}
bool StageData::LoadCurrentFestivalStage() {
    return LoadCurrent(
        "Festival", [] { return FestivalFacts::Current().StageId(); }, false);
}
