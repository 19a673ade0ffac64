/*
 * Makes a stage easier by lengthening the list that its colours are drawn from: a colour that
 * stands in it more often is likelier to come. SaveFailInfo keeps the stored count of losses,
 * CanChangeWeight judges by it, and GetEasyWeight builds the list and notes the day. The flag
 * usedWeightPlus links that help to LogWin, which reports a win only while it is set.
 */
#include "leveldata/WeightPlus.h"

#include "core/GA.h"
#include "core/GameEnviroment.h"
#include "core/GlobalVars.h"
#include "engine/base/Log.h"
#include "engine/base/Random.h"
#include "leveldata/StageData.h"

namespace {

constexpr int FailuresForHelp = 4;
constexpr int FewestColors = 4;
constexpr int ManyColors = 6;  // from here more colours are drawn, and each counts double

// Dates without the time of day, so that two moments of one day compare equal.
engine::DateTime Today() {
    return GlobalVars::TimeNow().Date();
}

// Adds a few of the level's colours, drawn by chance and without repetition.
void AddRandomColors(std::vector<TBlockColor>& weights, int colorCount) {
    std::vector<int> pool;
    for (int color = 1; color <= colorCount; ++color) pool.push_back(color);
    const bool isMany = colorCount >= ManyColors;
    // With 5 colours, 3 of them are added once. With 6 colours, 5 are added twice, which makes 10
    // new entries.
    for (int draws = isMany ? 5 : 3; draws > 0 && !pool.empty(); --draws) {
        const auto drawn = pool.begin() + engine::Random::Range(0, static_cast<int>(pool.size()));
        weights.insert(weights.end(), isMany ? 2 : 1, static_cast<TBlockColor>(*drawn));
        // Erasing keeps a colour from being drawn twice. It comes after the insertion because it
        // invalidates the iterator that the colour is read through.
        pool.erase(drawn);
    }
}

// Adds those that come most often, or a few by chance where none does.
void AddFrequentColors(std::vector<TBlockColor>& weights, int colorCount) {
    std::vector<long> counts;
    for (int color = 1; color <= colorCount; ++color)
        counts.push_back(std::count(weights.begin(), weights.end(), static_cast<TBlockColor>(color)));
    // Needs at least one colour, since the highest of an empty list can't be read. CanChangeWeight
    // asks for four or more.
    const long highest = *std::max_element(counts.begin(), counts.end());
    // A tie of all colours means that none stands out. With four colours, the list 1, 1, 2, 3, 4
    // gets one more 1, while 1, 2, 3, 4 gets three colours by chance.
    if (std::count(counts.begin(), counts.end(), highest) == colorCount) return AddRandomColors(weights, colorCount);
    for (int color = 1; color <= colorCount; ++color)
        if (counts[color - 1] == highest) weights.push_back(static_cast<TBlockColor>(color));
}

// The colours that the level asks for.
std::vector<TBlockColor> WantedColors(const StageData& level) {
    std::vector<TBlockColor> wanted;
    for (int slot = 0; slot < StageData::CollectSlots; ++slot) {
        const int color = ToNumber(level.CollectColors[slot]);
        // A target may also be something other than a colour of this level, such as a nut, and
        // must not get into the draw. A colour asked for in two slots is added twice.
        if (level.CollectCount[slot] > 0 && color >= 1 && color <= level.ColorCount)
            wanted.push_back(level.CollectColors[slot]);
    }
    return wanted;
}

}  // namespace

WeightPlus& WeightPlus::Instance() {
    static WeightPlus instance;
    return instance;
}

bool WeightPlus::CanChangeWeight(const StageData& data) {
    // Cleared before the conditions, so that a refusal also forgets the help given to the level
    // before.
    usedWeightPlus = false;
    return GameEnviroment::Instance().OpenEasyPlay && GlobalVars::ABTest != 0 && failStage == data.LoadedStageNum &&
           failTimes >= FailuresForHelp && lastFailDate->Date() != Today() && firstPlayDate->Date() != Today() &&
           data.ColorCount >= FewestColors;
}

std::vector<TBlockColor> WeightPlus::GetEasyWeight(StageData& data) {
    std::vector<TBlockColor> weights = data.colorWeight;
    const bool hadWeights = !weights.empty();
    // Without weights of its own the level starts with each colour once, which is an even chance.
    if (!hadWeights)
        for (int color = 1; color <= data.ColorCount; ++color) weights.push_back(static_cast<TBlockColor>(color));

    // Any other colour that came more often would make the wanted ones rare, and the level harder.
    const std::vector<TBlockColor> wanted = WantedColors(data);
    weights.insert(weights.end(), wanted.begin(), wanted.end());
    if (wanted.empty()) AddFrequentColors(weights, data.ColorCount);
    // Only a level that had weights gets the longer list stored in it; otherwise the caller has it
    // from the return value alone.
    if (hadWeights) data.colorWeight = weights;

    // Makes CanChangeWeight refuse for the rest of the day.
    firstPlayDate = Today();
    usedWeightPlus = true;
    LogUsed();
    return weights;
}

void WeightPlus::SaveFailInfo(int stage) {
    if (!GameEnviroment::Instance().OpenEasyPlay) return;
    // Has to be worked out before the date and the stage are overwritten below. Three losses on
    // one day and one on the next leave a count of 1, not 4; a loss of another stage also starts
    // again at 1.
    const bool isCounting = lastFailDate->Date() == Today() && stage == failStage;
    failTimes = isCounting ? failTimes + 1 : 1;
    lastFailDate = Today();
    failStage = stage;
}

void WeightPlus::LogUsed() {
    engine::Log::Info("usedEasyplay");
    GA::LogEvent("Easyplay");
}

void WeightPlus::LogWin() {
    if (!GameEnviroment::Instance().OpenEasyPlay || !usedWeightPlus) return;
    engine::Log::Info("winByEasyPlay");
    GA::LogEvent("Easyplay_effect");
}
