// What scripts can do with a level: swap, tap cells, wait for the board, and print it.
#pragma once

// Nothing happens when they are there already.
void RegisterLevelCommands();
