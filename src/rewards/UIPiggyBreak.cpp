#include "rewards/UIPiggyBreak.h"

#include <algorithm>

#include "core/GA.h"
#include "core/GameAudio.h"
#include "core/GameEnviroment.h"
#include "core/Timer.h"
#include "core/TitleTraits.h"
#include "economy/PaymentCatalogue.h"
#include "economy/UIStore.h"
#include "engine/scene/Layout.h"
#include "engine/scene/Localization.h"
#include "leveldata/CapsConfig.h"
#include "rewards/PiggyManager.h"
#include "ui/FlightEnd.h"
#include "ui/HudManager.h"

namespace {

constexpr const char* PiggySource = "Piggy";

using engine::Localization::Get;

// Of the bag that stands for the bank in the store.
std::string PriceOfBag(int id) {
    const auto bag = std::ranges::find(CapsConfig::GiftBags, id, &GiftBag::Id);
    if (bag == CapsConfig::GiftBags.end()) return "";
    const auto* product = PaymentCatalogue::GetInstance().GetPaymentSubItem(bag->PayIndex);
    return product == nullptr ? "" : product->PriceStr;
}

}  // namespace

void UIPiggyBreak::OnCreate() {
    UIWindow::OnCreate();
    for (size_t i = 0; i < spritesReward.size(); ++i) {
        const auto item = GetChildComponent<engine::Sprite>("GiftItem" + std::to_string(i + 1));
        spritesReward[i] = {item, item->Owner().Get<engine::Label>("LabelGiftCount")};
    }
    m_pig = mUIObject.Find("Pig");
    m_broken = mUIObject.Find("Broken");
    m_video.emplace(VideoButton::Offer{.Placement = PlacementID::piggy,
                                       .Reward =
                                           [this] {
                                               // Before a late video, the player may have broken it without one.
                                               if (PiggyManager::Instance->IsFree()) Break();
                                           },
                                       .IsOffered = [] { return PiggyManager::Instance->IsFree(); },
                                       .Begins = [] { GA::LogEvent("Ads:PiggyFree"); }},
                    this);
    m_openButton = AddButtonClick("OpenBtn", [this] { OnOpenClicked(); });
    m_closeButton = AddButtonClick("CloseBtn", [this] { Close(); });
}

void UIPiggyBreak::OnShow() {
    UIWindow::OnShow();
    const PiggyManager& piggy = *PiggyManager::Instance;
    // The bank was sold, and the next one is empty.
    if (!piggy.IsCanOpen()) return Close();
    isOpenClick = false;
    m_pig.SetActive(true);
    m_broken.SetActive(false);
    m_openButton->SetEnabled(true);
    // Whoever breaks it too early has less.
    m_openButton->MustBeSeen = !piggy.IsPiggyFull();
    m_closeButton->Owner().SetActive(true);
    GetChildComponent<engine::Label>("Des")->SetText(Get(piggy.IsPiggyFull() ? "Piggy_Open_2" : "Piggy_Open_1"));
    GetChildComponent<engine::Label>("LabelCoin")->SetText(piggy.CurrCoin.Get());
    ShowPrice();
    ShowRewards();
}

void UIPiggyBreak::ShowPrice() {
    const PiggyManager& piggy = *PiggyManager::Instance;
    const bool hasVideo = m_video->CanPlay();
    std::string price = PriceOfBag(piggy.GiftBagId()), button = hasVideo ? "VideoRewardBtn" : "Piggy_Btn_Green";
    if (piggy.IsFree()) price = hasVideo ? "" : Get("Piggy_Open_Free");
    if (TitleTraits::Current().HasChinesePiggy) {
        button = "BtnMid";
        if (piggy.IsFree()) price = hasVideo ? "观看广告免费打开" : "免费打开!";
    }
    GetChildComponent<engine::Label>("Price")->SetText(price);
    mUIObject.Find("VideoSign").SetActive(button == "VideoRewardBtn");
    m_openButton->SetSprites(button, {}, "ButtonDisabled");
}

void UIPiggyBreak::ShowRewards() {
    const PiggyManager::Items& items = PiggyManager::Instance->GetRewardItem();
    auto next = items.begin();
    for (const Slot& slot : spritesReward) {
        const bool isFilled = next != items.end();
        slot.item->Owner().Parent().SetActive(isFilled);
        if (!isFilled) continue;
        slot.item->SetSprite(NameOf(next->first));
        slot.count->SetText("x" + std::to_string(next->second));
        ++next;
    }
    GetChildComponent<engine::Grid>("RewardBoard")->Reposition();
}

void UIPiggyBreak::OnOpenClicked() {
    if (std::exchange(isOpenClick, true)) return;
    PiggyManager& piggy = *PiggyManager::Instance;
    if (!piggy.IsFree()) return UIStore::BuyGiftBag(piggy.GiftBagId(), PiggySource);
    if (m_video->CanPlay()) {
        // Whoever doesn't watch to the end can try again.
        isOpenClick = false;
        return m_video->Tap();
    }
    Break();
    GA::LogEvent("Piggy:FreeNoVideo");
}

// The player has everything at once; the window stays until it has flown.
void UIPiggyBreak::Break() {
    constexpr float CoinsLand = 0.9f;
    constexpr double Farewell = 2;
    PiggyManager& piggy = *PiggyManager::Instance;
    if (!piggy.IsPiggyFull()) engine::Button::ExpectSeen("what a full piggy bank would give");
    const GameRewards rewards = piggy.GetPiggyRewards();
    std::vector<engine::Object> starts(rewards.Items.size(), mUIObject.Find("Reward"));
    starts.front() = mUIObject.Find("Coin");
    m_pig.SetActive(false);
    m_broken.SetActive(true);
    m_openButton->SetEnabled(false);
    m_closeButton->Owner().SetActive(false);
    GameAudio::PlaySound("Stone");
    const FlightEnd end(WhileOpen([this] { Close(); }));
    HudManager::Current().PlayFlyRewards(rewards, PiggySource, starts, end.Part(), CoinsLand);
    piggy.OpenPiggy();
    Timer::AddDelayFunc(Farewell, end.Part());
}
