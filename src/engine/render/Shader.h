// Compiles the renderer's small programs for the graphics card.
#pragma once

#include <cstdint>
#include <string>

namespace engine {

// Throws with the driver's words when it doesn't compile. The version line is added.
uint32_t MakeProgram(const std::string& vertexSource, const std::string& fragmentSource);

}  // namespace engine
