// The commands that every program understands: waiting, touching, looking.
#pragma once

namespace engine {

// Nothing happens when they are there already.
void RegisterDriverCommands();

}  // namespace engine
