// Puts in order what the device keeps of the player: the progress, the head, the coins and the hearts.
#pragma once

namespace LocalData {

// At the start, once the game's tables are there; and after a reset of the account.
void Load();
// After it: chooses the effects on the first run.
void CheckFirstRun();

}  // namespace LocalData
