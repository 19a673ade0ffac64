#include "events/NewestStage.h"

#include "core/GlobalVars.h"
#include "core/LoginState.h"
#include "economy/HeartManager.h"
#include "map/MapController.h"
#include "map/MapWindows.h"
#include "profile/LocalUser.h"

void NewestStage::Offer() {
    GlobalVars::CurStageNum = LocalUser::Current.StageAvailableCount;
    if (!HeartManager::CanUseHeart() && !HeartManager::IsFreeHeart() && MapWindows::PopUp("UINoMoreHearts", true))
        return;
    LoginState::Instance->PopUpStageInfo();
    if (MapController::Instance != nullptr) MapController::Instance->MoveToStage(GlobalVars::CurStageNum);
}
