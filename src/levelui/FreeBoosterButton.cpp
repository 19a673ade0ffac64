/*
 * Offers one of two boosters for a watched video while no move has been made. Prepare hides the
 * button and settles the booster, and RefreshVideoADBtn slides it in. If no video can play yet,
 * Update asks again frame by frame until one can or Hide ends the wait.
 */
#include "levelui/FreeBoosterButton.h"

#include "core/GA.h"
#include "core/GlobalVars.h"
#include "engine/scene/Button.h"
#include "leveldata/CapsConfig.h"
#include "play/GameLogic.h"
#include "play/StartBoosters.h"
#include "ui/UIWindowManager.h"

FreeBoosterButton::FreeBoosterButton(UIWindow& head)
    : m_tween(head.GetChildComponent<engine::TweenPosition>("VideoADBtn")),
      m_video({.Placement = PlacementID::freeGame, .Reward = [this] { GiveBooster(); }}, &head) {
    m_tween->Owner().Get<engine::Button>()->SetClick(Tied([this] { m_video.Tap(); }));
}

void FreeBoosterButton::Prepare() {
    m_tween->Owner().SetActive(false);
    if (m_adsItem == PurchasedItem::None)
        m_adsItem = GlobalVars::Seed.Next(0, 2) == 1 ? PurchasedItem::ItemPreGame_AddEatColor
                                                     : PurchasedItem::ItemPreGame_AddBomb;
    // The replacement is kept in the member, so a drawn rainbow that this stage doesn't allow
    // stays a bomb for later stages too.
    if (!CapsConfig::AllowsBooster(m_adsItem, GlobalVars::CurStageNum)) m_adsItem = PurchasedItem::ItemPreGame_AddBomb;
    m_tween->Owner().Get<engine::Button>()->SetSprites(m_adsItem == PurchasedItem::ItemPreGame_AddBomb ? "Bomb1"
                                                                                                       : "Rainbow");
}

void FreeBoosterButton::RefreshVideoADBtn() {
    m_waits = !m_video.CanPlay();
    // The two exits below leave the flag false, so they also end the asking from Update.
    if (m_waits) return;
    if (UIWindowManager::Singleton->IsVisible("UIPiggyEffect")) return m_tween->Owner().SetActive(false);
    if (GameLogic::Singleton->RuntimeStatistics().useStep != 0) return;
    m_tween->Owner().SetActive(true);
    m_tween->Restart();
}

void FreeBoosterButton::Hide() {
    // Without this, a video that loads after the first move would bring the button back.
    m_waits = false;
    m_tween->PlayReverse();
}

void FreeBoosterButton::Update() {
    if (m_waits) RefreshVideoADBtn();
}

void FreeBoosterButton::GiveBooster() {
    Hide();
    GA::LogEvent("Ads:PreGameBomb");
    GameLogic& logic = *GameLogic::Singleton;
    // A late video may end after the level.
    if (logic.IsStageFinish()) return;
    ++logic.RuntimeStatistics().watchAdsCount;
    logic.Boosters->AddWonItem(m_adsItem);
}
