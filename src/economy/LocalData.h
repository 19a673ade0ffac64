// Reads back what the device keeps of the player: the profile, the purchase totals, the hearts, and the player's
// switches.
#pragma once

namespace LocalData {

// At the start, once the game's tables are there; and after a reset of the account.
void Load();
// After it: prepares the first run, and reads the switches of effects and sound.
void CheckFirstRun();

}  // namespace LocalData
