// Windows that wait until the map is idle: ten places, of which the lowest one comes first. The map takes one at a
// time.
//
// The usual places: 0 new versions and the cloud's progress, 1 privacy and notices of the server, 2 new notices, 3 the
// daily reward and the lucky draw, 5 every other offer.
#pragma once

#include <array>

#include "engine/base/Event.h"

class UIWindow;

class MapPopManager {
public:
    static constexpr int SlotCount = 10;

    // Puts the window into that place, or into the next free one after it. False where it waits already, or where all
    // are taken.
    static bool SetPopWindowInMap(UIWindow* window, int slot);
    // The window waits no longer.
    static void Withdraw(UIWindow* window);
    // Takes the next window out; null where none waits.
    static UIWindow* GetMapPopWindow();
    // A pop-up is open, whichever.
    static bool IsPopUpOpen();
    // Whether the player is on the map, and neither a window nor a cover is there or about to come.
    static bool IsMapQuiet();
    // Runs the action then: for news that come late, such as a present that an answer of the back end has brought.
    static void WhenMapIsQuiet(engine::Call action);

    static bool HasMapPopWindow() { return GetPopWindowCount() > 0; }
    static int GetPopWindowCount();
    static void ClearMapPopWindow();

    // Each window that ClearMapPopWindow drops.
    static inline engine::Event<UIWindow*> Dropped;

private:
    static inline std::array<UIWindow*, SlotCount> InMapNeedPopWindowList{};
};
