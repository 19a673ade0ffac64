// Windows that wait until the map is idle: ten places, of which the lowest one comes first. The map takes one at a
// time.
//
// The usual places: 0 new versions and the cloud's progress, 1 privacy and notices of the server, 2 new notices, 3 the
// daily reward and the lucky draw, 5 every other offer.
//
// The queue forgets: a tutorial empties it, and it ends with the game. So whoever has promised the player something
// stores that until it was taken or seen, and the map asks for it each time the player comes there:
//
//     MapPopManager::Asks.Add(Tied([this] {
//         if (IsRewardDue()) MapPopManager::Remind(UIWindowManager::Singleton->GetUIWindow<UIReward>(), 5);
//     }));
#pragma once

#include <array>
#include <set>
#include <string>

#include "engine/base/Event.h"

class UIWindow;

class MapPopManager {
public:
    static constexpr int SlotCount = 10;

    // Puts the window into that place, or into the next free one after it. False where it waits already, or where all
    // are taken.
    static bool SetPopWindowInMap(UIWindow* window, int slot);
    // The same for what was promised: also false where the window has come on this visit to the map already. Whoever
    // has closed it then has peace until the next one.
    static bool Remind(UIWindow* window, int slot);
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

    // Who has promised something that the player hasn't had yet?
    static inline engine::Event<> Asks;
    // The player comes to the map, from the title or from a level.
    static void BeginVisit();
    // The map asks once more: something new may be due, or what waited was dropped.
    static void AskAgain() { m_hasToAsk = true; }
    // The player has seen that window on this visit, whoever has opened it.
    static void NoteCome(const std::string& window) { m_hasCome.insert(window); }
    static bool HasCome(const std::string& window) { return m_hasCome.contains(window); }
    // Asks where that is due. The map does so while the player stands still, so that no tutorial drops the answers.
    static void Ask();

private:
    friend class UIWindowManager;
    // The window is destroyed.
    static void Forget(const UIWindow* window);

    static inline std::array<UIWindow*, SlotCount> InMapNeedPopWindowList{};
    static inline std::set<std::string> m_hasCome;  // windows of this visit
    static inline bool m_hasToAsk = false;
};
