// Windows that the map opens by name, because they belong to higher rooms. Where there is no such window,
// nothing is queued and nothing opens.
#pragma once

#include <string>
#include <string_view>

namespace MapWindows {

// The usual place in the queue (see MapPopManager), and that of presents: what was promised comes before what is new.
inline constexpr int OfferSlot = 5, PresentSlot = 4;

bool Exists(const std::string& name);
bool IsVisible(std::string_view name);
// A pop-up is open, whichever.
bool IsPopUpOpen();
// Lets it wait until the map is idle; false where there is none.
bool Queue(const std::string& name, int slot);
// The same for what was promised, and for invitations; see MapVisit.
bool Remind(const std::string& name, int slot);
bool Invite(const std::string& name);
// The window waits no longer.
void Withdraw(const std::string& name);
// Opens it now, through the current state; false where there is none.
bool PopUp(const std::string& name, bool isSubWindow = false);
// The same for one that needs the back end, once the player is logged in. A tutorial doesn't wait for that.
void PopUpOnline(const std::string& name);

}  // namespace MapWindows
