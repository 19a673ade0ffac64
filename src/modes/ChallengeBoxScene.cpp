/*
 * Runs the reward boxes on the challenge's map window, from the row of buttons to the claim.
 * ShowRewards keeps a won reward in m_rewards and moves its box to the middle; a tap there opens
 * it, the panel lists the contents, and the claim lets them fly. An empty m_rewards means that
 * nothing is waiting, and the same panel then serves as a preview of a box. Refresh puts
 * everything back to the start and drops a waiting reward.
 */
#include "modes/ChallengeBoxScene.h"

#include "anim/AgileManager.h"
#include "core/GameAudio.h"
#include "core/GameEnviroment.h"
#include "engine/scene/Layout.h"
#include "engine/scene/Localization.h"
#include "engine/scene/Sprite.h"
#include "engine/scene/Tween.h"
#include "events/EventRewards.h"
#include "modes/ChallengeBoxes.h"
#include "modes/ChallengeManager.h"
#include "ui/CountDownLabel.h"
#include "ui/HudManager.h"
#include "ui/UIWindow.h"

namespace {

constexpr int Boxes = std::size(ChallengeBoxes::Levels);
// How many places the preview shows for each box, in the order of ChallengeBoxes::Levels; a new
// level there needs an entry here.
constexpr int Slots[Boxes] = {2, 4};

std::string PictureOf(int box) {
    // The pictures count from 2 and the buttons from 1: box 0 has TimeStage_Box2 and
    // ButtonReward1. An ending of _1 marks the taken state.
    return "TimeStage_Box" + std::to_string(box + 2);
}

}  // namespace

ChallengeBoxScene::ChallengeBoxScene(const UIWindow& map)
    : m_map(map.mUIObject),
      m_mask(m_map.Find("Mask")),
      m_rewardPanel(m_map.Find("RewardPanel")),
      m_tweenPanel(m_map.Find("TweenPanel")),
      m_buttonOpen(map.GetChildComponent<engine::Button>("ButtonRewardOpen")) {
    map.GetChildComponent<CountDownLabel>("TimeTxt")->Show(ChallengeManager::TimeLeft);
    for (int box = 0; box < Boxes; ++box)
        m_map.Get<engine::Button>("ButtonReward" + std::to_string(box + 1))->SetClick([this, box] {
            RefreshRewards(box);
        });
    m_map.Get<engine::Button>("ButtonGet")->SetClick([this] { OnClickClaim(); });
}

bool ChallengeBoxScene::HasBoxes() {
    return GameEnviroment::Instance().UseNewChallenge;
}

void ChallengeBoxScene::Refresh(int due) {
    // Callbacks of a box that is still moving or opening find this empty and stop.
    m_rewards = {};
    m_map.Find("NewRewardBoard").SetActive(HasBoxes());
    for (const engine::Object object : {m_mask, m_rewardPanel, m_buttonOpen->Owner()}) object.SetActive(false);
    if (!HasBoxes()) return;
    for (int box = 0; box < Boxes; ++box) {
        const int ofLevel = ChallengeBoxes::Levels[box];
        // A value other than 0 stands for a box that has been taken, whatever the name of the
        // field suggests.
        const bool isTaken =
            ChallengeManager::Instance->CanGetChallengeRewardLevelToday[static_cast<size_t>(ofLevel)] != 0;
        // The box of the level that is due still looks closed, even if it is recorded as taken, so
        // that ShowRewards can open it before the player's eyes.
        RefreshRewardButton(box, isTaken && ofLevel != due);
    }
}

void ChallengeBoxScene::RefreshRewardButton(int box, bool isTaken) const {
    const auto button = m_map.Get<engine::Button>("ButtonReward" + std::to_string(box + 1));
    button->Owner().SetActive(true);
    button->SetSprites(PictureOf(box) + (isTaken ? "_1" : ""));
    button->SetEnabled(!isTaken);
    // The scale tween runs on boxes that can still be won and rests on taken ones.
    button->Owner().Get<engine::TweenScale>()->SetEnabled(!isTaken);
}

void ChallengeBoxScene::ShowRewards(int level, const GameRewards& rewards) {
    const int box = ChallengeBoxes::BoxOf(level);
    // Levels without a box and empty rewards end here, before the mask covers the map.
    if (box < 0 || rewards.Items.empty()) return;
    m_rewards = rewards;
    m_mask.SetActive(true);
    const engine::Object button = m_map.Find("ButtonReward" + std::to_string(box + 1));
    // The real button hides while its picture travels to the middle; Open brings it back in the
    // taken state.
    button.SetActive(false);
    AgileManager::Mode1("ChallengeRewardMove")
        ->Image(AgileAtlas::UIActivity, PictureOf(box))
        .FromTo(button.Position(), m_buttonOpen->Owner().Position())
        .OnAllComplete(Tied([this, box] { WaitForTap(box); }))
        .Play();
}

void ChallengeBoxScene::WaitForTap(int box) {
    // Refresh may have dropped the reward during the move, and then no box may appear in the
    // middle.
    if (m_rewards.Items.empty()) return;
    m_buttonOpen->SetSprites(PictureOf(box));
    m_buttonOpen->SetClick([this, box] { Open(box); });
    m_buttonOpen->SetEnabled(true);
    m_buttonOpen->Owner().SetActive(true);
}

void ChallengeBoxScene::Open(int box) {
    // Disabled at once, so a second tap cannot start the opening again.
    m_buttonOpen->SetEnabled(false);
    GameAudio::PlaySound("Present");
    AgileManager::Mode2("ChallengeGift", m_buttonOpen->Owner())
        ->OnAllComplete(Tied([this, box] {
            if (m_rewards.Items.empty()) return;
            // Asked for before the panel comes up, so hearts and the main menu are there by the
            // claim; OnClickClaim sends them away after the flight.
            HudManager::Current().SetShowItem({.bShowHeart = true, .bShowMainMenu = true});
            m_buttonOpen->Owner().SetActive(false);
            RefreshRewardButton(box, true);
            RefreshRewards(box);
        }))
        .Play();
}

// With a waiting reward it lists the items and offers the claim. Without one it fills the places
// of the box with a placeholder picture, two for box 0 and four for box 1, and the button says OK.
void ChallengeBoxScene::RefreshRewards(int box) {
    using engine::Localization::Get;
    const bool isOpen = !m_rewards.Items.empty();
    m_mask.SetActive(true);
    m_rewardPanel.SetActive(true);
    EventRewards::Show(m_rewardPanel, m_rewards);
    for (int i = 0; !isOpen && i < Slots[box]; ++i) {
        const engine::Object slot = m_rewardPanel.Find("Item" + std::to_string(i + 1));
        slot.SetActive(true);
        slot.Get<engine::Sprite>("Icon")->SetSprite("BoxNoItem");
        slot.Get<engine::Label>("Label")->SetText("");
        slot.Find("SpriteLimit").SetActive(false);
    }
    // The places that are active may have changed, so the grid is laid out after they are set.
    m_rewardPanel.Get<engine::Grid>("Table")->Reposition();
    m_rewardPanel.Get<engine::Label>("LabelGet")->SetText(Get(isOpen ? "Claim" : "OK"));
    m_rewardPanel.Get<engine::Button>("ButtonGet")->SetEnabled(true);
    m_tweenPanel.Get<engine::TweenScale>()->Restart();
}

void ChallengeBoxScene::OnClickClaim() {
    // In the preview the button just closes the panel.
    if (m_rewards.Items.empty()) return ClosePanel();
    m_rewardPanel.Get<engine::Button>("ButtonGet")->SetEnabled(false);
    // The reward is taken out of the member before it flies, so it cannot be claimed twice, and
    // ClosePanel finds nothing waiting at the end.
    EventRewards::Fly(m_rewardPanel, std::exchange(m_rewards, {}), Tied([this] {
                          HudManager::Current().HideAllItem(false);
                          ClosePanel();
                      }));
}

void ChallengeBoxScene::ClosePanel() {
    // A reward that is still unclaimed keeps the panel and the mask open.
    if (!m_rewards.Items.empty()) return;
    m_rewardPanel.SetActive(false);
    m_mask.SetActive(false);
}
