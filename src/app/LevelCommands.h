// What scripts can do with a level: swap, tap cells, wait for the board, and print it.
#pragma once

#include <string>

// Nothing happens when they are there already.
void RegisterLevelCommands();

// Ends the running level as won, after one more move. Answers its points.
std::string WinLevel();
