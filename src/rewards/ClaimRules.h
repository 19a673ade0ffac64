// What the windows have in common in which something is claimed.
#pragma once

namespace ClaimRules {

// A claim needs a network, unless the game does without a back end. Where there is none, a notice says so.
bool CanClaim();

// The banner that one title shows below these windows, until the player has paid for none.
void ShowBanner();
void HideBanner();

}  // namespace ClaimRules
