// What a control does when it is used. Setting a new action replaces the old one.
#pragma once

#include <functional>
#include <type_traits>
#include <utility>

#include "engine/scene/Object.h"

namespace engine {

// A click's action; it may take the object that was tapped: [] { … } or [](Object tapped) { … }.
class ClickAction {
public:
    ClickAction() = default;
    ClickAction(std::nullptr_t) {}
    template <typename Callable>
    requires(!std::is_same_v<std::remove_cvref_t<Callable>, ClickAction> &&
             (std::is_invocable_v<Callable&, Object> || std::is_invocable_v<Callable&>))
        ClickAction(Callable callable) {
        if constexpr (std::is_invocable_v<Callable&, Object>)
            m_action = std::move(callable);
        else
            m_action = [callable = std::move(callable)](Object) mutable { callable(); };
    }
    explicit operator bool() const { return static_cast<bool>(m_action); }
    void operator()(Object tapped) const { m_action(tapped); }

private:
    std::function<void(Object)> m_action;
};

// An action of this kind of control is running.
template <typename Kind>
inline bool ChangeRuns = false;

// Runs the change action of a control, guarded; but not while an action of the same kind of control is running.
template <typename Kind, typename Action, typename... Args>
void RunChange(const char* where, const Action& action, const Args&... args) {
    if (ChangeRuns<Kind> || !action) return;
    ChangeRuns<Kind> = true;
    const Action kept = action;  // it may replace itself
    Guard(where, [&] { kept(args...); });
    ChangeRuns<Kind> = false;
}

}  // namespace engine
