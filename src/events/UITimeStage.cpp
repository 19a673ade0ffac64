/*
 * Runs the panel with the three boxes of the timed event. OnShow works out whether a reward waits
 * and hides the parts, and when the opening effect is over the boxes are played in, after an
 * introduction the first time. A waiting box opens its rewards page by itself, while other boxes
 * need a tap; the page then ends with either the collect or the close button. Three fields steer
 * this: m_collectReward, m_currentIndex and the mask, which blocks taps on the boxes while it is
 * active. Effects outlast the window, so late callbacks check IsBoxShown or Visible first.
 */
#include "events/UITimeStage.h"

#include "anim/AgileManager.h"
#include "core/BackEnd.h"
#include "core/GA.h"
#include "core/Timer.h"
#include "core/TitleTraits.h"
#include "engine/scene/Localization.h"
#include "events/TimeStageManager.h"
#include "events/UITimeStageInfo.h"
#include "map/MapController.h"
#include "map/MapWindows.h"
#include "profile/LocalUser.h"
#include "rewards/RefreshReward.h"
#include "ui/CountDownLabel.h"
#include "ui/HudManager.h"
#include "ui/LowerPanel.h"
#include "ui/PartName.h"
#include "ui/RewardPicture.h"

namespace {

constexpr float Interval = 0.2f;  // between two boxes
constexpr double StagesDelay = 1;

TimeStageManager& Event() {
    return *TimeStageManager::Instance;
}

}  // namespace

bool UITimeStage::IsDue() {
    // Offline the panel needs 31 available stages, otherwise 30.
    const int firstStage = BackEnd::Current().CurrLoginState() == KiiLoginState::OffLine ? 31 : 30;
    // The null check must come before Event(), which dereferences the instance.
    return TimeStageManager::Instance != nullptr && Event().Active() &&
           LocalUser::Current.StageAvailableCount >= firstStage;
}

void UITimeStage::ReportPlay() {
    constexpr int FirstStage = 30;
    // With 29 available stages nothing is logged; from 30 on the first event is logged even when
    // no timed event runs.
    if (LocalUser::Current.StageAvailableCount < FirstStage) return;
    GA::LogEvent("TimeStage:PlayStage");
    if (TimeStageManager::Instance != nullptr && Event().Active()) GA::LogEvent("TimeStage:PlayStage2");
}

void UITimeStage::OnCreate() {
    UIWindow::OnCreate();
    for (int i = 0; i < 3; ++i) {
        const engine::Object stage = mUIObject.Find(PartName("Stage", i));
        // The opened box carries the name of the closed one with "_1" added, so both must exist in
        // the layout for each of the three indexes.
        m_boxes[i] = {mUIObject.Find(PartName("Box", i)),
                      mUIObject.Find(PartName("Box", i) + "_1"),
                      stage.Find("StageInfo"),
                      stage.Find("State"),
                      stage.Get<engine::Label>("StageInfo/StageNum"),
                      GetChildComponent<engine::TweenScale>(PartName("Box", i))};
        AddButtonClick(PartName("Box", i), [this, i] { OnBoxClick(i); });
    }
    for (int i = 0; i < 4; ++i) m_rewardItems[i] = mUIObject.Find(PartName("Reward", i));
    m_mask = mUIObject.Find("Mask");
    m_alpha = GetChildComponent<engine::TweenAlpha>("Dark");
    AddButtonClick("BtnClose", [this] { ClosePage(); });
    AddButtonClick("BtCollect", [this] { OnCollectRewards(); });
    AddButtonClick("BtnHowToPlay", [this] { ShowHowToPlay(); });
    AddButtonClick("BtnRankBottom", [] { LowerPanel::Current().ShowRanks(); });
}

void UITimeStage::OnShow() {
    UIWindow::OnShow();
    m_alpha->Owner().SetActive(false);
    // RewardIndex is the last box that was taken, and boxes are taken one after the other. With
    // RewardIndex 0 and FinishedStageIndex 2, box 1 is offered now and box 2 has to wait for its
    // turn.
    const int next = Event().RewardIndex() + 1;
    if (Event().FinishedStageIndex() >= next) {
        m_collectReward = true;
        m_currentIndex = next;
    }
    // While a reward waits the mask is up from the start, so no tap on another box can change
    // m_currentIndex before it is collected.
    m_mask.SetActive(m_collectReward);
    for (int i = 0; i < 3; ++i) {
        const Box& box = m_boxes[i];
        // The parts start hidden because PlayBox and ShowStagesAhead switch them on with their
        // effects; ShowStagesAhead also tells by an inactive stageInfo which boxes are still to be
        // done.
        for (const engine::Object& part : {box.closed, box.opened, box.stageInfo, box.state}) part.SetActive(false);
        box.pulse->Stop();
        box.closed.SetLocalScale(1);
        // PlayBox may have hidden the number of a finished stage in an earlier showing.
        box.stage->Owner().SetActive(true);
        box.stage->SetText(Event().TargetStages().at(static_cast<size_t>(i)).Stage);
    }
    mUIObject.Find("BtnRankBottom").SetActive(BackEnd::Current().CurrLoginState() != KiiLoginState::OffLine);
    GetChildComponent<CountDownLabel>("Time")->Show(UITimeStageInfo::TimeLeft);
    // On the first activation the time stays hidden here, as ShowFirstTime brings it in with an
    // effect of its own.
    mUIObject.Find("TimeImg").SetActive(!Event().FirstActivite && UITimeStageInfo::TimeLeft() > engine::TimeSpan());
    m_openBackKey = !Event().FirstActivite;
    // Stays disabled until ShowStagesAhead has shown the stage numbers.
    GetChildComponent<engine::Button>("BtnHowToPlay")->SetEnabled(false);
}

void UITimeStage::OnShowEffectPlayOver() {
    UIWindow::OnShowEffectPlayOver();
    // Clears the flag so that the introduction plays once. OnShow reads the same flag and has to
    // run before this.
    if (std::exchange(Event().FirstActivite, false))
        ShowFirstTime();
    else
        PlayBoxAnim();
}

void UITimeStage::ShowFirstTime() {
    const engine::Object time = mUIObject.Find("TimeImg");
    time.SetActive(true);
    AgileManager::Mode2("ShowTimeBoxTime", time)
        ->OnAllComplete(Tied([this, time] {
            AgileManager::Mode2("ShowBoxTimeScale", time)
                ->OnAllComplete(Tied([this] {
                    m_openBackKey = true;
                    PlayBoxAnim();
                }))
                .Play();
        }))
        .Play();
}

void UITimeStage::PlayBoxAnim() {
    for (int i = 0; i < 3; ++i) PlayBox(i);
    // The boxes come in 0.2 seconds apart, and the numbers of the closed ones follow after a
    // second, or without a wait once StageClear is set.
    Timer::AddDelayFunc(Event().StageClear ? 0 : StagesDelay, Tied([this] { ShowStagesAhead(); }));
}

// Open where its reward was taken, or is to be taken now.
void UITimeStage::PlayBox(int index) {
    const Box& box = m_boxes[index];
    // With RewardIndex 0 and box 1 waiting, box 0 is taken, box 1 is next and both show as opened,
    // while box 2 stays closed and pulses.
    const bool isTaken = index <= Event().RewardIndex();
    const bool isNext = m_collectReward && index == m_currentIndex;
    const float delay = Interval * static_cast<float>(index);
    const engine::Object shown = isTaken || isNext ? box.opened : box.closed;
    shown.SetActive(true);
    if (!isTaken && !isNext) {
        AgileManager::Mode2("ShowTimeBox", shown)->Dely(delay).OnAllComplete([box] { box.pulse->Restart(); }).Play();
        return;
    }
    AgileManager::Mode2("TimeBoxFinished", shown)
        ->Dely(delay)
        .OnAllComplete(Tied([this, isNext] {
            // Only the waiting box leads on to its rewards. OnHide sets the index to -1, so a
            // window that has gone in the meantime doesn't open the page.
            if (isNext && IsBoxShown()) ShowRewardsInfo();
        }))
        .Play();
    box.state.SetActive(true);
    box.stageInfo.SetActive(true);
    if (TitleTraits::Current().HidesFinishedTimeStage) box.stage->Owner().SetActive(false);
    AgileManager::Mode2("TimeBoxFinished", box.state)->Dely(delay).Play();
}

void UITimeStage::ShowStagesAhead() {
    // The delay may end after the panel was hidden.
    if (!Visible()) return;
    for (const Box& box : m_boxes) {
        if (box.stageInfo.IsActive()) continue;
        box.stageInfo.SetActive(true);
        AgileManager::Mode2("ShowTimeBoxStageAlpha", box.stageInfo)->Play();
    }
    GetChildComponent<engine::Button>("BtnHowToPlay")->SetEnabled(true);
}

void UITimeStage::OnBoxClick(int index) {
    if (m_mask.IsActive()) return;
    // The mask is down here, so no reward waits and the page will end with the close button.
    m_currentIndex = index;
    ShowRewardsInfo();
    GA::LogEvent("TimeStage:StageClick");
}

// One of the two pages comes up with the overlay.
void UITimeStage::ShowPage(const char* page) {
    for (const std::string_view each : {"Main", "HowToPlay"}) mUIObject.Find(each).SetActive(each == page);
    for (const char* part : {"BtCollect", "BtnClose", "lblAlert", "HowToPlayTips"})
        mUIObject.Find(part).SetActive(false);
    for (const engine::Object& slot : m_rewardItems) slot.SetActive(false);
    m_mask.SetActive(true);
    m_alpha->Owner().SetActive(true);
}

void UITimeStage::AfterFade(void (UITimeStage::*next)()) {
    // ClosePage uses the same tween with another handler, so each use sets its own before it
    // starts the tween.
    m_alpha->SetFinished(Tied([this, next] { (this->*next)(); }));
    m_alpha->Restart();
}

void UITimeStage::ShowRewardsInfo() {
    ShowPage("Main");
    AfterFade(&UITimeStage::FlyRewards);
}

void UITimeStage::FlyRewards() {
    // The window may have been hidden during the fade; an index of -1 would make the lookup below
    // throw.
    if (!IsBoxShown()) return;
    const TimeStageManager::TimeStage& target = Event().TargetStages().at(static_cast<size_t>(m_currentIndex));
    const auto& rewards = target.Rewards.Items;
    UITimeStageInfo::PlaceRow(mUIObject, rewards.size());
    GetChildComponent<engine::Label>("lblAlert")
        ->SetText(engine::Localization::Get(m_collectReward ? "UITimeStagePass" : "UITimeStageNoPass",
                                            {std::to_string(target.Stage)}));
    float last = 0;
    // There are four slots, so rewards beyond the fourth are not shown.
    for (size_t i = 0; i < std::min(rewards.size(), m_rewardItems.size()); ++i) {
        const engine::Object slot = m_rewardItems[i];
        RefreshReward(slot, rewards[i]);
        const auto flight = AgileManager::Mode1("TimeStageBoxRewardShow" + std::to_string(m_currentIndex));
        flight->Image(AgileAtlas::UISingle, RewardPicture::Of(rewards[i]))
            .FromTo(m_boxes[m_currentIndex].closed.Position(), slot.Position())
            .Dely(Interval * static_cast<float>(i))
            .OnAllComplete(Tied([this, slot] {
                slot.SetActive(true);
                mUIObject.Find("lblAlert").SetActive(true);
            }));
        // The collect button waits as long as the last flight reports; without rewards the delay
        // stays 0.
        last = flight->GetDuration();
        flight->Play();
    }
    // A waiting reward gets no close button here, so the page leads on through collecting.
    if (m_collectReward)
        OfferToTake(last);
    else
        mUIObject.Find("BtnClose").SetActive(true);
}

void UITimeStage::OfferToTake(float delay) {
    HudManager::Current().SetShowItem({.bShowCoins = true, .bShowCampaionPoint = true});
    const engine::Object button = mUIObject.Find("BtCollect");
    button.SetActive(true);
    button.Get<engine::Button>()->SetEnabled(true);
    AgileManager::Mode2("TimeBoxShowCollectBtn", button)->Dely(delay).Play();
}

void UITimeStage::OnCollectRewards() {
    // Just the box after the last one taken can be collected, which keeps the order of the boxes.
    if (!m_collectReward || m_currentIndex != Event().RewardIndex() + 1) return;
    GetChildComponent<engine::Button>("BtCollect")->SetEnabled(false);
    const std::vector<engine::Object> slots(m_rewardItems.begin(), m_rewardItems.end());
    // If CollectRewards returns false, the page is finished right here instead of through the
    // callback.
    if (!Event().CollectRewards(slots, Tied([this] { OnCollected(); }))) OnCollected();
}

void UITimeStage::OnCollected() {
    if (!IsBoxShown()) return;
    HudManager::Current().HideAllItem(false);
    const int stage = Event().TargetStages().at(static_cast<size_t>(m_currentIndex)).Stage;
    // From here on HasEnded depends on the event alone; until now the waiting reward kept the
    // panel from ending.
    m_collectReward = false;
    ClosePage();
    if (MapController::Instance != nullptr) MapController::Instance->RefreshStage(stage);
    // Three ways lead on: another reward waits and the panel comes in again, the event goes on and
    // the panel stays, or all is over and the ranks take the place below.
    if (Event().CanCollect()) return OpenNextBox();
    if (!Event().StageClear && Event().Active()) return;
    Event().CloseTimeStage();
    LowerPanel::Current().ShowRanks();
}

// The panel comes in anew, unless the player has left meanwhile.
void UITimeStage::OpenNextBox() {
    // Showing the window again runs OnShow, which finds the next box. The panel belongs below
    // UIStageInfo, so it returns only while that one is visible.
    HideWindow(Tied([this] {
        if (MapWindows::IsVisible("UIStageInfo")) ShowWindow();
    }));
}

void UITimeStage::ShowHowToPlay() {
    if (m_mask.IsActive()) return;
    ShowPage("HowToPlay");
    const engine::Object npc = mUIObject.Find("Npc");
    npc.SetActive(false);
    // The close button and the figure wait for the overlay, and the tips start typing when the
    // figure's effect is complete.
    m_alpha->SetFinished(Tied([this, npc] {
        mUIObject.Find("BtnClose").SetActive(true);
        npc.SetActive(true);
        AgileManager::Mode2("TimeStageNpc", npc)
            ->OnAllComplete(Tied([this] {
                const engine::Object tips = mUIObject.Find("HowToPlayTips");
                tips.SetActive(true);
                tips.Get<engine::Typewriter>()->Restart();
            }))
            .Play();
    }));
    m_alpha->Restart();
}

void UITimeStage::ClosePage() {
    // The overlay must stay active until it has faded back, while the pages vanish and the mask
    // lifts at once.
    m_alpha->SetFinished([overlay = m_alpha->Owner()] { overlay.SetActive(false); });
    m_alpha->PlayReverse();
    for (const char* page : {"Main", "HowToPlay"}) mUIObject.Find(page).SetActive(false);
    m_mask.SetActive(false);
}

bool UITimeStage::HasEnded() {
    return !m_collectReward && !Event().Active();
}

void UITimeStage::OnHide() {
    UIWindow::OnHide();
    m_collectReward = false;
    // Makes IsBoxShown false, which stops the callbacks of effects that are still running.
    m_currentIndex = -1;
    m_mask.SetActive(false);
}
