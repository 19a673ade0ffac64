// The services outside the game that know something of its player, or hear from him, as scripts play them: the help
// desk, the look-up of his country, and the store that he has the game from.
#pragma once

void RegisterServiceCommands();
