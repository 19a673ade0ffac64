#include "events/ChristmasActivity.h"

#include <algorithm>
#include <numeric>

#include "core/GA.h"
#include "economy/RewardGranter.h"
#include "events/FestivalManager.h"
#include "events/UIChristmasMap.h"
#include "ui/UIWindowManager.h"

namespace {

constexpr FestivalActivity::Kind Christmas{FestivalType::Christmas,
                                           "ChristmasActivity",
                                           &GameEnviroment::OpenChristmas,
                                           "OpenChristmas",
                                           "UIChristmasPush",
                                           "christmas:christmas_pop",
                                           "TitleRed",
                                           "Christmas",
                                           "ChristmasMap"};

}  // namespace

ChristmasActivity::ChristmasActivity()
    : FestivalActivity(Christmas),
      starsBox(FestivalTables::LoadActivityRewards("ChristmasStarsBox", tables.festivalName)) {}

void ChristmasActivity::Init() {
    FestivalActivity::Init();
    energy.onAddEneryg = Tied([this] { OnAddEnergy(); });
    if (energy.EnergyCount() < 1) energyCount.Assume(0);
}

void ChristmasActivity::ShowFestivalMap() {
    UIWindowManager::Singleton->GetUIWindow<UIChristmasMap>()->ShowWindow();
}
void ChristmasActivity::CloseFestivalMap() {
    UIWindowManager::Singleton->GetUIWindow<UIChristmasMap>()->HideWindow(true);
}

// Once all presents are taken, the levels are played for their stars alone.
void ChristmasActivity::LevelFail() {
    if (IsGetAllReward()) return;
    energyCount = std::max(energyCount - 1, 0);
    if (energyCount > 0) return;
    energy.UseEnergy();
    SetFinishedStageId(0);
    currentStageId = 1;
    GA::LogEvent("christmas:christmas_reset");
}

void ChristmasActivity::OnAddEnergy() {
    energyCount = MaxEnergyCount;
    ActivityPush();
}

void ChristmasActivity::RefillLives() {
    if (energyCount < 1 && energy.IsFull()) energyCount = MaxEnergyCount;
}

void ChristmasActivity::OnNewStars(int stage, int count) {
    newStarsCount = count;
    newStarsLevel = stage;
}

void ChristmasActivity::BeginAnew() {
    FestivalActivity::BeginAnew();
    energyCount = MaxEnergyCount;
    for (FestivalReward& box : starsBox) box.HadReward = false;
}

int ChristmasActivity::GetStarsCount() const {
    return std::accumulate(stageStars.begin(), stageStars.end(), 0);
}

const FestivalReward* ChristmasActivity::GetCurrentBox() const {
    const auto next = std::ranges::find_if(starsBox, [](const FestivalReward& box) { return !box.HadReward; });
    return next == starsBox.end() ? nullptr : &*next;
}

void ChristmasActivity::SendBoxReward() {
    const int due = GetBoxIndex();
    if (due < 0) return;
    FestivalReward& box = starsBox[static_cast<size_t>(due)];
    box.HadReward = true;
    RewardGranter::Grant(box.rewardItems, tables.festivalName);
    GA::LogEvent({"christmas:bouns_star_", std::to_string(due + 1)});
}
