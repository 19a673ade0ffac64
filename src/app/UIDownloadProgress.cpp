#include "app/UIDownloadProgress.h"

#include "cloud/CloudLoginManager.h"
#include "core/GlobalVars.h"
#include "engine/scene/Label.h"
#include "leveldata/CapsConfig.h"
#include "leveldata/MapAreas.h"
#include "map/MapController.h"
#include "profile/LocalUser.h"
#include "ui/MapPopManager.h"
#include "ui/UIWindowManager.h"

void UIDownloadProgress::Offer() {
    constexpr int Slot = 0;
    MapPopManager::SetPopWindowInMap(UIWindowManager::Singleton->GetUIWindow<UIDownloadProgress>(), Slot);
}

void UIDownloadProgress::OnCreate() {
    UIWindow::OnCreate();
    AddButtonClick("OKBtn", [this] { GoThere(); });
}

void UIDownloadProgress::OnShow() {
    UIWindow::OnShow();
    GetChildComponent<engine::Label>("MessageLabel")->SetText(CloudLoginManager::Instance->GetNewProgressMsg());
}

void UIDownloadProgress::GoThere() {
    Close();
    MapController* const map = MapController::Instance;
    if (map == nullptr || GlobalVars::CurAppFlow() != TAppFlow::Map) return;
    LocalUser& user = LocalUser::Current;
    const int stages = CapsConfig::TotalStageCount;
    const bool staysThere = map->IsHeadStopInBlocker() || user.StageAvailableCount == stages;
    const int stage = staysThere ? user.StageAvailableCount : std::min(user.FinishedStageCount + 1, stages);
    // All was finished, and a new version has brought more.
    if (user.StageAvailableCount == user.FinishedStageCount && GlobalVars::LocalTotalStageCount < stages) {
        user.StageAvailableCount = stage;
        user.NeedMoveHeadToNextStage = 1;
    }
    const int area = MapAreas::GetMapAreaIndex(stage);
    if (area == map->CurrentMapIndex())
        map->MoveToStage(stage);
    else
        map->TravelTo(area, stage);
}
