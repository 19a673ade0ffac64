#pragma once

// The driver's command that fills the back end with other players: "players 12".
void RegisterFriendCommands();
