#include "rewards/UIGiftBag.h"

#include <algorithm>
#include <cmath>

#include "core/TypeExtend.h"
#include "economy/UIStore.h"
#include "engine/scene/Label.h"
#include "engine/scene/Localization.h"
#include "leveldata/CapsConfig.h"
#include "rewards/BoxReward.h"

namespace {

constexpr int HeartPack = 3;
constexpr size_t SlotCount = 3;

}  // namespace

std::string UIGiftBag::PriceText(float price) {
    return engine::Localization::Get("PriceFormat", {TypeExtend::ToString(price)});
}

void UIGiftBag::OnCreate() {
    UIWindow::OnCreate();
    AddButtonClick("OKBtn", [this] { UIStore::BuyGiftBag(HeartPack, "OldGiftPack", Tied([this] { Close(); })); });
    AddButtonClick("CloseBtn", [this] { Close(); });
}

void UIGiftBag::OnShow() {
    UIWindow::OnShow();
    const auto bag = std::ranges::find(CapsConfig::GiftBags, HeartPack, &GiftBag::Id);
    if (bag == CapsConfig::GiftBags.end()) return Close();
    const auto& rewards = bag->Rewards.Items;
    for (size_t i = 0; i < SlotCount; ++i) {
        const engine::Object slot = mUIObject.Find("Item" + std::to_string(i + 1));
        slot.SetActive(i < rewards.size());
        if (i < rewards.size()) BoxReward::Show(slot, rewards[i]);
    }
    GetChildComponent<engine::Label>("PriceOld")->SetText(PriceText(bag->Price));
    for (const char* label : {"PriceNow", "PriceTxt"})
        GetChildComponent<engine::Label>(label)->SetText(PriceText(bag->PayPrice));
    GetChildComponent<engine::Label>("SaleTxt1")
        ->SetText(std::to_string(std::lround(100 * bag->Price / bag->PayPrice)) + "%");
}
