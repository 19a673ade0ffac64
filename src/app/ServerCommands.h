#pragma once

#include <filesystem>

// The driver's commands for the way to the back end, "server away", and for the social platform, "platform silent".
void RegisterServerCommands();
// The way to the back end stays as it was when the game starts again on a profile.
void RestoreServer(const std::filesystem::path& profile);
