// A visit to the map, which begins at the title or after a level, and what the player is told there. The queue of
// windows (ui/MapPopManager.h) forgets: a tutorial empties it, and it ends with the game. So whoever has promised him
// something stores that until it was taken or seen, and is asked for it on each visit:
//
//     MapVisit::Asks.Add(Tied([this] {
//         if (IsRewardDue()) MapVisit::Remind(UIWindowManager::Singleton->GetUIWindow<UIReward>(), 5);
//     }));
#pragma once

#include <set>
#include <string>
#include <vector>

#include "engine/base/Event.h"

class UIWindow;

class MapVisit {
public:
    static void Begin();
    // The first visit of another day, or of another player.
    static void BeginAnew();

    // Before anything waits: who has to end the telling of what came before? He opens his window at once. The map asks
    // in each frame in which the player stands still.
    static inline engine::Event<> Tells;
    // Who has promised something that the player hasn't had yet? Then: who has an invitation for him?
    static inline engine::Event<> Asks, Invites;
    // Asks once more: something new may be due, or what waited was dropped.
    static void AskAgain() { m_hasToAsk = true; }
    static bool IsAskDue() { return m_hasToAsk; }
    // Asks where that is due. The map does so while the player stands still, so that no tutorial drops the answers.
    static void Ask();

    // Runs an offer of something new, but not before the map has asked for what was promised.
    static void OfferNew(engine::Call offer);

    // Lets the window wait in the queue, unless it has come on this visit: once closed, it stays away until the next.
    static bool Remind(UIWindow* window, int slot);
    // The same for an invitation. Where two windows come, it waits for another visit or day. On the next day it is
    // among the first, but never the fourth.
    static bool Invite(UIWindow* window, int slot);

    // The player has seen that window on this visit. The queue notes those that it brings; whoever opens one that it
    // shall not bring once more says so.
    static void NoteCome(const std::string& window);
    static bool HasCome(const std::string& window) { return m_hasCome.contains(window); }
    // The same since the start of the game, or since midnight.
    static bool HasComeToday(const std::string& window) { return m_hasComeToday.contains(window); }

private:
    static inline std::set<std::string> m_hasCome, m_hasComeToday;
    static inline bool m_hasToAsk = false;
    static inline std::vector<engine::Call> m_newOffers;
};
