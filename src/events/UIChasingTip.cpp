#include "events/UIChasingTip.h"

#include "engine/scene/Label.h"
#include "engine/scene/Localization.h"
#include "events/ChasingManager.h"
#include "play/LevelKind.h"
#include "profile/LocalUser.h"
#include "ui/CountDownLabel.h"

bool UIChasingTip::IsDue() {
    const ChasingManager* hunt = ChasingManager::Instance;
    return hunt != nullptr && hunt->IsActive() && hunt->GetKeyActiveCountDown() > engine::TimeSpan() &&
           LevelKind::Current().IsNewest();
}

void UIChasingTip::OnCreate() {
    UIWindow::OnCreate();
    GetChildComponent<CountDownLabel>("LabelCountDown")->Show([] {
        return ChasingManager::Instance->GetKeyActiveCountDown();
    });
}

void UIChasingTip::OnShow() {
    UIWindow::OnShow();
    const int levels = ChasingManager::Instance->GetKeyStageId() - LocalUser::Current.StageAvailableCount;
    GetChildComponent<engine::Label>("LabelStageCount")->SetText(levels);
    GetChildComponent<engine::Label>("LabelDes")
        ->SetText(engine::Localization::Get(levels > 1 ? "ChasingLevelsLeft" : "ChasingLevelLeft"));
}
