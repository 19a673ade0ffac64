#include "levelui/AfterLevel.h"

#include "core/GameState.h"
#include "core/GlobalVars.h"
#include "core/Timer.h"
#include "leveldata/CapsConfig.h"
#include "levelui/UIRetry.h"
#include "modes/LevelBooking.h"
#include "play/GameLogic.h"
#include "play/LevelHead.h"
#include "play/LevelWindows.h"
#include "profile/LocalUser.h"
#include "rewards/PiggyManager.h"
#include "rewards/UIDevilRewards.h"
#include "rewards/UIPiggyEffect.h"
#include "ui/UIWindowManager.h"

namespace {

template <typename Window>
Window& Get() {
    return *UIWindowManager::Singleton->GetUIWindow<Window>();
}

void PopUp(UIWindow& window) {
    GameState::Instance->PopUpWindow(&window);
}

// The row of a hard stage that was never won.
const HardStage* NewHardStage() {
    const LocalUser& user = LocalUser::Current;
    const int stage = GlobalVars::CurStageNum;
    const bool isNew = user.StageAvailableCount == stage && user.FinishedStageCount < stage;
    return isNew ? CapsConfig::GetHardStage(stage) : nullptr;
}

}  // namespace

// The booking changes what the questions are answered from, so they come first.
LevelResult AfterLevel::Book(bool bShowReduceHeart) {
    PiggyManager* const piggy = PiggyManager::Instance;
    const bool isStage = LevelKind::Current().IsStage();
    if (piggy != nullptr) piggy->IsCanOpenPiggy();
    const bool hasBank = isStage && piggy != nullptr && piggy->IsPiggyOpen();
    const bool bringsBank = isStage && piggy != nullptr && piggy->GetOpenState(GlobalVars::CurStageNum);
    const HardStage* const hard = isStage ? NewHardStage() : nullptr;
    const LevelResult result = GameLogic::Singleton->Result();
    LevelBooking::Book(result);

    m_steps.clear();
    if (isStage && result.IsWon) {
        AddStory();
        if (hasBank || bringsBank) AddPiggy(hasBank, result.Stars);
        if (hard != nullptr) AddReward(hard->Rewards);
    }
    AddResult(result, bShowReduceHeart);
    return result;
}

void AfterLevel::ShowNext() {
    if (m_steps.empty()) return;
    const Step step = std::move(m_steps.front());
    m_steps.pop_front();
    step();
}

void AfterLevel::AddStory() {
    m_steps.push_back([this] { m_windows.ShowStageEndStory(GlobalVars::CurStageNum, [this] { ShowNext(); }); });
}

void AfterLevel::AddPiggy(bool hasBank, int stars) {
    constexpr double HeadLeaves = 0.5;
    if (!hasBank) {
        m_steps.push_back([this] {
            Get<UIPiggyEffect>().SetNewBank(Next());
            PopUp(Get<UIPiggyEffect>());
        });
        return;
    }
    const bool isShown = PiggyManager::Instance->IsWinShown();
    const PiggyManager::Win win = PiggyManager::Instance->AddStars(stars);
    if (!isShown) return;
    m_steps.push_back([this, win] {
        m_head.Show();
        Get<UIPiggyEffect>().SetWin(win, m_head, Tied([this] {
                                        m_head.Hide();
                                        Timer::AddDelayFunc(HeadLeaves, Next());
                                    }));
        PopUp(Get<UIPiggyEffect>());
    });
}

void AfterLevel::AddReward(const GameRewards& rewards) {
    Get<UIDevilRewards>().Grant(rewards, Next());
    m_steps.push_back([] { PopUp(Get<UIDevilRewards>()); });
}

void AfterLevel::AddResult(const LevelResult& result, bool bShowReduceHeart) {
    const LevelKind& kind = LevelKind::Current();
    const bool endedByItself =
        result.Reason == TGameFailReason::CanNotRestore || result.Reason == TGameFailReason::ScoreNotEnough;
    if (!result.IsWon && !endedByItself && !kind.HasResultOfLoss()) {
        m_steps.push_back([] { LevelKind::Current().Leave(true); });
        return;
    }
    Get<UIRetry>().SetResult(result, bShowReduceHeart);
    m_steps.push_back([] { PopUp(Get<UIRetry>()); });
}
