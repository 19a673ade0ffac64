// What scripts can do with the store for money: they put a local one in its place, which takes none.
#pragma once

#include <filesystem>

void RegisterStoreCommands();
// The store of that profile goes on with what it has sold. Nothing happens where there was none.
void ReopenStore(const std::filesystem::path& profile);
