// One state of the application: the map or a level. It gets the calls of the main loop and the back key, and owns the
// modal pop-up of the screen. One pop-up is up at a time. One that is popped up as a sub-window covers the pop-up below
// it, which comes back when the sub-window closes. The state owns no window, it only refers to them.
#pragma once

#include <vector>

#include "core/ModalWindow.h"
#include "core/StoreFront.h"
#include "engine/scene/Object.h"

class State : public engine::Living {
public:
    State();
    virtual ~State();

    // The main loop's calls: once a frame, and once a fixed step.
    virtual void Update() {}
    virtual void FixedUpdate() {}

    // Once a run, when the state has been made.
    virtual void OnCreate() { RefreshColorMask(); }
    // Entry and exit. The state that was left is torn down in the frame after the switch.
    void InitState() { DoInitState(); }
    void DeInitState();
    virtual void OnLoadLevel() {}
    virtual void OnPauseGame() {}
    virtual void OnQuitGame() {}
    virtual void OnResume() {}
    virtual void OnBackKey() {}

    // Makes the window the pop-up and shows it. The pop-up before it is hidden and forgotten.
    virtual void PopUpWindow(ModalWindow* window);
    // Pops the window up over the current pop-up, which comes back when the window closes.
    void PopUpSubWindow(ModalWindow* window);
    // Hides the pop-up and brings back the one it covered. `bClose` runs its close hook. False when there was none.
    virtual bool ClosePopUpWindow(bool bClose);
    // Closes the pop-up and forgets all that it covered.
    void CloseAllPopUpWindow();
    // Closes a window that is covered: it won't come back. False where it isn't.
    bool CloseCovered(ModalWindow* window);
    // Whether it comes back when another pop-up closes.
    static bool IsCovered(const ModalWindow* window);
    // Lets go of a pop-up that has hidden by itself, as if it had been put away. The registry of windows calls it each
    // frame, when whoever hid it has had the time to pop up the next one.
    void LeaveHiddenPopUp();
    ModalWindow* GetPopUpWindow() const { return m_popUpWindow; }
    int SubWindowCount() const { return static_cast<int>(m_popUpWindowStack.size()); }

    virtual void PopUpStageInfo() {}
    virtual void PopUpStageInfoToAviliableStage() {}
    void PopUpStoreUI(StoreTab tab, bool popsub, const std::string& opener) {
        StoreFront::Current().PopUp(tab, popsub, opener);
    }

    // Finds the mask that colours the screen behind a pop-up, and hides it; once it is found this does nothing.
    void RefreshColorMask();

protected:
    virtual void DoInitState() {}
    virtual void DoDeInitState() {}

private:
    friend class ModalWindow;
    // Takes a destroyed window out of every state.
    static void Forget(const ModalWindow* window);

    static inline engine::Object m_colorMask;

    ModalWindow* m_popUpWindow = nullptr;
    std::vector<ModalWindow*> m_popUpWindowStack;  // each window at most once, the last covered one at the end
};
