// Objects built from the XML files in assets/windows/, each read once. Windows lie in the folder itself
// ("UIPrefab/UIMessageBox" is UIMessageBox.xml), everything else in a folder there ("Effects/Star" is
// Effects/Star.xml).
#pragma once

#include <filesystem>
#include <string>
#include <string_view>

#include "engine/scene/Component.h"

namespace engine::Templates {

// The template itself: an object outside the scene, never active there; clone it. None when the file is missing or
// faulty, which is logged with file and line.
Object Get(const std::string& name);
bool Exists(const std::string& name);  // there is a file

// A clone of it, named like the template; none when it is missing.
Object Instantiate(const std::string& name, Object parent = {});

// Reads a template from text; for tests and tools. Throws an Error with file and line.
Object Parse(std::string_view xml, const std::string& file);

void SetFolder(std::filesystem::path folder);
const std::filesystem::path& Folder();
// Every template there is, by name.
std::vector<std::string> Names();

// Destroys a template that is no longer needed, or all of them.
void Release(const std::string& name);
void ReleaseAll();

}  // namespace engine::Templates
