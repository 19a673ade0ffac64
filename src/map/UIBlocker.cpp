#include "map/UIBlocker.h"

#include "core/BackEnd.h"
#include "core/BaseApplication.h"
#include "core/GA.h"
#include "core/GameAudio.h"
#include "core/LogOut.h"
#include "core/State.h"
#include "core/Stored.h"
#include "economy/GameUserItemManager.h"
#include "economy/PaymentManager.h"
#include "engine/scene/Button.h"
#include "engine/scene/Localization.h"
#include "leveldata/CapsConfig.h"
#include "map/AreaGates.h"
#include "map/MapController.h"
#include "map/MapWindows.h"
#include "profile/LocalUser.h"
#include "ui/NumberDrawer.h"
#include "ui/UIToolkits.h"

namespace {

std::string TextOf(const char* key, int number) {
    return engine::Localization::Get(key, {std::to_string(number)});
}

// Videos for a gate, by its stage.
const std::string VideosOfGate = LogOut::KeepsAllForPlayer("BlockerStage_");

Stored<int> Watched() {
    return Stored<int>(VideosOfGate + std::to_string(CurrentGate().Stage));
}
int VideosLeft() {
    const int watched = Watched(), needed = CurrentGate().UnLockUser;
    return watched < needed ? needed - watched : needed;
}

}  // namespace

const BlockerData& CurrentGate() {
    return CapsConfig::Blockers.at(AreaGates::CurBlockerIndex);
}
void OpenCurrentGate() {
    MapController::Instance->UnlockBlocker();
    UIWindow::ClosePopUp();
}

void UIBlocker::OnCreate() {
    UIWindow::OnCreate();
    m_leftStar = GetChildComponent<engine::Label>("CollectLeftLabel");
    m_starCount = GetChildComponent<engine::Label>("StarCountLabel");
    m_watchTip = GetChildComponent<engine::Label>("WatchTip");
    m_video.emplace(*this, "AskBtn",
                    VideoButton::Offer{.Placement = PlacementID::freeCoins,
                                       .Reward = [this] { OnVideoWatched(); },
                                       .WithoutVideo = VideoButton::Look::Grey,
                                       .Board = "Watch",
                                       .Begins = [] { GA::LogEvent("Ads:Blocker"); }});
    AddButtonClick("CollectMoreStar", [] { MapWindows::PopUp("UIGetMoreStar"); });
    AddButtonClick("CloseBtn", [] { ClosePopUp(); });
    AddButtonClick("BuyBtn", [this] { OnBuy(); });
}

void UIBlocker::OnShow() {
    UIWindow::OnShow();
    RefreshBlocker();
}

// The player may stand elsewhere by now.
void UIBlocker::OnRecordChanged() {
    if (AreaGates::Waiting() == &CurrentGate())
        RefreshBlocker();
    else
        Close();
}

void UIBlocker::RefreshBlocker() {
    const BlockerData& gate = CurrentGate();
    const int price = CapsConfig::GetItemPrice(PurchasedItem::ItemPreGame_UnlockLevel);
    m_leftStar->SetText(TextOf("UIUnlockCollectStars", gate.UnLockStar));
    GetChildComponent<engine::Label>("CostGoldLabel")->SetText(TextOf("UIUnlockCostGold", price));
    GetChildComponent<NumberDrawer>("GoldCost")->SetNumberRapid(price);
    m_starCount->SetText(std::to_string(AreaGates::StarsWon()) + "/" + std::to_string(gate.UnLockStar));
    m_watchTip->SetText(TextOf("WatchUnlock", VideosLeft()));

    UIToolkits::SetActive(mUIObject.Find("CollectMoreStar"), MapWindows::Exists("UIGetMoreStar"));
    m_video->Refresh();
}

void UIBlocker::OnVideoWatched() {
    const int needed = CurrentGate().UnLockUser, before = Watched();
    const int watched = before < needed ? before + 1 : 0;
    Watched() = watched;
    if (watched == needed) return UnlockLevelAndGoToMap();
    m_watchTip->SetText(TextOf("WatchUnlock", VideosLeft()));
}

void UIBlocker::OnBuy() {
    if (!MapController::Instance->IsHeadStopInBlocker()) return ClosePopUp();
    constexpr const char* Source = "Blocker";
    if (!GameUserItemManager::Instance->UseItem(PurchasedItem::ItemPreGame_UnlockLevel, 1, Source)) {
        const int price = CapsConfig::GetItemPrice(PurchasedItem::ItemPreGame_UnlockLevel);
        if (!PaymentManager::GetInstance().ConsumeCoins(price, Source))
            return BaseApplication::BaseSingleton->mCurGameState->PopUpStoreUI(StoreTab::COIN, true, Source);
        GameAudio::PlaySound("Purchase");
    }
    UnlockLevelAndGoToMap();
}

void UIBlocker::UnlockLevelAndGoToMap() {
    OpenCurrentGate();
    BackEnd::Current().UploadUserData();
}
