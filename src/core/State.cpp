/*
 * Keeps, for each state, the pop-up that is up and the stack of those it covers. Each state enters
 * itself in s_states while it lives, so that a destroyed window can be taken out of all of them.
 * PopUpSubWindow puts the present window on the stack before PopUpWindow hides it, and
 * ClosePopUpWindow shows the last covered one again. A closing pop-up leaves m_popUpWindow before
 * it is hidden, since its hooks may pop up another.
 */
#include "core/State.h"

#include <algorithm>

#include "engine/scene/Scene.h"

namespace {

std::vector<State*> s_states;

}  // namespace

ModalWindow::~ModalWindow() {
    LeaveStates();
}
void ModalWindow::LeaveStates() const {
    State::Forget(this);
}

State::State() {
    s_states.push_back(this);
}
State::~State() {
    std::erase(s_states, this);
}

void State::Forget(const ModalWindow* window) {
    for (State* state : s_states) {
        if (state->m_popUpWindow == window) state->m_popUpWindow = nullptr;
        std::erase(state->m_popUpWindowStack, window);
    }
}

bool State::IsCovered(const ModalWindow* window) {
    return std::ranges::any_of(s_states, [window](const State* state) {
        return std::ranges::find(state->m_popUpWindowStack, window) != state->m_popUpWindowStack.end();
    });
}

void State::DeInitState() {
    // Nothing that they wait for may come up over the next state.
    for (ModalWindow* covered : m_popUpWindowStack) covered->EndOpening();
    if (ModalWindow* window = std::exchange(m_popUpWindow, nullptr)) window->HideWindow(false);
    DoDeInitState();
}

void State::PopUpWindow(ModalWindow* window) {
    if (window == nullptr || window == m_popUpWindow) return;
    if (m_popUpWindow != nullptr) m_popUpWindow->HideWindow(true);
    // Before it is shown, since it may pop up a window of its own at once.
    m_popUpWindow = window;
    window->ShowWindow();
}

void State::PopUpSubWindow(ModalWindow* window) {
    if (m_popUpWindow != nullptr) {
        // Windows of one template are covered once. With A on the stack and a second window of A's
        // template up, popping up B leaves just the first A to come back.
        const bool isStacked = std::ranges::any_of(m_popUpWindowStack, [&](const ModalWindow* stacked) {
            return stacked->TemplateName() == m_popUpWindow->TemplateName();
        });
        if (!isStacked) m_popUpWindowStack.push_back(m_popUpWindow);
    }
    PopUpWindow(window);
}

bool State::ClosePopUpWindow(bool bClose) {
    // Emptied first: whatever is found here after the hooks was opened by them.
    ModalWindow* window = std::exchange(m_popUpWindow, nullptr);
    if (window == nullptr) return false;
    window->HideWindow(true);
    if (bClose) window->OnCloseWindow();
    // What the closing window opened by itself stays; the covered one comes back after it.
    if (m_popUpWindow == nullptr && !m_popUpWindowStack.empty()) {
        ModalWindow* covered = m_popUpWindowStack.back();
        m_popUpWindowStack.pop_back();
        // Set just around the call, so that the window's ShowWindow can tell a return from a first
        // opening.
        covered->m_comesBack = true;
        PopUpWindow(covered);
        covered->m_comesBack = false;
    }
    return true;
}

bool State::CloseCovered(ModalWindow* window) {
    if (std::erase(m_popUpWindowStack, window) == 0) return false;
    window->EndOpening();
    window->OnCloseWindow();
    return true;
}

void State::LeaveHiddenPopUp() {
    // False, so the window's OnCloseWindow isn't run here.
    if (m_popUpWindow != nullptr && !m_popUpWindow->Visible()) ClosePopUpWindow(false);
}

void State::CloseAllPopUpWindow() {
    if (ModalWindow* window = std::exchange(m_popUpWindow, nullptr))
        window->HideWindow(window->Tied([window] { window->OnCloseWindow(); }));
    // The covered pop-ups are there also while the one over them closes.
    for (ModalWindow* covered : std::exchange(m_popUpWindowStack, {})) covered->EndOpening();
}

void State::RefreshColorMask() {
    // The mask is shared by all states. While none is found, each call searches again.
    if (m_colorMask) return;
    m_colorMask = engine::Scene::FindAny("ColorMaskSprite");
    if (m_colorMask) m_colorMask.SetActive(false);
}
