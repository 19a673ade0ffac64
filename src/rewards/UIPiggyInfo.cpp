#include "rewards/UIPiggyInfo.h"

#include "core/GA.h"
#include "core/GameEnviroment.h"
#include "core/StringHelper.h"
#include "core/Timer.h"
#include "engine/base/Text.h"
#include "engine/scene/Localization.h"
#include "engine/scene/ProgressBar.h"
#include "engine/scene/TextInput.h"
#include "rewards/ClaimRules.h"
#include "rewards/PiggyManager.h"
#include "rewards/UIPiggyBreak.h"
#include "rewards/UIPiggyRule.h"
#include "ui/UIMessageBox.h"
#include "ui/UIWindowManager.h"

namespace {

using engine::Localization::Get;

}  // namespace

void UIPiggyInfo::OnCreate() {
    UIWindow::OnCreate();
    for (size_t i = 0; i < m_slots.size(); ++i) {
        const std::string number = std::to_string(i + 1);
        m_slots[i] = {GetChildComponent<engine::Sprite>("GiftItem" + number), mUIObject.Find("NotHave" + number),
                      GetChildComponent<engine::Label>("LabelGiftCount" + number)};
        AddButtonClick("NotHave" + number, [this, i] { ShowItemTip(m_slots[i]); });
    }
    m_countDown = GetChildComponent<engine::Label>("LabelCountDown");
    m_tip = GetChildComponent<engine::TweenScale>("ItemTip");
    AddButtonClick("OpenBtn", [this] { OnOpenClicked(); });
    AddButtonClick("CloseBtn", [this] { Close(); });
    AddButtonClick("HelpBtn", [] {
        GA::LogEvent("Piggy:Open_Function");
        UIWindowManager::Singleton->GetUIWindow<UIPiggyRule>()->PopUp(true);
    });
    AddButtonClick("TestBtn", [this] {
        const std::string& stars = GetChildComponent<engine::TextInput>("TestInput")->Text();
        PiggyManager::Instance->AddCoinToPiggy(engine::ParseNumber<int>(stars).value_or(0));
        RefreshView();
    });
}

void UIPiggyInfo::OnShow() {
    UIWindow::OnShow();
    for (const char* aid : {"TestInput", "TestBtn"})
        mUIObject.Find(aid).SetActive(GameEnviroment::Instance().OpenDevModeOnMobile);
    RefreshView();
    GA::LogEvent("Piggy:window_emerge");
    ClaimRules::ShowBanner();
}

void UIPiggyInfo::OnHide() {
    UIWindow::OnHide();
    ClaimRules::HideBanner();
}

void UIPiggyInfo::RefreshView() {
    const PiggyManager& piggy = *PiggyManager::Instance;
    m_tip->Owner().SetActive(false);
    const std::string top = piggy.IsPiggyFull() ? Get("Piggy_Tip_Full")
                            : piggy.IsCanOpen() ? Get("Piggy_Tip_CanOpen")
                                                : StringHelper::Replace(Get("Piggy_Tip_CantOpen"), "XXX",
                                                                        std::to_string(piggy.GetMinOpenCoin()));
    GetChildComponent<engine::Label>("DesTop")->SetText(top);
    GetChildComponent<engine::Label>("DesBottom")->SetText(Get("Piggy_Tip_1"));
    GetChildComponent<engine::Label>("OpenLabel")->SetText(Get(piggy.IsFree() ? "Piggy_Open_Free" : "Piggy_Purchase"));
    // The button tells what is missing as long as it is grey.
    const bool isOpen = piggy.IsCanOpen();
    GetChildComponent<engine::Button>("OpenBtn")->SetSprites(isOpen ? "ButtonGreen" : "ButtonDisabled",
                                                             isOpen ? "ButtonGreenPressed" : "ButtonDisabled");
    ShowRewards();
    ShowCoins();
    ShowCountDown();
}

void UIPiggyInfo::ShowRewards() {
    constexpr std::array<float, 4> PlacesOf{0, 95, 45, 0};
    const PiggyManager& piggy = *PiggyManager::Instance;
    const size_t places = std::min<size_t>(m_slots.size(), piggy.GetRewardsCount());
    const PiggyManager::Items items = piggy.IsCanOpen() ? piggy.GetRewardItem() : PiggyManager::Items();
    mUIObject.Find("Container").SetLocalX(PlacesOf[places]);
    auto next = items.begin();
    for (size_t i = 0; i < m_slots.size(); ++i) {
        const Slot& slot = m_slots[i];
        const bool isKnown = next != items.end();
        slot.item->Owner().Parent().SetActive(i < places);
        slot.mark.SetActive(!isKnown);
        slot.count->Owner().SetActive(isKnown);
        slot.item->SetEnabled(isKnown);
        if (!isKnown) continue;
        slot.item->SetSprite(NameOf(next->first));
        slot.count->SetText("x" + std::to_string(next->second));
        ++next;
    }
}

void UIPiggyInfo::ShowCoins() {
    const PiggyManager& piggy = *PiggyManager::Instance;
    GetChildComponent<engine::ProgressBar>("CoinSlider")->SetValue(piggy.GetCoinSlider());
    GetChildComponent<engine::Label>("LabelCurrCoin")->SetText(piggy.CurrCoin.Get());
    const auto max = GetChildComponent<engine::Label>("MaxCoin"), open = GetChildComponent<engine::Label>("OpenCoin");
    max->SetText(piggy.GetMaxCoin());
    open->SetText(piggy.GetMinOpenCoin());
    const float from = mUIObject.Find("ZeroCoin").LocalPosition().x, to = max->Owner().LocalPosition().x;
    open->Owner().SetLocalX(from + (to - from) * piggy.GetCanOpenSlider());
}

void UIPiggyInfo::OnUpdate() {
    UIWindow::OnUpdate();
    ShowCountDown();
}

bool UIPiggyInfo::HasEnded() {
    return PiggyManager::Instance->IsLossNew();
}

void UIPiggyInfo::ShowCountDown() {
    const PiggyManager& piggy = *PiggyManager::Instance;
    m_countDown->Owner().Parent().SetActive(piggy.IsPiggyFull());
    m_countDown->SetText(StringHelper::GetTimeLeftString(piggy.GetCountDown(), PiggyManager::DaysAsHours));
}

void UIPiggyInfo::ShowItemTip(const Slot& slot) {
    constexpr double Stay = 0.5;
    constexpr float Above = 58;
    const engine::Object tip = m_tip->Owner();
    tip.SetParent(slot.item->Owner());
    tip.SetLocalPosition({0, Above, 0});
    tip.SetActive(true);
    m_tip->SetFinished(Tied([this, tip] {
        m_tip->ClearFinished();
        Timer::AddDelayFunc(Stay, Tied([tip] { tip.SetActive(false); }));
    }));
    m_tip->Restart();
}

void UIPiggyInfo::OnOpenClicked() {
    if (PiggyManager::Instance->IsCanOpen())
        UIWindowManager::Singleton->GetUIWindow<UIPiggyBreak>()->PopUp(false);
    else
        UIMessageBox::Show(Get("Piggy_Tip_2"), true);
}
