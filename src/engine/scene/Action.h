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

}  // namespace engine
