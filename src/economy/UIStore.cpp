#include "economy/UIStore.h"

#include <algorithm>

#include "core/GA.h"
#include "core/GameEnviroment.h"
#include "core/GlobalVars.h"
#include "core/Timer.h"
#include "economy/HeartManager.h"
#include "economy/PaymentManager.h"
#include "economy/SubscribeManager.h"
#include "economy/UIGetItem.h"
#include "engine/scene/Localization.h"
#include "engine/scene/Sprite.h"
#include "engine/scene/Tween.h"
#include "leveldata/CapsConfig.h"
#include "leveldata/CustomConfig.h"
#include "profile/LocalUser.h"
#include "ui/HudManager.h"
#include "ui/UIMessageBox.h"
#include "ui/UIToolkits.h"
#include "ui/UIWindowManager.h"

namespace {

using engine::Localization::Get;

// The boosters that are sold for coins, in their order.
std::vector<const GameItem*> StoreItems() {
    std::vector<const GameItem*> items;
    for (const GameItem& item : CapsConfig::GameItems)
        if (item.IsStore && item.StoreOrder > 0) items.push_back(&item);
    std::ranges::stable_sort(items, {}, &GameItem::StoreOrder);
    return items;
}

std::string Name(const char* before, int number, const char* after = "") {
    return before + std::to_string(number) + after;
}

// The largest purchase so far.
float MaxPurchase() {
    const StatisticsData* statistics = LocalUser::Current.GameStatistics.get();
    return statistics == nullptr ? 0 : statistics->MaxPurchase;
}

// Of a coin pack: the base, and the bonus.
std::pair<int, int> CoinsOf(int payIndex) {
    const auto pack = static_cast<size_t>(payIndex - 1);
    const auto at = [&](const std::vector<int>& list) { return pack < list.size() ? list[pack] : 0; };
    return {at(CustomConfig::CoinBase), at(CustomConfig::CoinExtra)};
}

// From the first place, to the right and down.
engine::Vector3 PlaceInGrid(int place, int columns, engine::Vector2 step) {
    return {step.x * static_cast<float>(place % columns), -step.y * static_cast<float>(place / columns)};
}

}  // namespace

void UIStore::OnCreate() {
    UIWindow::OnCreate();
    const auto tab = [this](const char* name, const char* panel, void (UIStore::*refresh)()) {
        const engine::Object object = mUIObject.Find(panel);
        return Tab{GetChildComponent<engine::Button>(name), object, object.GetBelow<engine::ScrollView>(), refresh};
    };
    m_tabs = {tab("TabBtn1", "GiftBagTrans", &UIStore::RefreshGifts),
              tab("TabBtn2", "StoreItemTrans", &UIStore::RefreshItems),
              tab("TabBtn3", "GoldTrans", &UIStore::RefreshCoins)};
    m_giftBagList = {mUIObject.Find("GiftItem1")};
    m_items = {mUIObject.Find("Item")};
    AddButtonClick("CloseBtn", [this] {
        Close();
        if (SubscribeManager::Instance != nullptr && PaymentManager::GetInstance().Coins() == m_coinsAtFirst)
            SubscribeManager::Instance->PushSubscribeOnStore();
    });
    AddButtonClick("TabBtn1", [this] {
        SetTab(StoreTab::GIFT);
        LocalUser::Current.ChangePayScore(PayScores::ClickGiftInStore);
    });
    AddButtonClick("TabBtn2", [this] { SetTab(StoreTab::ITEM); });
    AddButtonClick("TabBtn3", [this] { SetTab(StoreTab::COIN); });
    for (int pack = 1; pack <= PaymentCatalogue::GetInstance().GetShopStoreCoinsPackageCount(); ++pack)
        AddButtonClick(Name("CoinBtn", pack), [this, pack] { PaymentManager::GetInstance().BuyCoins(pack, m_opener); });
    AddButtonClick("AdsGoldBtn", [this] { OnWatchVideo(); });
    AddButtonClick("CloseWifiBtn", [this] { CloseNotice(); });
}

void UIStore::OnOpen() {
    UIWindow::OnOpen();
    m_showTime = Timer::GetSysTimeSinceStartUp();
    m_coinsAtFirst = PaymentManager::GetInstance().Coins();
    m_usingItem = GlobalVars::UsingItem;
}

void UIStore::OnShow() {
    UIWindow::OnShow();
    if (m_selectTabIndex == StoreTab::NONE) SetTab(StoreTab::COIN);
    m_tabs[static_cast<size_t>(m_selectTabIndex)].scrollview->ResetPosition();
    mUIObject.Find("AdsGoldBoard").SetActive(false);
}

void UIStore::OnHide() {
    UIWindow::OnHide();
    GlobalVars::UsingItem = m_usingItem;
    // What sells an item over the store goes with it.
    UIGetItem* seller = UIWindowManager::Singleton->GetUIWindowIfExist<UIGetItem>();
    if (seller != nullptr && !seller->IsPopUp()) seller->HideWindow(true);
}

void UIStore::OnCloseWindow() {
    UIWindow::OnCloseWindow();
    constexpr double AtOnce = 2;
    if (Timer::GetSysTimeSinceStartUp() - m_showTime < AtOnce)
        LocalUser::Current.ChangePayScore(PayScores::CloseMallIn2Sec);
}

void UIStore::SetTab(StoreTab tab) {
    const StoreTab before = std::exchange(m_selectTabIndex, std::min(tab, StoreTab::COIN));
    const Tab& now = m_tabs[static_cast<size_t>(m_selectTabIndex)];
    for (const Tab& each : m_tabs) each.panel.SetActive(&each == &now);
    (this->*now.refresh)();
    ShowHint();
    if (before == m_selectTabIndex) return;
    now.scrollview->ResetPosition();
    if (m_layout.HasSlidingMark)
        return MarkTab(before == StoreTab::NONE ? nullptr : &m_tabs[static_cast<size_t>(before)], now);
    for (int i = 0; i < static_cast<int>(m_tabs.size()); ++i)
        m_tabs[static_cast<size_t>(i)].button->SetSprites(
            StoreLayout::TabPicture(i, i == static_cast<int>(m_selectTabIndex)));
}

// The mark slides to the tab, whose icon then grows; the one before shrinks, and can be tapped again.
void UIStore::MarkTab(const Tab* before, const Tab& now) {
    if (before != nullptr) {
        const auto shrink = before->button->Owner().Get<engine::TweenScale>("Icon");
        shrink->SetFinished([button = before->button] { button->SetTakesTaps(true); });
        shrink->PlayReverse();
    }
    now.button->SetTakesTaps(false);
    const auto slide = GetChildComponent<engine::TweenPosition>("SlideBtn");
    constexpr float Height = 65;
    const engine::Vector3 place = now.button->Owner().LocalPosition();
    slide->From = slide->To;
    slide->To = {place.x, Height, place.z};
    slide->SetFinished([button = now.button->Owner()] { button.Get<engine::TweenScale>("Icon")->PlayForward(); });
    slide->Restart();
}

// What the player should know before a tap. That nothing here can be paid comes before the prices.
void UIStore::ShowHint() {
    constexpr float Bottom = -436, Top = 315, Room = -66;
    const bool isForMoney = m_selectTabIndex != StoreTab::ITEM;
    const bool comesFirst = isForMoney && !PaymentManager::GetInstance().CanPay();
    std::string hint = Get("StoreHintItems");
    if (m_selectTabIndex == StoreTab::GIFT) hint = HintOfGifts();
    if (m_selectTabIndex == StoreTab::COIN) hint = Get(AddsHeart() ? "StoreHintHearts" : "StoreHintCoins");
    if (comesFirst) hint = Get("PaymentNotReady");
    const auto label = GetChildComponent<engine::Label>("Hint");
    label->SetText(hint);
    label->Owner().SetLocalY(comesFirst ? Top : Bottom);
    m_tabs[static_cast<size_t>(m_selectTabIndex)].panel.SetLocalY(comesFirst ? Room : 0);
}

// The large packs raise the first maximum of hearts.
bool UIStore::AddsHeart() {
    constexpr int FirstMaximum = 5;
    return HeartManager::MaxHeartCount == FirstMaximum && GameEnviroment::Instance().PurchaseExtraHeart &&
           PaymentManager::GetInstance().CanPay();
}

// Coins for a video. Its board stays hidden until somebody shows it.
void UIStore::OnWatchVideo() {
    constexpr int Icons = 10;
    GlobalVars::Ads().ShowGiftAd(WhileOpen([this, coins = GameEnviroment::Instance().AdsCoins] {
        GA::LogEvent("Ads:GetCoinsFromStore");
        if (GameEnviroment::Instance().EnableGA) GA::LogResource(GA::Flow::Source, "Coins", 10, "Ads", "StoreVideo");
        PaymentManager::GetInstance().AddCoins(coins, "WatchVideo", true);
        HudManager::Current().PlayFlyEffect(HudFlyEffect::Gold, mUIObject.Find("AdsGoldBtn"), Icons);
    }));
}

// The notice that there is no network fades away.
void UIStore::CloseNotice() {
    const auto fade = GetChildComponent<engine::TweenAlpha>("WifiTrans");
    if (!fade->Owner().IsActive()) return;
    fade->SetFinished([notice = fade->Owner()] { notice.SetActive(false); });
    fade->PlayReverse();
}

void UIStore::RefreshItems() {
    const std::vector<const GameItem*> items = StoreItems();
    const engine::Vector3 first = m_items[0].LocalPosition();
    while (m_items.size() < items.size()) m_items.push_back(UIToolkits::Instantiate(m_items[0]));
    for (size_t i = 0; i < items.size(); ++i) {
        const GameItem& item = *items[i];
        const engine::Object row = m_items[i];
        const int place = static_cast<int>(i);
        row.SetName(Name("Item", place));
        row.SetLocalPosition(first + PlaceInGrid(place, m_layout.ItemColumns, m_layout.ItemStep));
        row.Get<engine::Label>("ItemName")->SetText(Get(Name("ItemName", static_cast<int>(item.Item))));
        row.Get<engine::Sprite>("ItemIcon")->SetSprite(std::string(NameOf(item.Item)));
        row.Get<engine::Label>("ItemPrice")->SetText(item.Price);
        row.Get<engine::Button>("ItemBtn")->SetClick([this, item] { OnItemClicked(item); });
    }
}

void UIStore::OnItemClicked(const GameItem& item) {
    if (PaymentManager::GetInstance().Coins() < item.Price) return AskForCoins();
    GlobalVars::UsingItem = item.Item;
    UIWindowManager::Singleton->GetUIWindow<UIGetItem>()->ShowItems();
}

void UIStore::AskForCoins() {
    UIMessageBox::ShowConfirm(
        Get("BuyGoldConfirm"), true, [] { ClosePopUp(); },
        [] {
            ClosePopUp();
            UIWindowManager::Singleton->GetUIWindow<UIStore>()->SetTab(StoreTab::COIN);
        },
        Get("Cancel"), Get("Confirm"));
}

void UIStore::RefreshCoins() {
    if (const StoreSetting::StoreSettingItem* setting = m_configs.Find(MaxPurchase())) ShowPacks(*setting);
}

void UIStore::ShowPacks(const StoreSetting::StoreSettingItem& setting) {
    constexpr int Columns = 2;
    const engine::Vector3 first(m_layout.FirstPack.x, m_layout.FirstPack.y);
    PaymentCatalogue& catalogue = PaymentCatalogue::GetInstance();
    const GameEnviroment& build = GameEnviroment::Instance();
    const bool hasOnePack = build.CurSkin == SkinName::Belvista && build.EditorChannel == Channel::oppo_India;
    const size_t sold = hasOnePack ? 1 : catalogue.GetShopStoreCoinsPackage().size();
    const size_t count = std::min(sold, setting.displays.size());
    for (int pack = 1; pack <= catalogue.GetShopStoreCoinsPackageCount(); ++pack)
        UIToolkits::SetActive(mUIObject.Find(Name("BuyItem", pack, "Btn")), false);
    int place = 0;
    for (size_t i = 0; i < count; ++i) {
        const int payIndex = setting.displays[i];
        const engine::Object row = mUIObject.Find(Name("BuyItem", payIndex, "Btn"));
        const bool isSold = payIndex > 0 && catalogue.GetPaymentSubItem(payIndex) != nullptr;
        if (!row || !isSold) continue;
        row.SetActive(true);
        row.SetLocalPosition(first + PlaceInGrid(place++, Columns, m_layout.PackStep));
        ShowPack(row, payIndex, payIndex == setting.special);
    }
    for (const engine::Ref<engine::Sprite>& sprite : m_tabs[2].panel.GetAll<engine::Sprite>())
        if (sprite->Owner().Name() == "HeartIcon") sprite->Owner().SetActive(AddsHeart());
}

void UIStore::ShowPack(engine::Object row, int payIndex, bool isSpecial) {
    constexpr float Never = 0.1f;
    const auto [base, bonus] = CoinsOf(payIndex);
    const PaymentSubItem& product = *PaymentCatalogue::GetInstance().GetPaymentSubItem(payIndex);
    row.Get<engine::Label>(Name("PriceBtnText", payIndex))->SetText(product.PriceStr);
    const float removesAds = GameEnviroment::Instance().PurchaseRemoveAds;
    UIToolkits::SetActive(row.Find("RemoveAds"),
                          removesAds > Never && product.Price >= removesAds && !GlobalVars::Ads().HasBuyRemoveAds());
    const std::string look = isSpecial ? "BtnMidOrange" : m_layout.PackButton;
    // Where nothing can be paid it looks off, and a tap says why.
    row.Get<engine::Button>(Name("CoinBtn", payIndex))
        ->SetSprites(PaymentManager::GetInstance().CanPay() ? look : "ButtonDisabled");
    if (const auto coins = row.Get<engine::Label>("LabelCoin")) coins->SetText(Name("x", base + bonus));
    if (const auto extra = row.Get<engine::Label>("ExtraLabel")) {
        const int percent = static_cast<int>(static_cast<double>(bonus) / std::max(base + bonus, 1) * 100);
        extra->SetText(
            GameEnviroment::Instance().PurchaseRemoveAds > Never ? Get("CoinDiscount", {std::to_string(percent)}) : "");
    }
}
