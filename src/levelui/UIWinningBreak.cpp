#include "levelui/UIWinningBreak.h"

#include "core/GameEnviroment.h"
#include "core/GlobalVars.h"
#include "core/StringHelper.h"
#include "engine/scene/Label.h"
#include "engine/scene/Localization.h"
#include "levelui/UIQuitGame.h"

void UIWinningBreak::OnCreate() {
    UIWindow::OnCreate();
    AddButtonClick("ButtonQuit", UIQuitGame::Quit);
    AddButtonClick("ButtonPlayOn", [this] { Close(); });
}

void UIWinningBreak::OnShow() {
    UIWindow::OnShow();
    const int stage = GlobalVars::CurStageNum;
    const bool isChinese = GameEnviroment::Instance().CurLanguage == Language::Chinese;
    GetChildComponent<engine::Label>("Title")->SetText(
        engine::Localization::Format(engine::Localization::Get("UILevel"),
                                     {isChinese ? StringHelper::GetChineseNumber(stage) : std::to_string(stage)}));
}
