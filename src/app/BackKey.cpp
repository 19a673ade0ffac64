/*
 * Stops at the first window that answers true, and fetches a window only once it is known to be
 * visible.
 */
#include "app/BackKey.h"

#include <algorithm>

#include "ui/UIWindowManager.h"

bool TakesBackKey(std::initializer_list<std::string_view> windows) {
    UIWindowManager& registry = *UIWindowManager::Singleton;
    return std::ranges::any_of(windows, [&](std::string_view name) {
        return registry.IsVisible(name) && registry.GetUIWindow(name)->OnBackKey();
    });
}
