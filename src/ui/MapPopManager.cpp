#include "ui/MapPopManager.h"

#include <algorithm>

#include "engine/base/Log.h"

bool MapPopManager::SetPopWindowInMap(UIWindow* window, int slot) {
    auto& slots = InMapNeedPopWindowList;
    if (window == nullptr || slot < 0 || std::ranges::find(slots, window) != slots.end()) return false;
    for (; slot < SlotCount; ++slot) {
        if (slots[slot] != nullptr) continue;
        slots[slot] = window;
        return true;
    }
    engine::Log::Error("Too more pop ui in map please check again!");
    return false;
}

UIWindow* MapPopManager::GetMapPopWindow() {
    for (UIWindow*& slot : InMapNeedPopWindowList)
        if (slot != nullptr) return std::exchange(slot, nullptr);
    return nullptr;
}

int MapPopManager::GetPopWindowCount() {
    return SlotCount - static_cast<int>(std::ranges::count(InMapNeedPopWindowList, nullptr));
}

void MapPopManager::ClearMapPopWindow() {
    while (UIWindow* window = GetMapPopWindow()) Dropped(window);
}

void MapPopManager::Forget(const UIWindow* window) {
    std::ranges::replace(InMapNeedPopWindowList, const_cast<UIWindow*>(window), static_cast<UIWindow*>(nullptr));
}
