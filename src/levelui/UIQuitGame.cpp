#include "levelui/UIQuitGame.h"

#include "anim/AgileManager.h"
#include "core/GameAudio.h"
#include "core/GameState.h"
#include "core/PlayerFacts.h"
#include "core/StatisticsData.h"
#include "economy/HeartManager.h"
#include "engine/scene/Button.h"
#include "engine/scene/Label.h"
#include "engine/scene/Localization.h"
#include "engine/scene/Sprite.h"
#include "levelui/LevelLook.h"
#include "play/GameLogic.h"

void UIQuitGame::OnCreate() {
    UIWindow::OnCreate();
    AddButtonClick("QuitBtn", Quit);
    AddButtonClick("GoBackBtn", [this] { Close(); });
}

void UIQuitGame::OnShow() {
    UIWindow::OnShow();
    // The heart comes in with a tremble once the board is there.
    mUIObject.Find("HeartIcon").SetActive(false);
    GetChildComponent<engine::Label>("LevelBoardText")->SetText(LevelKind::Current().Title());
    LevelLook::Decorate(mUIObject.Find("BackBoard"), "UIQuitGame");
    GetChildComponent<engine::Sprite>("TitleBoard")->SetSprite(LevelKind::Current().TitleBoard());
    const bool costsHeart = LevelKind::Current().TakesHeart() && HeartManager::IsHeartAtStake();
    GetChildComponent<engine::Label>("LabelDes")
        ->SetText(engine::Localization::Get(costsHeart ? "GameQuitMessage" : "GameQuitForFree"));
    GetChildComponent<engine::Sprite>("HeartIcon")->SetSprite("UISingle", costsHeart ? "HeartBroken" : "HeartLimit");
    LevelKind::Current().DressQuestion(mUIObject);
}

void UIQuitGame::OnShowEffectPlayOver() {
    UIWindow::OnShowEffectPlayOver();
    AgileManager::Mode2("HeartShake", mUIObject.Find("HeartIcon"))->Play();
}

bool UIQuitGame::OnBackKey() {
    const bool isAsking = IsPopUp();
    if (isAsking) Close();
    return isAsking;
}

void UIQuitGame::Quit() {
    engine::Button::ExpectSeen("the level");
    GameAudio::PlaySound("Button");
    StatisticsData* statistics = PlayerFacts::Current().Statistics();
    const bool hasPlayed = GameLogic::Singleton != nullptr && GameLogic::Singleton->RuntimeStatistics().useStep > 0;
    if (statistics != nullptr && hasPlayed && LevelKind::Current().IsStage())
        ++statistics->GetStageStatistics().QuitCount;
    if (GameState::Instance != nullptr) GameState::Instance->QuitGame();
}
