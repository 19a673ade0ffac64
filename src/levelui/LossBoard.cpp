/*
 * Fills the board of a lost level and then plays its animations, in two steps that belong
 * together. Show sets the still picture: the heart, a hint chosen from the state of the level, and
 * one slot for each target the level asks for. PlayEffects follows once the board is in place,
 * breaks the heart if one was lost and pops up the slots. Between the two, m_bShowReduceHeart and
 * collectcount carry what Show found, while the HUD shows a fake heart until the broken one has
 * been counted off.
 */
#include "levelui/LossBoard.h"

#include "anim/AgileManager.h"
#include "board/GameUitil.h"
#include "core/GlobalVars.h"
#include "core/PlayerFacts.h"
#include "core/StatisticsData.h"
#include "core/Timer.h"
#include "economy/GameUserItemManager.h"
#include "economy/HeartManager.h"
#include "engine/scene/Label.h"
#include "engine/scene/Localization.h"
#include "engine/scene/Sprite.h"
#include "engine/scene/Tween.h"
#include "leveldata/StageData.h"
#include "levelui/UIGameBottom.h"
#include "play/GameLogic.h"
#include "ui/HudManager.h"
#include "ui/UIWindowManager.h"

namespace {

// Where the targets stand, by their number.
constexpr std::array<float, 4> PlacesOnBoard[] = {{0}, {-60, 60}, {-100, 0, 100}, {-126, -40, 40, 126}};

// Sums the three items that are used before a level; without an item manager the sum is 0, which
// also rules out the hint about them.
int OwnedBoosters() {
    int count = 0;
    if (GameUserItemManager* items = GameUserItemManager::Instance)
        for (const PurchasedItem item : {PurchasedItem::ItemPreGame_AddBomb, PurchasedItem::ItemPreGame_AddEatColor,
                                         PurchasedItem::ItemPreGame_PlusStep})
            count += items->GetItemCount(item);
    return count;
}

// What would have helped most, as the key of a text.
const char* HintOf(const GameLogic& logic) {
    // The first case that fits wins, so the order is the priority: an unused free item beats
    // everything, and the cause of the loss is asked for last. In stage 20 with jelly to clear, a
    // bomb that went off still gives the ice hint; in stage 5 the same loss gives the basic one.
    constexpr int LastFirstStage = 6, LastIceStage = 40, FailuresForBoosters = 3;
    const StageData& level = *GlobalVars::CurStageData;
    const int stage = GlobalVars::CurStageNum;
    const StatisticsData* statistics = PlayerFacts::Current().Statistics();
    const TGameFailReason reason = logic.GetFailReason();
    const bool isBoosterLeft =
        logic.GetFreeItemCount > 0 && !UIWindowManager::Singleton->GetUIWindow<UIGameBottom>()->IsFreeItemUsed();
    if (isBoosterLeft) return "GameEndInfoItemBox";
    const bool isJellyLeft = logic.PlayingStageData.JellyCount > 0 && level.MinBeeCount == 0;
    if (stage > LastFirstStage && stage <= LastIceStage && isJellyLeft) return "GameEndInfoIceCorner";
    if (stage <= LastFirstStage) return "GameEndInfoBasic";
    if (OwnedBoosters() > 0 && statistics != nullptr && statistics->Stage.FaileCount >= FailuresForBoosters)
        return "GameEndInfoTryPreItem";
    if (reason == TGameFailReason::TimeBombIsBombed || reason == TGameFailReason::StepLimitAndTimeBombIsBombed)
        return "GameEndInfoTimeBomb";
    return "GameEndInfoDefault";
}

}  // namespace

LossBoard::LossBoard(engine::Object window) : m_board(window.Find("FailedBoard")) {
    for (int i = 0; i < 4; ++i) m_collectTargets[i].slot = m_board.Find("CollectItem" + std::to_string(i + 1));
}

void LossBoard::Show(bool isHeartLost) {
    m_bShowReduceHeart = isHeartLost;
    // The HUD keeps showing the lost heart until BreakHeart clears this flag, so the number
    // doesn't drop before the player sees the heart break.
    HudManager::Current().m_bShowFakeHeart = isHeartLost;
    // A level that was free has cost none.
    const bool wasFree = !HeartManager::IsHeartAtStake();
    // Three cases: a free level shows HeartLimit whole, a lost heart shows IconHeart whole until
    // PlayEffects, and otherwise the broken heart is there from the start.
    m_board.Get<engine::Sprite>("HeartFull")->SetSprite(wasFree ? "HeartLimit" : "IconHeart");
    m_board.Find("HeartFull").SetActive(isHeartLost || wasFree);
    m_board.Find("HeartBroken").SetActive(!isHeartLost && !wasFree);
    // An earlier loss may have left it active at the end of its flight.
    m_board.Find("HeartReduceSprite").SetActive(false);
    const GameLogic* logic = GameLogic::Singleton;
    m_board.Get<engine::Label>("EndInfomation")
        ->SetText(engine::Localization::Get(logic == nullptr ? "GameEndInfoDefault" : HintOf(*logic)));
    ShowMissedTargets();
}

// The targets can't be seen yet: each pops up once the board is there.
void LossBoard::ShowMissedTargets() {
    collectcount = 0;
    for (const Target& target : m_collectTargets) target.slot.SetActive(false);
    if (GlobalVars::CurStageData == nullptr || GameLogic::Singleton == nullptr) return;
    const StageData& level = *GlobalVars::CurStageData;
    for (int i = 0; i < 4; ++i) {
        const int wanted = level.CollectCount[i];
        if (wanted == 0) continue;
        // Used targets are packed to the front: wanted counts of 0, 12, 0, 5 fill slots 0 and 1,
        // which then stand at -60 and 60. From here on a slot's index is no longer the index in
        // the level data.
        Target& target = m_collectTargets[collectcount++];
        // More can be collected than was asked for, so the number is capped: 15 of 12 counts as 12
        // and is complete, 7 of 12 shows "7/12" and is missed.
        const int collected = std::min(wanted, GameLogic::Singleton->PlayingStageData.CollectCount[i]);
        target.isMissed = collected < wanted;
        target.slot.Get<engine::Sprite>("CollectIcon")
            ->SetSprite(GameUitil::CollectColorToIcon(level.CollectColors[i], false));
        target.slot.Get<engine::Label>("CollectDrawer")
            ->SetText(std::to_string(collected) + "/" + std::to_string(wanted));
        target.slot.Find("CollectDrawer").SetActive(target.isMissed);
        target.slot.Find("Complete").SetActive(!target.isMissed);
    }
    // With no targets the loop doesn't run, so the index collectcount - 1 is never -1.
    for (int i = 0; i < collectcount; ++i)
        m_collectTargets[i].slot.SetLocalPosition({PlacesOnBoard[collectcount - 1][i], 0});
}

void LossBoard::PlayEffects() {
    // The flag is taken as it is read, so a second call without a new Show doesn't break the heart
    // again.
    if (std::exchange(m_bShowReduceHeart, false)) BreakHeart();
    for (int i = 0; i < collectcount; ++i) {
        const Target& target = m_collectTargets[i];
        // The label is chosen now and captured by value; for a target that was met it is an empty
        // object, and the second animation is left out.
        AgileManager::Mode2("UICollectTarget", target.slot)
            ->OnAllComplete([label = target.isMissed ? target.slot.Find("CollectDrawer") : engine::Object()] {
                if (label) AgileManager::Mode2("UICollectTargetFaile", label)->Play();
            })
            .Play();
    }
}

// The heart breaks, and the lost one goes to the display, which then counts it off.
void LossBoard::BreakHeart() const {
    constexpr double CountedOff = 0.7;
    m_board.Find("HeartFull").SetActive(false);
    AgileManager::Mode2("HeartShake", m_board.Find("HeartBroken"))->Play();
    // Set up before the check below, so the HUD returns to the true count even if it has no heart
    // button to fly to.
    Timer::AddDelayFunc(CountedOff, [] { HudManager::Current().m_bShowFakeHeart = false; });
    const engine::Object counter = HudManager::Current().GetHudTransform("HeartBtn");
    if (!counter) return;
    const auto lost = m_board.Get<engine::TweenPosition>("HeartReduceSprite");
    // The tween works in the local space of the sprite's parent, so the counter's world position
    // is converted first.
    lost->To = lost->Owner().Parent().ToLocal(counter.Position());
    lost->Owner().SetActive(true);
    for (const auto& tween : lost->Owner().GetAll<engine::Tween>()) tween->Restart();
}
