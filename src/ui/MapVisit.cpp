/*
 * Runs the round of questions on a visit: Begin makes it due, and Ask raises Asks, then runs the
 * offers held back, then raises Invites. Remind and Invite pass windows on to MapPopManager, which
 * calls NoteCome for each that it hands out.
 */
#include "ui/MapVisit.h"

#include "core/GlobalVars.h"
#include "core/Stored.h"
#include "ui/MapPopManager.h"
#include "ui/UIWindow.h"

namespace {

// The day since which the invitation waits; none for one that doesn't.
Stored<engine::DateTime> WaitsSince(const std::string& window) {
    return Stored<engine::DateTime>("Invitation_" + window);
}

}  // namespace

void MapVisit::Begin() {
    m_hasCome.clear();
    AskAgain();
}

void MapVisit::BeginAnew() {
    m_hasComeToday.clear();
    Begin();
}

void MapVisit::Ask() {
    // Cleared before the listeners run, so an AskAgain from one of them makes another round due.
    if (!std::exchange(m_hasToAsk, false)) return;
    Asks();
    for (const engine::Call& offer : std::exchange(m_newOffers, {})) engine::Guard("offer on the map", offer);
    Invites();
}

void MapVisit::OfferNew(engine::Call offer) {
    if (!m_hasToAsk) return offer();
    m_newOffers.push_back(std::move(offer));
}

bool MapVisit::Remind(UIWindow* window, int slot) {
    return window != nullptr && !HasCome(window->TemplateName()) && MapPopManager::SetPopWindowInMap(window, slot);
}

bool MapVisit::Invite(UIWindow* window, int slot) {
    constexpr int Many = 2, TooMany = 3;
    if (window == nullptr || HasCome(window->TemplateName())) return false;
    Stored<engine::DateTime> since = WaitsSince(window->TemplateName());
    const engine::DateTime today = GlobalVars::TimeNow().Date();
    // The first day is stored even if there is no room now, so the invitation has priority on a
    // later day.
    if (since == engine::DateTime()) since = today;
    // With one window come and one waiting, a new invitation is refused, as 2 isn't below 2. One
    // from an earlier day still passes and goes one place ahead.
    const int others = static_cast<int>(m_hasCome.size()) + MapPopManager::GetPopWindowCount();
    if (since.Get() < today) return others < TooMany && Remind(window, slot - 1);
    return others < Many && Remind(window, slot);
}

void MapVisit::NoteCome(const std::string& window) {
    m_hasCome.insert(window);
    m_hasComeToday.insert(window);
    Stored<engine::DateTime> since = WaitsSince(window);
    if (since.Get() != engine::DateTime()) since = engine::DateTime();
}
