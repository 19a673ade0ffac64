#include "levelui/LevelLook.h"

#include "core/GameEnviroment.h"
#include "core/GlobalVars.h"
#include "core/RiddleFacts.h"
#include "core/StringHelper.h"
#include "engine/scene/Localization.h"
#include "events/FestivalManager.h"
#include "leveldata/CapsConfig.h"
#include "leveldata/FestivalFacts.h"
#include "rewards/UIGiftGuide.h"
#include "ui/UIWindowManager.h"

using engine::Localization::Get;

std::string LevelLook::Name() {
    constexpr int LevelsOfRiddle = 3;
    if (IsRiddle()) {
        const int level = std::max(RiddleFacts::Current().LevelId(), 1);
        return Get("RiddleLevel" + std::to_string((level - 1) % LevelsOfRiddle + 1));
    }
    if (const FestivalActivity* festival = FestivalManager::Playing())
        return engine::Localization::Format(Get("UILevel"), {std::to_string(festival->currentStageId)});
    const int stage = GlobalVars::CurStageNum;
    const bool isChinese = GameEnviroment::Instance().CurLanguage == Language::Chinese;
    return engine::Localization::Format(Get("UILevel"),
                                        {isChinese ? StringHelper::GetChineseNumber(stage) : std::to_string(stage)});
}

bool LevelLook::IsRiddle() {
    const TAppFlow flow = GlobalVars::CurAppFlow();
    return flow == TAppFlow::GameMode_Riddle || flow == TAppFlow::RiddleScreen;
}

bool LevelLook::IsHard() {
    return !IsRiddle() && FestivalManager::Playing() == nullptr &&
           CapsConfig::GetHardStage(GlobalVars::CurStageNum) != nullptr;
}

const char* LevelLook::TitleBoard() {
    if (const FestivalActivity* festival = FestivalManager::Playing()) return festival->TitleSprite();
    return IsHard() ? "title-difficult" : "BoardTitleLevel";
}

const char* LevelLook::Board() {
    return IsHard() && GameEnviroment::Instance().CurSkin == SkinName::Elmshade ? "BoardMain" : "BoardStart";
}

UIWindow* LevelLook::GiftGuide() {
    const bool isStage = !IsRiddle() && GlobalVars::CurStageNum > 0 && !FestivalFacts::Current().IsFestivalMode();
    return isStage && UIGiftGuide::IsRunning() ? UIWindowManager::Singleton->GetUIWindow<UIGiftGuide>() : nullptr;
}

void LevelLook::Decorate(engine::Object board, const std::string& riddleTemplate) {
    engine::Object decoration = board.Child(riddleTemplate);
    if (!decoration && IsRiddle()) decoration = UIWindowManager::Singleton->InstancePreb(riddleTemplate, board);
    if (decoration) decoration.SetActive(IsRiddle());
}
