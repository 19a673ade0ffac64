#include "rewards/UIBuyPetPosition.h"

#include "core/BackEnd.h"
#include "core/GameAudio.h"
#include "core/StoreFront.h"
#include "economy/PaymentManager.h"
#include "leveldata/CapsConfig.h"
#include "profile/LocalUser.h"
#include "rewards/PetManager.h"
#include "ui/UIWindowManager.h"

namespace {

constexpr const char* PetPlaceSource = "PetPos";

}  // namespace

void UIBuyPetPosition::BuyPosition(int slot) {
    constexpr PurchasedItem Positions[] = {PurchasedItem::None, PurchasedItem::Item_PetPosition1,
                                           PurchasedItem::Item_PetPosition2};
    if (slot < 1 || slot >= PetManager::SlotCount) return;
    auto* window = UIWindowManager::Singleton->GetUIWindow<UIBuyPetPosition>();
    window->m_item = Positions[slot];
    window->PopUp(false);
}

void UIBuyPetPosition::OnCreate() {
    UIWindow::OnCreate();
    m_needGoldNum = GetChildComponent<NumberDrawer>("PositionGoldNum");
    m_needPetPoint = GetChildComponent<NumberDrawer>("PositionPetPointNum");
    AddButtonClick("CancelPositionBtn", [this] { Close(); });
    AddButtonClick("BuyPositionGoldBtn", [this] { OnBuyWithGold(); });
    m_petPointBtn = AddButtonClick("BuyPositionPetPointBtn", [this] { OnBuyWithPetPoint(); });
}

void UIBuyPetPosition::OnShow() {
    UIWindow::OnShow();
    m_price = CapsConfig::GetItemPrice(m_item);
    m_petPoint = m_price / 2;
    m_needGoldNum->SetNumberRapid(m_price);
    m_needPetPoint->SetNumberRapid(m_petPoint);
    m_petPointBtn->SetEnabled(LocalUser::Current.PetPoint >= m_petPoint);
}

void UIBuyPetPosition::OnBuyWithGold() {
    if (!PaymentManager::GetInstance().ConsumeCoins(m_price, PetPlaceSource)) {
        GameAudio::PlaySound("Button");
        return StoreFront::Current().PopUp(StoreTab::COIN, true, PetPlaceSource);
    }
    GameAudio::PlaySound("Purchase");
    OpenPosition();
}

void UIBuyPetPosition::OnBuyWithPetPoint() {
    GameAudio::PlaySound("Button");
    if (PetManager::Instance->Points.UsePetPoint(m_petPoint, PetPlaceSource)) OpenPosition();
}

void UIBuyPetPosition::OpenPosition() {
    PetManager::Instance->Places.UnlockPetPosition();
    BackEnd::Current().UploadUserData();
    Close();
}
