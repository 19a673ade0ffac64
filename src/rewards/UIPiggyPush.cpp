#include "rewards/UIPiggyPush.h"

#include "core/GA.h"
#include "core/StringHelper.h"
#include "core/TypeExtend.h"
#include "engine/scene/Label.h"
#include "engine/scene/Localization.h"
#include "rewards/PiggyManager.h"
#include "rewards/UIPiggyBreak.h"
#include "ui/UIWindowManager.h"

namespace {

using engine::Localization::Get;

void ForgetPush() {
    PiggyManager::Instance->PushOnFull = PiggyManager::Instance->PushOnLogin = false;
}

}  // namespace

void UIPiggyPush::OnCreate() {
    UIWindow::OnCreate();
    AddButtonClick("ButtonClose", [this] { Close(); });
    AddButtonClick("ButtonSure", [this] { OnSure(); });
}

void UIPiggyPush::OnShow() {
    UIWindow::OnShow();
    if (PiggyManager::Instance->PushOnLogin) GA::LogEvent("Piggy:Login_emerge");
    if (PiggyManager::Instance->PushOnFull) GA::LogEvent("Piggy:Main_emerge");
    ShowTexts();
}

bool UIPiggyPush::HasEnded() {
    return PiggyManager::Instance->IsLossNew();
}

void UIPiggyPush::ShowTexts() {
    const PiggyManager& piggy = *PiggyManager::Instance;
    std::string price = "OK", description;
    if (piggy.IsCanOpen()) {
        price = piggy.IsFree() ? Get("Piggy_Open_Free") : "$" + TypeExtend::ToString(piggy.GetPiggyPrice());
        description = Get(piggy.IsPiggyFull() ? "Piggy_Push_2" : "Piggy_Tip_CanOpen");
    } else {
        description = StringHelper::Replace(Get("Piggy_Push_1"), "MIN", std::to_string(piggy.GetMinOpenCoin()));
        description = StringHelper::Replace(description, "MAX", std::to_string(piggy.GetMaxCoin()));
        ForgetPush();
    }
    GetChildComponent<engine::Label>("LabelCoin")->SetText(piggy.GetCoinText());
    GetChildComponent<engine::Label>("LabelDes")->SetText(description);
    GetChildComponent<engine::Label>("LabelPrice")->SetText(price);
}

void UIPiggyPush::OnSure() {
    if (!PiggyManager::Instance->IsCanOpen()) return Close();
    // The reminder counts as the reason until the bank was opened.
    UIWindowManager::Singleton->GetUIWindow<UIPiggyBreak>()->PopUp(false);
}

void UIPiggyPush::OnCloseWindow() {
    UIWindow::OnCloseWindow();
    ForgetPush();
}
