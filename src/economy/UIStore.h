// The store, with a tab each for gift bags, boosters and coins. It is opened by State::PopUpStoreUI. Its bags are also
// sold elsewhere:
//
//     UIStore::BuyGiftBag(11, "InNormalGame", Tied([this] { PlayOn(); }));
#pragma once

#include <array>
#include <vector>

#include "core/PurchasedItem.h"
#include "core/StoreFront.h"
#include "economy/StoreLayout.h"
#include "economy/StoreSetting.h"
#include "engine/scene/Button.h"
#include "engine/scene/ScrollView.h"
#include "ui/UIWindow.h"

struct GameItem;
struct GiftBag;

class UIStore : public UIWindow {
public:
    void SetTab(StoreTab tab);
    // Reports name it with each purchase.
    void SetOpener(const std::string& opener) { m_opener = opener; }

    // Sells a bag for what it costs, coins or money, and grants it when it is paid. The action runs when the player has
    // seen what was in it.
    static void BuyGiftBag(int id, const std::string& source, engine::Call callback = {});
    // Whoever has too few coins is asked before the store shows its coins.
    static void AskForCoins();
    // Grants the bag that is sold for money under that number. Throws where there is none.
    static void GrantPaidBag(int payIndex);

    void OnCreate() override;
    void OnOpen() override;
    void OnShow() override;
    void OnRecordChanged() override { SetTab(m_selectTabIndex); }
    void OnHide() override;
    void OnCloseWindow() override;

private:
    struct Tab {
        engine::Ref<engine::Button> button;
        engine::Object panel;
        engine::Ref<engine::ScrollView> scrollview;
        void (UIStore::*refresh)();
    };

    static void ProcessBuyGiftBag(const GiftBag& bag, engine::Call callback);
    static void TellOfBag(const GiftBag& bag, engine::Call callback);

    void MarkTab(const Tab* before, const Tab& now);
    void ShowHint();
    void OnWatchVideo();
    void CloseNotice();
    void RefreshGifts();
    void ShowBag(engine::Object row, const GiftBag& bag);
    void OnBagClicked(const GiftBag& bag);
    void RefreshItems();
    void OnItemClicked(const GameItem& item);
    void RefreshCoins();
    static bool AddsHeart();
    static std::string HintOfGifts();
    void ShowPacks(const StoreSetting::StoreSettingItem& setting);
    void ShowPack(engine::Object row, int payIndex, bool isSpecial);

    const StoreLayout m_layout = StoreLayout::Current();
    StoreSetting m_configs;
    std::array<Tab, 3> m_tabs;  // by StoreTab
    StoreTab m_selectTabIndex = StoreTab::NONE;
    std::vector<engine::Object> m_giftBagList, m_items;  // the rows, from the template's one
    double m_showTime = 0;
    std::string m_opener;
    int m_coinsAtFirst = 0;
    PurchasedItem m_usingItem = PurchasedItem::None;  // what was aimed before the store opened
};
