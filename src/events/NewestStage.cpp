/*
 * Leads the player from an event to the newest available stage, or to the hearts window when no
 * heart can be used and hearts aren't free.
 */
#include "events/NewestStage.h"

#include "core/GlobalVars.h"
#include "core/LoginState.h"
#include "economy/HeartManager.h"
#include "economy/UINoMoreHearts.h"
#include "map/MapController.h"
#include "play/LevelKind.h"
#include "profile/LocalUser.h"

void NewestStage::Offer() {
    LevelKind::Road().Choose(LocalUser::Current.StageAvailableCount);
    if (!HeartManager::CanUseHeart() && !HeartManager::IsFreeHeart())
        return UINoMoreHearts::Open(GlobalVars::CurStageNum);
    LoginState::Instance->PopUpStageInfo();
    // Away from the map only the window opens.
    if (MapController::Instance != nullptr) MapController::Instance->MoveToStage(GlobalVars::CurStageNum);
}
