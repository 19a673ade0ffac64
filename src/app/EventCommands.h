// What the game reports, for scripts. An event that no catalogue has fails them by itself.
#pragma once

void RegisterEventCommands();
