// What an application state knows of the windows that it pops up. The window base class implements it. A window that is
// destroyed while a state still refers to it is forgotten by the state.
#pragma once

#include <string>

#include "engine/base/Life.h"

class ModalWindow : public engine::Living {
public:
    ModalWindow() = default;
    virtual ~ModalWindow();

    // Shows the window with its show effects; nothing while it is shown already.
    virtual void ShowWindow() = 0;
    // Hides the window, with its hide effects when asked; nothing while it is hidden already.
    virtual void HideWindow(bool bShowEffect) = 0;
    // Hides the window with its hide effects; the action runs once, when it has hidden.
    virtual void HideWindow(engine::Call onHidden) = 0;
    // The window is closed for good, not only put away.
    virtual void OnCloseWindow() {}
    // On the screen, also while it comes or goes.
    virtual bool Visible() const = 0;
    // While it is being shown: it comes back from below another pop-up, which has closed.
    bool ComesBack() const { return m_comesBack; }

    // The name of the window's template, which is its key among all windows.
    virtual const std::string& TemplateName() const = 0;

    // The function, tied to this opening of the window, for answers and delayed calls: it ends when the window closes
    // for good, not when another one covers it. What is Tied lasts as long as the object, which may be the whole run.
    template <typename Function>
    engine::TiedCall<Function> WhileOpen(Function function) const {
        return m_opening.Tied(std::move(function));
    }

protected:
    void EndOpening() { m_opening.EndCalls(); }
    // Takes the window out of every state, as its destructor does too.
    void LeaveStates() const;

private:
    friend class State;
    bool m_comesBack = false;
    engine::Living m_opening;
};
