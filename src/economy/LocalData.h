// Puts in order what the device keeps of the player: the progress, the head, the coins and the hearts.
#pragma once

namespace LocalData {

// At the start, once the game's tables are there; and after a reset of the account.
void Load();
// After it: chooses the effects on the first run.
void CheckFirstRun();
// Once the gates are known, too: whoever has finished the newest stage, and waits at no gate, may go on.
void OpenNextStage();

}  // namespace LocalData
