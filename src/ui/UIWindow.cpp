/*
 * Takes a window from hidden through its show effects to shown, and back the same way. ShowWindow
 * and HideWindow run the hooks and start the effect players; OnUpdate then asks the players each
 * frame and calls the matching OnShowEffectPlayOver or OnHideEffectPlayOver when they are through.
 * Without effects that end comes within the same call. Hooks and waiting actions may show, hide or
 * destroy the window, which is why the state is read again after them. Pop-ups go through the
 * application's current state instead of straight to ShowWindow.
 */
#include "ui/UIWindow.h"

#include "core/BaseApplication.h"
#include "core/MBSingleton.h"
#include "core/State.h"
#include "engine/base/Log.h"
#include "engine/scene/Button.h"
#include "engine/scene/Camera.h"
#include "engine/scene/Curtain.h"
#include "engine/scene/Panel.h"
#include "engine/scene/TouchLock.h"
#include "engine/services/Resources.h"
#include "ui/UIEffectPlayer.h"
#include "ui/UIToolkits.h"
#include "ui/UIWindowManager.h"

namespace {

// The slot is emptied before the action runs, so the action can put a new one there, and showing
// or hiding the window from inside it doesn't run it twice.
void RunOnce(engine::Call& action) {
    if (const engine::Call waiting = std::exchange(action, nullptr)) waiting();
}

State* CurrentState() {
    return BaseApplication::BaseSingleton != nullptr ? BaseApplication::BaseSingleton->mCurGameState : nullptr;
}

}  // namespace

void UIWindow::ShowWindow() {
    if (uiWindowState == UIWindowStateEnum::PlayingShowEffect || uiWindowState == UIWindowStateEnum::Show) return;
    if (!mUIObject) {
        // Whoever waits for the window must go on.
        engine::Log::Error("the window " + prefabName + " has nothing to show");
        RunOnce(m_showFinishEffect);
        return;
    }
    if (uiWindowState == UIWindowStateEnum::PlayingHideEffect) {
        // The hiding is brought to its end first, so that whoever waits for it is served before
        // the window comes again.
        OnHideEffectPlayOver();
        if (Visible() || !mUIObject) return;  // its action has shown or destroyed it
    }
    // While this is set, the state is still Hide, so a HideWindow called from OnOpen or OnPreShow
    // can only leave a note in m_goesAtOnce. The note is acted on after OnShow.
    m_isOpening = true;
    m_goesAtOnce = false;
    // A window that returns from below another pop-up keeps its depth and isn't opened a second
    // time.
    if (!ComesBack()) {
        if (UIWindowManager::Singleton != nullptr && !KeepsDepth()) UIWindowManager::Singleton->PutInFront(*this);
        OnOpen();
    }
    OnPreShow();
    m_isOpening = false;
    // After OnPreShow, which may have added objects with players of their own.
    GatherEffects();
    DoShowWindow();

    if (!m_curtain) m_curtain = mUIObject.GetOrAdd<engine::Curtain>();
    m_curtain->Lower();
    // While the curtain is down the show effects are held back; OnUpdate starts them once it has
    // risen. Until then the window counts as PlayingShowEffect, even if it has no effects.
    m_waitsForPictures = m_curtain->IsDown();
    const bool isComing = m_waitsForPictures || StartShowEffects();
    uiWindowState = isComing ? UIWindowStateEnum::PlayingShowEffect : UIWindowStateEnum::Show;
    // The new state is set before the hook, so a HideWindow from OnShow takes the normal way out.
    OnShow();
    if (std::exchange(m_goesAtOnce, false)) return HideWindow(false);
    // OnShow may have hidden it again.
    if (uiWindowState == UIWindowStateEnum::Show) OnShowEffectPlayOver();
}

// Players that don't play on showing are marked as finished, so AllShown needn't wait for them.
// Disabled ones are left alone here and passed over there.
bool UIWindow::StartShowEffects() {
    bool hasEffect = false;
    for (const engine::Ref<UIEffectPlayer>& player : mEffectPlayerList) {
        if (!player || !player->IsEnabled()) continue;
        if (player->PlayWhileShowWindow) {
            player->ShowEffect();
            hasEffect = true;
        } else {
            player->SetShowOver();
        }
    }
    return hasEffect;
}

void UIWindow::HideWindow(bool bShowEffect) {
    m_goesAtOnce = m_isOpening;
    if (uiWindowState == UIWindowStateEnum::Hide || uiWindowState == UIWindowStateEnum::PlayingHideEffect) return;
    if (uiWindowState == UIWindowStateEnum::PlayingShowEffect) {
        // A showing that is cut short still counts as finished, so its waiting action runs before
        // the window goes.
        OnShowEffectPlayOver();
        if (uiWindowState != UIWindowStateEnum::Show) return;  // its action has hidden it
    }
    // Otherwise OnUpdate would go on waiting for the curtain and start the show effects of a
    // window that is leaving.
    m_waitsForPictures = false;
    // No touches during the hide effects; OnHideEffectPlayOver opens the lock again.
    EnableColliders(false);
    if (!State::IsCovered(this)) EndOpening();

    bool hasEffect = false;
    for (const engine::Ref<UIEffectPlayer>& player : mEffectPlayerList) {
        if (!player) continue;
        if (!player->PlayWhileHideWindow) {
            player->SetHideOver();
        } else if (bShowEffect) {
            player->HideEffect();
            hasEffect = true;
        } else {
            player->SetResetWhenShow();
        }
    }
    uiWindowState = hasEffect ? UIWindowStateEnum::PlayingHideEffect : UIWindowStateEnum::Hide;
    // With hide effects the root stays active until OnUpdate finds them finished.
    if (!hasEffect) DoHideWindow();
    OnHide();
    // OnHide may have shown it again.
    if (uiWindowState == UIWindowStateEnum::Hide) OnHideEffectPlayOver();
}

// If the window is shown already, the call below returns at once and the action is kept for the
// next showing.
void UIWindow::ShowWindow(engine::Call finishEffectFunc) {
    m_showFinishEffect = std::move(finishEffectFunc);
    ShowWindow();
}
void UIWindow::HideWindow(engine::Call finishEffectFunc) {
    m_hideFinishEffect = std::move(finishEffectFunc);
    HideWindow(true);
}

void UIWindow::SetVisible(bool visible) {
    if (visible)
        ShowWindow();
    else
        HideWindow(true);
}

void UIWindow::OnShowEffectPlayOver() {
    // Set before the action runs, so that a HideWindow from it doesn't come back here to end the
    // showing again.
    uiWindowState = UIWindowStateEnum::Show;
    RunOnce(m_showFinishEffect);
    if (UIWindowManager::Singleton == nullptr) return;
    UIWindowManager::Singleton->WindowShowed(ClassName(typeid(*this)));
    UIWindowManager::Singleton->WindowShown(prefabName);
}

void UIWindow::OnHideEffectPlayOver() {
    uiWindowState = UIWindowStateEnum::Hide;
    EnableColliders(true);
    RunOnce(m_hideFinishEffect);
    if (UIWindowManager::Singleton != nullptr) UIWindowManager::Singleton->WindowHidden(prefabName);
}

void UIWindow::OnUpdate() {
    if (m_waitsForPictures) {
        if (m_curtain->IsDown()) return;
        m_waitsForPictures = false;
        if (!StartShowEffects()) return OnShowEffectPlayOver();
    }
    if (uiWindowState == UIWindowStateEnum::PlayingHideEffect && AllHidden()) {
        // Before the hooks and the action: one of them may show the window again, and its root
        // must then stay active.
        DoHideWindow();
        OnHideEffectPlayOver();
    }
    if (uiWindowState == UIWindowStateEnum::PlayingShowEffect && AllShown()) OnShowEffectPlayOver();
    // By index: an effect's end may destroy the window, which empties the list.
    for (size_t i = 0; i < mEffectPlayerList.size(); ++i)
        if (const engine::Ref<UIEffectPlayer> player = mEffectPlayerList[i]) player->DoUpdate();
    if (IsStaying() && HasEnded()) Close();
}

// The walk doesn't stop at the first player that is still busy, so that each finished one is
// reported. With one finished and one playing, the first is reported and the answer is false. An
// idle player holds nothing up. The state is checked last because a report may have hidden the
// window.
bool UIWindow::AllShown() {
    bool all = true;
    for (size_t i = 0; i < mEffectPlayerList.size(); ++i) {
        const engine::Ref<UIEffectPlayer> player = mEffectPlayerList[i];
        if (!player || !player->IsEnabled()) continue;  // nobody starts such a player
        if (player->IsShowOver())
            OnShowEffectPlayOver(player->Owner().Name());
        else if (!player->IsIdle())
            all = false;
    }
    return all && uiWindowState == UIWindowStateEnum::PlayingShowEffect;
}

bool UIWindow::AllHidden() {
    bool all = true;
    for (size_t i = 0; i < mEffectPlayerList.size(); ++i) {
        const engine::Ref<UIEffectPlayer> player = mEffectPlayerList[i];
        if (!player) continue;
        if (player->IsHideOver())
            OnHideEffectPlayOver(player->Owner().Name());
        else
            all = false;
    }
    return all && uiWindowState == UIWindowStateEnum::PlayingHideEffect;
}

void UIWindow::PopUp(bool isSubWindow) {
    State* state = CurrentState();
    if (state == nullptr) return ShowWindow();
    if (IsPopUp()) return;
    if (isSubWindow)
        state->PopUpSubWindow(this);
    else
        state->PopUpWindow(this);
}

void UIWindow::ClosePopUp() {
    if (State* state = CurrentState()) state->ClosePopUpWindow(true);
}

void UIWindow::Close() {
    if (IsPopUp()) return ClosePopUp();
    if (State* state = CurrentState(); state != nullptr && state->CloseCovered(this)) return;
    HideWindow(true);
}

bool UIWindow::IsPopUp() const {
    const State* state = CurrentState();
    return state != nullptr && state->GetPopUpWindow() == this;
}

void UIWindow::SetAnchor(engine::Object anchorObject) {
    // The depth along z is kept from the template; position and scale are set anew because they
    // now count from the anchor.
    const float z = mUIObject.LocalPosition().z;
    mUIObject.SetParent(anchorObject);
    mUIObject.SetLocalPosition({0, 0, z});
    mUIObject.SetLocalScale({1, 1, 1});
}

// Turns the inner depths from relative to absolute: with the window at 5, an inner panel at 1 goes
// to 6. It must run once for a window, as a second run would add the depth again.
void UIWindow::LiftInnerPanels() {
    m_panel = mUIObject.Get<engine::Panel>();
    m_templateDepth = Depth();
    for (const engine::Ref<engine::Panel>& panel : mUIObject.GetAll<engine::Panel>())
        if (panel != m_panel) panel->SetDepth(panel->Depth() + m_templateDepth);
}

int UIWindow::Depth() const {
    return m_panel ? m_panel->Depth() : 0;
}

void UIWindow::SetDepth(int depth) {
    if (!m_panel || Depth() == depth) return;
    // Worked out before the loop, which moves the window's own panel too and so changes Depth().
    // From 5 to 25 the lift is 20, and an inner panel at 6 goes to 26.
    const int lift = depth - Depth();
    for (const engine::Ref<engine::Panel>& panel : mUIObject.GetAll<engine::Panel>())
        panel->SetDepth(panel->Depth() + lift);
}

void UIWindow::GatherEffects() {
    mEffectPlayerList.clear();
    mUIObject.GetAll(mEffectPlayerList);
    for (const engine::Ref<UIEffectPlayer>& player : mEffectPlayerList) player->CreateEffect();
}

void UIWindow::ReportMissing(std::string_view name) const {
    engine::Log::Missing("the window " + prefabName + " lacks the control " + std::string(name));
}

void UIWindow::ReleaseWindow() {
    EndCalls();
    EndOpening();
    LeaveStates();
    // Set directly, without HideWindow: no hide effects play, and neither OnHide nor the waiting
    // hide action is called for it.
    uiWindowState = UIWindowStateEnum::Hide;
    mEffectPlayerList.clear();
    if (mUIObject) {
        mUIObject.SetActive(false);
        mUIObject.Destroy();
    }
    mUIObject = {};
    engine::Resources::ReleaseUnused();
}

void UIWindow::DoShowWindow() {
    mUIObject.SetActive(true);
    EnableColliders(true);
    if (UIWindowManager::Singleton != nullptr) UIWindowManager::Singleton->WindowComes(prefabName);
}
void UIWindow::DoHideWindow() {
    if (mUIObject) mUIObject.SetActive(false);
}

void UIWindow::EnableColliders(bool val) {
    if (!mUIObject) return;
    // The lock is added to the root at the first use and kept for later calls.
    if (!m_touchLock) m_touchLock = mUIObject.GetOrAdd<engine::TouchLock>();
    val ? m_touchLock->Open() : m_touchLock->Close();
}

bool UIWindow::AddChildComponentMouseClick(std::string_view name, engine::ClickAction callBack) {
    const bool isBound = mUIObject && UIToolkits::AddChildComponentMouseClick(mUIObject, name, std::move(callBack));
    if (!isBound) ReportMissing(name);
    return isBound;
}

engine::Ref<engine::Button> UIWindow::AddButtonClick(std::string_view name, engine::ClickAction callBack) {
    const engine::Ref<engine::Button> button = GetChildComponent<engine::Button>(name);
    // A missing button has been reported by GetChildComponent already.
    if (button) UIToolkits::AddChildComponentMouseClick(button->Owner(), std::move(callBack));
    return button;
}

engine::Rect UIWindow::GetRect() const {
    return UIToolkits::GetUIObjectScreenRect(mUIObject, CurCamera);
}
engine::Rect UIWindow::GetChildRect(std::string_view name) const {
    if (!mUIObject) return {};
    return UIToolkits::GetUIObjectScreenRect(UIToolkits::FindChildCheckActive(mUIObject, name), CurCamera);
}
engine::Vector2 UIWindow::GetChildPos(std::string_view name) const {
    if (!mUIObject) return {};
    return UIToolkits::GetUIObjectScreenPos(UIToolkits::FindChildCheckActive(mUIObject, name), CurCamera);
}
