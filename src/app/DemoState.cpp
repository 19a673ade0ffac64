/*
 * Runs the map as a state of the application. Entering makes the display and the map on the first
 * visit and shows them again later; leaving only hides the map. A pop-up hides the display and
 * blurs the scene until the last one is closed.
 */
#include "app/DemoState.h"

#include "anim/CameraEffectManager.h"
#include "app/LevelState.h"
#include "core/BaseApplication.h"
#include "core/GameAudio.h"
#include "core/GlobalVars.h"
#include "ui/UILoading.h"

void DemoState::DoInitState() {
    GlobalVars::SetCurAppFlow(TAppFlow::Map);
    if (!m_hud) m_hud = std::make_unique<VornicHudManager>();
    if (!m_map) m_map = std::make_unique<MapController>();
    GlobalVars::SetCurAppFlow(TAppFlow::Map);
    m_map->Show();
    GameAudio::AutoPlayMusic();
    m_map->ShowMapStory();
}

void DemoState::DoDeInitState() {
    m_map->DeActiveMap();
    m_map->HideMapObj();
    m_map->OpenFog(false, false);
}

void DemoState::PopUpWindow(ModalWindow* window) {
    State::PopUpWindow(window);
    HudManager::Current().HideAllItem(false);
    CameraEffectManager::Singleton->BlurGameArea(false, true, false);
}

bool DemoState::ClosePopUpWindow(bool bClose, bool bCloseAfterHide) {
    const bool isClosed = State::ClosePopUpWindow(bClose, bCloseAfterHide);
    // Another pop-up may still be open after this one, and then the display stays hidden and the
    // blur stays on.
    if (isClosed && GetPopUpWindow() == nullptr) {
        HudManager::Current().ShowMapItems();
        CameraEffectManager::Singleton->BlurGameArea(false, false, false);
    }
    return isClosed;
}

void DemoState::PopUpStageInfo() {
    UILoading::ShowLoading(Tied([] {
        // The stage is chosen before the change of state is asked for, so the level finds it.
        LevelState::Choose(std::to_string(GlobalVars::CurStageNum));
        BaseApplication::BaseSingleton->ChangeStateNextFrame(StateEnum::Game);
    }));
}
