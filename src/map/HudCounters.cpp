#include "map/HudCounters.h"

#include <algorithm>

#include "core/BaseApplication.h"
#include "core/GameAudio.h"
#include "core/GameEnviroment.h"
#include "core/State.h"
#include "core/StringHelper.h"
#include "core/Timer.h"
#include "economy/HeartManager.h"
#include "economy/UINoMoreHearts.h"
#include "engine/scene/Localization.h"
#include "engine/scene/Tween.h"
#include "map/MapWindows.h"
#include "profile/LocalUser.h"
#include "ui/UIMessageBox.h"
#include "ui/UIToolkits.h"

HudCounters::HudCounters(engine::Object hud, HudManager& manager)
    : m_manager(manager),
      m_coinNumber(hud.Get<NumberDrawer>("MoneyNumber")),
      m_campaionPointNumber(hud.Get<NumberDrawer>("CampaionPointCount")),
      Heart(hud.Get<engine::Sprite>("HeartBtn")),
      m_heartNum(hud.Get<engine::Label>("HeartNum")),
      m_heartTime(hud.Get<engine::Label>("HeartTime")),
      m_maxHeart(hud.Find("HeartMax")),
      m_addHeartBtn(hud.Find("AddHeartBtn")) {
    UIToolkits::AddChildComponentMouseClick(hud, "AddHeartBtn", [this] { OnAddHeart(); });
    UIToolkits::AddChildComponentMouseClick(hud, "AddCoinBtn", [this] { OnAddCoins(); });
    ShowAtOnce();
}

// What is held back may have been spent already.
int HudCounters::ShownCoins() const {
    return std::max(LocalUser::Current.Coins - m_manager.HeldBack(HudFlyEffect::Gold), 0);
}
int HudCounters::ShownPetPoints() const {
    return std::max(LocalUser::Current.PetPoint - m_manager.HeldBack(HudFlyEffect::PetPoint), 0);
}

void HudCounters::ShowAtOnce() {
    m_coinNumber->SetNumberRapid(ShownCoins());
    m_campaionPointNumber->SetNumberRapid(ShownPetPoints());
}

void HudCounters::RefreshHeart(bool showFakeHeart, bool canAdd) {
    HeartManager::RefreshHeart();
    m_addHeartBtn.SetActive(canAdd && !HeartManager::IsFreeHeart());
    if (HeartManager::IsFreeHeart())
        ShowFreeHearts();
    else
        ShowHearts(HeartManager::HeartCount + (showFakeHeart ? 1 : 0));
}

void HudCounters::ShowFreeHearts() {
    Heart->SetSprite("HeartLimit");
    m_heartNum->SetText("");
    m_heartTime->Owner().SetActive(true);
    m_heartTime->SetText(HeartManager::GetFreeHeartRestTimeStr());
    m_maxHeart.SetActive(false);
}

void HudCounters::ShowHearts(int count) {
    Heart->SetSprite("IconHeart");
    m_heartNum->SetText(std::to_string(count) + "/" + std::to_string(HeartManager::MaxHeartCount));
    const bool isWaiting = count < HeartManager::MaxHeartCount;
    m_heartTime->Owner().SetActive(isWaiting);
    m_maxHeart.SetActive(!isWaiting);
    if (!isWaiting) return;
    m_heartTime->SetText(StringHelper::GetTimeCountDownString(HeartManager::SecondsToNextHeart(), false));
}

void HudCounters::OnAddHeart() {
    if (MapWindows::IsPopUpOpen()) return;
    if (HeartManager::IsFullHeart())
        m_maxHeart.Get<engine::TweenColor>()->Restart();
    else
        UINoMoreHearts::Open(UINoMoreHearts::NoStage);
}

void HudCounters::OnAddCoins() {
    if (GameEnviroment::Instance().HideStore != 0)
        return UIMessageBox::Show(engine::Localization::Get("StoreHided"), false);
    if (MapWindows::IsPopUpOpen()) return;
    BaseApplication::BaseSingleton->mCurGameState->PopUpStoreUI(StoreTab::COIN, true, "HudCoins");
    LocalUser::Current.ChangePayScore(PayScores::OpenMall);
}
