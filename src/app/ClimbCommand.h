#pragma once

// The driver's command "climb": a player who wins stage after stage, and takes all that comes.
void RegisterClimbCommand();
