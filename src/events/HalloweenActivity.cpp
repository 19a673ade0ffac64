/*
 * Supplies what is Halloween's own: its window and its rules for losing, finishing and turning
 * pages. Progress is held twice, as the finished stage and as currentStageId, and the methods that
 * change it here leave the second one above the first. The page to show is worked out from the
 * finished stage and the table of pages.
 */
#include "events/HalloweenActivity.h"

#include <algorithm>

#include "events/UIHalloweenMap.h"
#include "ui/UIWindowManager.h"

namespace {

// Filled by position, so the order has to follow the members of Kind.
constexpr FestivalActivity::Kind Halloween{
    FestivalType::Halloween, "HalloweenActivity", &GameEnviroment::OpenHalloween,
    "OpenHalloween",         "UIHalloweenPush",   "halloweenevents:halloween_emerge",
    "TitleOrange",           "Halloween",         "HalloweenMap"};

}  // namespace

HalloweenActivity::HalloweenActivity() : FestivalActivity(Halloween) {}

void HalloweenActivity::ShowFestivalMap() {
    UIWindowManager::Singleton->GetUIWindow<UIHalloweenMap>()->ShowWindow();
}
void HalloweenActivity::CloseFestivalMap() {
    UIWindowManager::Singleton->GetUIWindow<UIHalloweenMap>()->HideWindow(true);
}

void HalloweenActivity::LevelFail() {
    energy.UseEnergy();
    // StageAfterLoss reads the finished stage, so it has to run before that is lowered. With 7
    // finished the player goes to 6 and 5 stay finished; with 3 it is 1 and 0.
    currentStageId = StageAfterLoss();
    SetFinishedStageId(currentStageId - 1);
}

int HalloweenActivity::StageAfterLoss() const {
    // Four finished lead back to 1, five to 6. The number is fixed here and not read from
    // tables.maps, so the second page has to start at 6.
    constexpr int Checkpoint = 5;
    return FinishedStageId() < Checkpoint ? 1 : Checkpoint + 1;
}

void HalloweenActivity::AllLevelFinished() {
    SetFinishedStageId(0);
    currentStageId = 1;
}

bool HalloweenActivity::NeedSwitchMap() const {
    const auto& pages = tables.maps;
    // The first page is left out, because starting at level 1 is no change of page. The size is
    // checked first, since an empty list has no second place to begin from.
    return pages.size() > 1 && std::any_of(pages.begin() + 1, pages.end(), [this](const FestivalMap& page) {
               return page.startLevel == FinishedStageId() + 1;
           });
}

int HalloweenActivity::GetCurrentMap() const {
    // With pages 1 to 5 and 6 to 10 and five finished, a waiting present gives level 5 and page 0;
    // once it is taken, level 6 and page 1.
    const int level = IsSendRewards() ? FinishedStageId() : FinishedStageId() + 1;
    const auto page = std::ranges::find_if(
        tables.maps, [level](const FestivalMap& map) { return map.startLevel <= level && level <= map.endLevel; });
    // A level beyond the last page, such as 11 after ten, falls back to the first page.
    return page == tables.maps.end() ? 0 : static_cast<int>(page - tables.maps.begin());
}
