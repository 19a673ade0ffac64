// The base of every window. A window shows and hides its root object, which the registry built from the template of the
// window's name, and waits for the effect players on it: only when each has finished does it count as shown or hidden.
//
//     class UIHello : public UIWindow {
//         void OnCreate() override {
//             UIWindow::OnCreate();
//             m_title = GetChildComponent<engine::Label>("Title");
//             AddButtonClick("CloseBtn", [this] { Close(); });
//         }
//     };
//
// Open it with UIWindowManager::Singleton->GetUIWindow<UIHello>()->PopUp(true). Overridden hooks call the base first.
#pragma once

#include <concepts>
#include <functional>
#include <string>
#include <vector>

#include "core/ModalWindow.h"
#include "engine/scene/Action.h"
#include "engine/scene/Object.h"

namespace engine {
class Button;
class Camera;
class Curtain;
class Panel;
class TouchLock;
}  // namespace engine

class UIEffectPlayer;

enum class UIWindowStateEnum { Hide, PlayingShowEffect, Show, PlayingHideEffect };

// Where a window hangs on its root; the registry's `UIWindowManager::Anchor`.
enum class UIAnchor { Center, TopLeft, Top, TopRight, Left, Right, BottomLeft, Bottom, BottomRight };

class UIWindow : public ModalWindow {
public:
    // The root that a window lives under: the game area or the UI.
    enum class WindowCamera { GameCamera, UICamera };

    // What a class of windows decides about itself.
    virtual WindowCamera GetDefaultCamera() const { return WindowCamera::UICamera; }
    // Whether the window stays behind those that were opened since, however often it comes and goes.
    virtual bool KeepsDepth() const { return false; }
    virtual UIAnchor GetDefaultAnchor() const { return UIAnchor::Center; }
    // False: the window takes the scene object of its name, where it stands.
    virtual bool IsCreateFromPrefab() const { return true; }

    // Both do nothing where the window is on its way there already. With `bShowEffect` false it goes at once.
    void ShowWindow() override;
    void HideWindow(bool bShowEffect) override;
    // The action runs once, when the window has been shown or hidden the next time; it replaces one that still waits.
    void ShowWindow(engine::Call finishEffectFunc);
    void HideWindow(engine::Call finishEffectFunc) override;
    template <typename Action>
    requires std::invocable<Action&>
    void HideWindow(Action finishEffectFunc) { HideWindow(engine::Call(std::move(finishEffectFunc))); }
    void SetShowWindowCallback(engine::Call action) { m_showFinishEffect = std::move(action); }
    void SetHideWindowCallback(engine::Call action) { m_hideFinishEffect = std::move(action); }

    bool Visible() const override { return uiWindowState != UIWindowStateEnum::Hide; }
    // On the screen, and not on its way out.
    bool IsStaying() const { return Visible() && uiWindowState != UIWindowStateEnum::PlayingHideEffect; }
    void SetVisible(bool visible);
    UIWindowStateEnum WindowState() const { return uiWindowState; }

    // The hooks of a class of windows; another is OnCloseWindow, when the player closes a pop-up for good.
    virtual void OnCreate() {}  // once; the root object is there, and inactive
    // Before OnPreShow, once an opening: for what is booked, granted or offered. The two hooks after it come again when
    // the window returns from below another pop-up, also from one that is popped up here.
    virtual void OnOpen() {}
    virtual void OnPreShow() {}  // before the root object is activated
    virtual void OnShow() {}     // it is active, and its effects have begun
    virtual void OnHide() {}     // its hide effects have begun
    virtual void OnDestory() {}  // before the registry destroys it
    // All effects have ended. The base goes on to the new state and runs the waiting action.
    virtual void OnShowEffectPlayOver();
    virtual void OnHideEffectPlayOver();
    // The player on that object has finished; again each frame until all have.
    virtual void OnShowEffectPlayOver(const std::string& effectName) {}
    virtual void OnHideEffectPlayOver(const std::string& effectName) {}
    // What it tells of has ended while it waited for the map: it opens no more.
    virtual bool IsOver() { return HasEnded(); }
    // The time of what it offers has run out, and nothing waits there to be taken: it closes by itself.
    virtual bool HasEnded() { return false; }
    // Every frame while it isn't hidden. The base advances the effects.
    virtual void OnUpdate();
    // Values of the player have changed while it is on the screen: it shows those that there are now.
    virtual void OnRecordChanged() {}
    // The back key, while the window is on the screen: true where the window has acted on it, or refuses it. Else the
    // state goes on, which closes the pop-up.
    virtual bool OnBackKey() { return false; }

    engine::Object mUIObject;  // the root; none where the template is missing
    WindowCamera CurWindowCamera = WindowCamera::UICamera;
    engine::Ref<engine::Camera> CurCamera;
    int mUIFlag = 0;
    bool CheckWindowFlag(int flag) const { return (mUIFlag & flag) != 0; }

    // The component on the descendant of that name, or none, which is logged once. For one that a template may leave
    // out, ask mUIObject.
    template <typename T>
    engine::Ref<T> GetChildComponent(std::string_view name) const {
        const engine::Ref<T> found = mUIObject ? mUIObject.Get<T>(name) : engine::Ref<T>();
        if (!found) ReportMissing(name);
        return found;
    }
    // Binds the button of that name, in the place of what it did before. False, or none, where there is none.
    bool AddChildComponentMouseClick(std::string_view name, engine::ClickAction callBack);
    engine::Ref<engine::Button> AddButtonClick(std::string_view name, engine::ClickAction callBack);

    // Places on the screen in logical units from its top left, y counting downwards from 0 to negative numbers.
    engine::Rect GetRect() const;
    engine::Rect GetChildRect(std::string_view name) const;
    engine::Vector2 GetChildPos(std::string_view name) const;

    // Pops the window up through the application's current state: over the pop-up, which comes back when this window
    // closes, or in its place. Nothing where it is the pop-up already.
    void PopUp(bool isSubWindow);
    // Closes the current pop-up for good.
    static void ClosePopUp();
    bool IsPopUp() const;
    // Closes this window for good: as the pop-up that it is, from below another one, or else by itself.
    void Close();

    // Whether anything in the window takes touches.
    void EnableColliders(bool val);
    // Of its panel, and with it of those inside, whose depths in the template count from the window's.
    int Depth() const;
    void SetDepth(int depth);
    // The root object's flag alone: no effect, no hook, no change of state.
    void HideWindowWithoutInvoke() { DoHideWindow(); }

    // Its key in the registry, and the name of its template.
    const std::string& TemplateName() const override { return prefabName; }

private:
    friend class UIWindowManager;

    void SetAnchor(engine::Object anchorObject);
    void LiftInnerPanels();
    // Takes over the effect players that are new on its objects, such as those of rows.
    void GatherEffects();
    void ReportMissing(std::string_view name) const;
    void ReleaseWindow();
    void DoShowWindow();
    // Answers whether there are any.
    bool StartShowEffects();
    void DoHideWindow();
    // Whether every player of the list has come to the end of what it plays; reports those that have.
    bool AllShown();
    bool AllHidden();

    std::string prefabName;
    UIWindowStateEnum uiWindowState = UIWindowStateEnum::Hide;
    std::vector<engine::Ref<UIEffectPlayer>> mEffectPlayerList;
    engine::Ref<engine::TouchLock> m_touchLock;
    engine::Ref<engine::Curtain> m_curtain;
    bool m_isOpening = false;            // its hooks before it is shown run
    bool m_goesAtOnce = false;           // one of them has opened another window in its place, or over it
    bool m_waitsForPictures = false;     // before its show effects
    engine::Ref<engine::Panel> m_panel;  // of the root object; none where it has none
    int m_templateDepth = 0;
    engine::Call m_showFinishEffect, m_hideFinishEffect;
};
