// Where this checkout of the project lies, for programs and tests that are started from it.
#pragma once

#include <string>

namespace engine {

// A path below the project's folder: InProject("assets/levels").
std::string InProject(const std::string& path = "");
// A path below the folder it was built in, where pictures and sounds are made.
std::string InBuild(const std::string& path);

}  // namespace engine
