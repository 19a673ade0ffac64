// The driver's commands for who plays: what the player owns, how far the player is, and everything that is stored.
#pragma once

void RegisterPlayerCommands();
