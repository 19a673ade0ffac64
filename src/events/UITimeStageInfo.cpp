/*
 * Shows the rewards of one target stage and lets the player step to its neighbours. RefreshRewards
 * does the drawing: it finds the stage among the targets, remembers its index and sets slots,
 * texts and buttons by whether the reward was taken. Step goes through it as well, and its two
 * static helpers also serve UITimeStage.
 */
#include "events/UITimeStageInfo.h"

#include <algorithm>
#include <array>

#include "core/GA.h"
#include "core/GlobalVars.h"
#include "engine/scene/Button.h"
#include "engine/scene/Label.h"
#include "engine/scene/Localization.h"
#include "events/TimeStageManager.h"
#include "rewards/RefreshReward.h"
#include "ui/CountDownLabel.h"

namespace {

constexpr size_t Slots = 4;

using Target = TimeStageManager::TimeStage;

const std::vector<Target>& Targets() {
    return TimeStageManager::Instance->TargetStages();
}

}  // namespace

engine::TimeSpan UITimeStageInfo::TimeLeft() {
    // Becomes negative after the end, so callers compare with zero. The manager must exist.
    return TimeStageManager::Instance->EndTime() - GlobalVars::TimeNow();
}

void UITimeStageInfo::PlaceRow(engine::Object window, size_t rewards) {
    // The index is the number of rewards: three move the row to -80, and more than four are placed
    // like four.
    constexpr std::array<float, Slots + 1> Places{0, 0, -40, -80, -125};
    window.Find("RewardBoards").SetLocalX(Places[std::min(rewards, Slots)]);
}

void UITimeStageInfo::OnCreate() {
    UIWindow::OnCreate();
    GetChildComponent<CountDownLabel>("Time")->Show(TimeLeft);
    for (const char* button : {"PlayBtn", "CloseBtn"}) AddButtonClick(button, [this] { Close(); });
    AddButtonClick("LeftBtn", [this] { Step(-1); });
    AddButtonClick("RightBtn", [this] { Step(1); });
    // Never enabled in this window, so it serves as a sign that the reward was taken.
    GetChildComponent<engine::Button>("CollectedBtn")->SetEnabled(false);
}

void UITimeStageInfo::OnShow() {
    UIWindow::OnShow();
    // A step of 0 draws the same target again, which picks up a reward taken since the last
    // showing.
    Step(0);
    GA::LogEvent("TimeStage:MapClick");
}

void UITimeStageInfo::Step(int by) {
    // From index 0 a step of -1 wraps to a huge number, so the one comparison below covers both
    // ends.
    const auto next = static_cast<size_t>(m_currentIndex + by);
    if (next < Targets().size()) RefreshRewards(Targets()[next].Stage);
}

void UITimeStageInfo::RefreshRewards(int stage) {
    const auto target = std::ranges::find(Targets(), stage, &Target::Stage);
    // A stage that is no target leaves the window as it was.
    if (target == Targets().end()) return;
    m_currentIndex = static_cast<int>(target - Targets().begin());
    const bool isTaken = m_currentIndex <= TimeStageManager::Instance->RewardIndex();
    const auto& rewards = target->Rewards.Items;
    PlaceRow(mUIObject, rewards.size());
    for (size_t i = 0; i < Slots; ++i) {
        const engine::Object slot = mUIObject.Find("Reward" + std::to_string(i + 1));
        slot.SetActive(i < rewards.size());
        if (i >= rewards.size()) continue;
        RefreshReward(slot, rewards[i]);
        slot.Find("CountLabel").SetActive(!isTaken);
        slot.Find("State").SetActive(isTaken);
    }
    GetChildComponent<engine::Label>("RewardInfo")
        ->SetText(engine::Localization::Get("UITimeStageNoPass", {std::to_string(stage)}));
    for (const char* part : {"RewardInfo", "PlayBtn"}) mUIObject.Find(part).SetActive(!isTaken);
    mUIObject.Find("CollectedBtn").SetActive(isTaken);
    GetChildComponent<engine::Button>("LeftBtn")->SetEnabled(m_currentIndex > 0);
    GetChildComponent<engine::Button>("RightBtn")->SetEnabled(m_currentIndex + 1 < static_cast<int>(Targets().size()));
}
