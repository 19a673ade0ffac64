#include "map/UIBlockComplete.h"

#include "engine/scene/Label.h"
#include "map/AreaGates.h"
#include "map/MapController.h"
#include "map/UIBlocker.h"
#include "ui/UIToolkits.h"

void UIBlockComplete::OnCreate() {
    UIWindow::OnCreate();
    AddButtonClick("ConfirmBtn", [] { OpenCurrentGate(); });
    AddButtonClick("CancelBtn", [] { ClosePopUp(); });
}

void UIBlockComplete::OnShow() {
    UIWindow::OnShow();
    UIToolkits::SetActive(mUIObject.Find("CancelBtn"), false);
    GetChildComponent<engine::Label>("StarCount")
        ->SetText("[88ff88]" + std::to_string(AreaGates::StarsWon()) + "[-]/" +
                  std::to_string(CurrentGate().UnLockStar));
    if (const MapController* map = MapController::Instance)
        GetChildComponent<engine::Label>("Beyond")->SetText(map->BehindGate(CurrentGate().Stage));
}
