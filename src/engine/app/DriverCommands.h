// The commands that every program understands: waiting, touching, looking.
#pragma once

#include <string>

namespace engine {

// Nothing happens when they are there already.
void RegisterDriverCommands();

// Touches the object of that name, or at that path, for commands that find their way. False where it can't be seen.
bool TapIfVisible(const std::string& name);

}  // namespace engine
