// Builds the objects that a template's XML describes. Only Templates.cpp uses it.
#pragma once

#include <string>
#include <string_view>

#include "engine/scene/Object.h"

namespace engine {

// The template's root, outside the scene. Throws an Error with file and line.
Object ReadTemplate(std::string_view xml, const std::string& file);

}  // namespace engine
