#include "tutorial/LevelTutorial.h"

#include "play/GameLogic.h"
#include "tutorial/UIFTUE.h"
#include "ui/UIWindowManager.h"

namespace {

UIFTUE& Window() {
    return *UIWindowManager::Singleton->GetUIWindow<UIFTUE>();
}
UIFTUE* WindowIfExists() {
    return UIWindowManager::Singleton->GetUIWindowIfExist<UIFTUE>();
}

}  // namespace

bool LevelTutorial::LoadTutorial(int stage) {
    if (Window().CurWindowCamera != UIWindow::WindowCamera::GameCamera)
        UIWindowManager::Singleton->MoveWindowToCamera(&Window(), UIWindow::WindowCamera::GameCamera);
    return Window().LoadFtueDataFile("FTUE" + std::to_string(stage));
}

void LevelTutorial::Forget() {
    if (UIFTUE* window = WindowIfExists()) window->ForgetFtue();
}

void LevelTutorial::Reset() {
    if (UIFTUE* window = WindowIfExists()) window->ResetFTUEStep();
}

bool LevelTutorial::ShowStep(int step) {
    if (Window().ShowFTUE(step)) return true;
    // Where no later step comes, nobody else ends it, and the player's boosters wait for that.
    const GameLogic& logic = *GameLogic::Singleton;
    if (logic.bHaveFtue && !logic.IsStageFinish() && !Window().HasStepAfter(step)) Window().FinishFtue();
    return false;
}

bool LevelTutorial::CheckMoveFrom(Position cell) {
    return Window().CheckMoveFrom(cell);
}
bool LevelTutorial::CheckMoveTo(Position cell) {
    return Window().CheckMoveTo(cell);
}
void LevelTutorial::HideHighLight() {
    Window().HideHighLight();
}
void LevelTutorial::EndStep() {
    Window().EndFTUEStep();
}
