/*
 * Shows a given text in a window that its cancel button hides.
 */
#include "ads/UIMockADS.h"

#include "core/GameAudio.h"
#include "engine/app/MainLoop.h"
#include "ui/UIWindowManager.h"

void UIMockADS::MockADS(const std::string& ads) {
    UIMockADS& window = *UIWindowManager::Singleton->GetUIWindow<UIMockADS>();
    window.SetText(ads);
    window.ShowWindow();
}

void UIMockADS::OnCreate() {
    UIWindow::OnCreate();
    m_message = GetChildComponent<engine::Label>("MockMsg");
    AddButtonClick("CancelBtn", [this] { HideWindow(true); });
}

// A game that stands still stays silent.
void UIMockADS::OnHide() {
    UIWindow::OnHide();
    // During a standstill the sound is left alone here, since Standstill::End turns it on again.
    if (!engine::MainLoop::StandsStill()) GameAudio::UnPause(0);
}
