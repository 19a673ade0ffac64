#include "events/UIChasingInfo.h"

#include "engine/scene/Label.h"
#include "engine/scene/Localization.h"
#include "engine/scene/ProgressBar.h"
#include "events/ChasingManager.h"
#include "map/MapController.h"
#include "map/MapWindows.h"
#include "ui/CountDownLabel.h"

namespace {

using HuntState = ChasingManager::ChasingState;

// What a state shows; texts that it hasn't stay away.
struct Look {
    const char* picture;
    const char* text;
    bool isKeyTimed;  // the time for the key is shown, in the place of the bar
    const char* button;
};

Look LookOf(const ChasingManager& hunt) {
    switch (hunt.State()) {
        case HuntState::GetBox:
            return {"IconChasing", "Chasing_Des2", true, "GO"};
        case HuntState::GetKey:
        case HuntState::Finish:
            return {"IconFinish", "Chasing_Des3", false, "OK"};
        case HuntState::Fail:
            return {"IconFailed", "Chasing_Des5", true, "OK"};
        default:
            if (hunt.IsHadBox()) return {"IconFailed", "Chasing_Des4", true, "GO"};
            return {"IconNormal", "Chasing_Des1", false, "GO"};
    }
}

}  // namespace

void UIChasingInfo::OnCreate() {
    UIWindow::OnCreate();
    GetChildComponent<CountDownLabel>("LabelKeyCountDown")->Show([] {
        return ChasingManager::Instance->GetKeyActiveCountDown();
    });
    AddButtonClick("ButtonClose", [this] { Close(); });
    AddButtonClick("ButtonChasing", [this] { ButtonChasing(); });
}

void UIChasingInfo::OnOpen() {
    UIWindow::OnOpen();
    ChasingManager::Instance->TellNews();
}

void UIChasingInfo::OnShow() {
    UIWindow::OnShow();
    RefreshView();
}

void UIChasingInfo::RefreshView() {
    const ChasingManager& hunt = *ChasingManager::Instance;
    const Look look = LookOf(hunt);
    m_shownText = look.text;
    const bool isFound = hunt.State() == HuntState::GetKey || hunt.State() == HuntState::Finish;
    for (const std::string_view picture : {"IconNormal", "IconChasing", "IconFinish", "IconFailed"})
        mUIObject.Find(picture).SetActive(picture == look.picture);
    mUIObject.Find("KeyCountDown").SetActive(look.isKeyTimed);
    mUIObject.Find("SliderTarget").SetActive(!look.isKeyTimed);
    mUIObject.Find("SpriteSliderFinish").SetActive(isFound);
    GetChildComponent<engine::ProgressBar>("SliderTarget")->SetValue(isFound ? 1 : 0);
    GetChildComponent<engine::Label>("LabelTargetCount")
        ->SetText(isFound ? engine::Localization::Get("ChasingFinish") : "0/1");
    GetChildComponent<engine::Label>("LabelDesFailed")->SetText(engine::Localization::Get(look.text));
    GetChildComponent<engine::Label>("ButtonChasing/Label")->SetText(engine::Localization::Get(look.button));
}

// The key can be lost, and the next day's hunt begin, while he looks.
void UIChasingInfo::OnUpdate() {
    UIWindow::OnUpdate();
    if (!IsStaying() || LookOf(*ChasingManager::Instance).text == m_shownText) return;
    ChasingManager::Instance->TellNews();
    RefreshView();
}

bool UIChasingInfo::IsOver() {
    return HasEnded() || !ChasingManager::Instance->HasNews();
}
// The chest that he has opened waits for him.
bool UIChasingInfo::HasEnded() {
    ChasingManager& hunt = *ChasingManager::Instance;
    hunt.CheckActive();
    return !hunt.IsActive() && hunt.State() != HuntState::GetKey;
}

void UIChasingInfo::ButtonChasing() {
    const ChasingManager& hunt = *ChasingManager::Instance;
    const HuntState state = hunt.State();
    const bool isNewOnMap = hunt.showBoxCreate || hunt.showKeyCreate;
    if (state == HuntState::GetKey) {
        MapWindows::PopUp("UIChasingReward");
        return;
    }
    Close();
    if (!isNewOnMap && !hunt.IsFinishOrFail()) MapController::OfferNext();
}

void UIChasingInfo::OnCloseWindow() {
    UIWindow::OnCloseWindow();
    ChasingManager& hunt = *ChasingManager::Instance;
    const bool isBoxNew = std::exchange(hunt.showBoxCreate, false), isKeyNew = std::exchange(hunt.showKeyCreate, false);
    if (MapController::Instance == nullptr || (!isBoxNew && !isKeyNew)) return;
    MapController::Instance->PlayChasing(isKeyNew ? ChasingIcons::Kind::Key : ChasingIcons::Kind::Box);
}
