// Notes frames in which the picture stood still, because something on the screen lacked its texture. For scripts.
#pragma once

#include <string>

namespace engine::PictureWatch {

// After each frame.
void Look();
// When that was since the last call, and which objects showed what wasn't there; a line each.
std::string Take();

}  // namespace engine::PictureWatch
