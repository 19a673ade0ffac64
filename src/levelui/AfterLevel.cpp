/*
 * Books a finished level and then leads through the windows that follow it. BookAll changes the
 * player's records and returns what there is to show; Book turns that into a queue of steps, and
 * ShowNext runs one step at a time, called again as each window ends. Two stored stage numbers
 * remember a story and a reward not yet shown. They are set while booking and cleared when the
 * window's turn comes, so TellLate can make up for what was left.
 */
#include "levelui/AfterLevel.h"

#include "core/GameState.h"
#include "core/GlobalVars.h"
#include "core/Stored.h"
#include "core/Timer.h"
#include "economy/RewardGranter.h"
#include "leveldata/CapsConfig.h"
#include "levelui/UIRetry.h"
#include "modes/LevelBooking.h"
#include "play/GameLogic.h"
#include "play/LevelHead.h"
#include "play/LevelWindows.h"
#include "rewards/UIDevilRewards.h"
#include "rewards/UIPiggyEffect.h"
#include "tutorial/UIDialog.h"
#include "ui/HudManager.h"
#include "ui/UIWindowManager.h"

namespace {

template <typename Window>
Window& Get() {
    return *UIWindowManager::Singleton->GetUIWindow<Window>();
}

void PopUp(UIWindow& window) {
    GameState::Instance->PopUpWindow(&window);
}

// The stage whose story, and the hard one whose reward, the player is still to be shown; 0 for none.
Stored<int> s_untoldStory{"UntoldStory"}, s_untoldReward{"UntoldHardReward"};

// Of the counters, until that reward is shown.
std::shared_ptr<void> s_heldBack;

// What a won stage has brought beside the road.
struct Gains {
    bool HasNewBank = false;
    std::optional<PiggyManager::Win> ShownBank = {};  // the stars that fell into the bank, where they are to be seen
    const HardStage* Hard = nullptr;
};

// The booking changes what the questions are answered from, so they come first.
Gains BookAll(const LevelResult& result) {
    PiggyManager* const piggy = PiggyManager::Instance;
    if (piggy != nullptr) piggy->IsCanOpenPiggy();
    const LevelKind& kind = LevelKind::Current();
    // Only a won stage brings gains. Anything else is booked all the same, but leaves the stored
    // stage numbers as they are.
    if (!kind.IsStage() || !result.IsWon) {
        LevelBooking::Book(result);
        return {};
    }
    const bool hasBank = piggy != nullptr && piggy->IsPiggyOpen();
    // A bank counts as new only if none was open before. The hard reward belongs to a new stage
    // alone, so winning the stage again doesn't grant it twice.
    Gains gains{.HasNewBank = !hasBank && piggy != nullptr && piggy->GetOpenState(GlobalVars::CurStageNum),
                .Hard = kind.IsNew() ? CapsConfig::GetHardStage(kind.Number()) : nullptr};
    LevelBooking::Book(result);
    s_untoldStory = GlobalVars::CurStageNum;
    if (gains.Hard != nullptr) {
        s_untoldReward = GlobalVars::CurStageNum;
        RewardGranter::Grant(gains.Hard->Rewards, "HardLevel");
    }
    if (hasBank) {
        // Asked before the stars are added. They go into the bank either way; the answer only
        // decides whether their fall is shown.
        const bool isShown = piggy->IsWinShown();
        const PiggyManager::Win win = piggy->AddStars(result.Stars);
        if (isShown) gains.ShownBank = win;
    }
    return gains;
}

}  // namespace

void AfterLevel::BookLate(const LevelResult& result) {
    // The gains are dropped because no window follows here. The story and the reward stay noted in
    // the stored numbers for TellLate.
    BookAll(result);
}

void AfterLevel::HoldLateReward() {
    // The handle keeps the reward out of the counters for as long as it is held; TellLate lets go
    // of it.
    if (const HardStage* const hard = CapsConfig::GetHardStage(s_untoldReward))
        s_heldBack = HudManager::Current().HoldBack(hard->Rewards);
}

void AfterLevel::TellLate() {
    if (const int stage = s_untoldStory; stage != 0) {
        // Cleared before the dialog opens, so a story is tried once. If a dialog comes up, the
        // reward waits for the next call; if the stage has none, this call goes straight on to the
        // reward.
        s_untoldStory = 0;
        if (Get<UIDialog>().TriggerDialog(stage, DialogTriggerPos::StageEnd, {})) return Get<UIDialog>().PopUp(false);
    }
    if (s_untoldReward == 0) return;
    const HardStage* const hard = CapsConfig::GetHardStage(s_untoldReward);
    // The row is looked up before the number is cleared, and the counters are released before the
    // row is tested. So they don't stay held back when the table has no row for the stage.
    s_untoldReward = 0;
    s_heldBack.reset();
    if (hard == nullptr) return;
    Get<UIDevilRewards>().SetRewards(hard->Rewards, UIWindow::ClosePopUp);
    Get<UIDevilRewards>().PopUp(false);
}

LevelResult AfterLevel::Book(bool bShowReduceHeart) {
    const LevelResult result = GameLogic::Singleton->Result();
    const Gains gains = BookAll(result);
    // Drops steps left from an earlier level. The calls below fix the order of the windows: story,
    // new bank or falling stars, reward, and the result at the end.
    m_steps.clear();
    if (LevelKind::Current().IsStage() && result.IsWon) AddStory();
    if (gains.HasNewBank) AddNewBank();
    if (gains.ShownBank) AddStars(*gains.ShownBank);
    if (gains.Hard != nullptr) AddReward(gains.Hard->Rewards);
    AddResult(result, bShowReduceHeart);
    return result;
}

void AfterLevel::ShowNext() {
    if (m_steps.empty()) return;
    // The step is taken out of the queue before it runs, because it may lead back here at once and
    // would otherwise run again. The local copy keeps its captured values alive meanwhile.
    const Step step = std::move(m_steps.front());
    m_steps.pop_front();
    step();
}

void AfterLevel::AddStory() {
    m_steps.push_back([this] {
        // Cleared when the story starts and not when it is queued, so leaving the game earlier
        // still keeps it for the map.
        s_untoldStory = 0;
        m_windows.ShowStageEndStory(GlobalVars::CurStageNum, [this] { ShowNext(); });
    });
}

void AfterLevel::AddNewBank() {
    m_steps.push_back([this] {
        Get<UIPiggyEffect>().SetNewBank(Next());
        PopUp(Get<UIPiggyEffect>());
    });
}

void AfterLevel::AddStars(const PiggyManager::Win& win) {
    constexpr double HeadLeaves = 0.5;
    // The win is captured by value, since the reference leads into a local of Book that is gone
    // when the step runs.
    m_steps.push_back([this, win] {
        m_head.Show();
        Get<UIPiggyEffect>().SetWin(win, m_head, Tied([this] {
                                        m_head.Hide();
                                        // The next window waits until the head has had this time
                                        // to leave.
                                        Timer::AddDelayFunc(HeadLeaves, Next());
                                    }));
        PopUp(Get<UIPiggyEffect>());
    });
}

void AfterLevel::AddReward(const GameRewards& rewards) {
    // The window is filled now but opens only in its turn. The reward itself was already granted
    // in BookAll.
    Get<UIDevilRewards>().SetRewards(rewards, Next());
    m_steps.push_back([] {
        s_untoldReward = 0;
        PopUp(Get<UIDevilRewards>());
    });
}

void AfterLevel::AddResult(const LevelResult& result, bool bShowReduceHeart) {
    const LevelKind& kind = LevelKind::Current();
    const bool endedByItself =
        result.Reason == TGameFailReason::CanNotRestore || result.Reason == TGameFailReason::ScoreNotEnough;
    // A loss gets the result window if it came from one of the two reasons above or if this kind
    // of level shows losses. Any other loss leaves the level without a window, as the last step of
    // the queue.
    if (!result.IsWon && !endedByItself && !kind.HasResultOfLoss()) {
        m_steps.push_back([] { LevelKind::Current().Leave(true); });
        return;
    }
    Get<UIRetry>().SetResult(result, bShowReduceHeart);
    m_steps.push_back([] { PopUp(Get<UIRetry>()); });
}
