// Driver commands that show windows.
#pragma once

void RegisterWindowCommands();
