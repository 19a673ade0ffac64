#include "anim/AnimationLengths.h"

#include "anim/AgileScriptableObject.h"
#include "anim/StoredItem.h"
#include "engine/scene/Templates.h"

AnimationLengths::AnimationLengths(const std::filesystem::path& assets) {
    // Without a screen nobody else has said where the files are.
    if (engine::Templates::Folder().empty()) engine::Templates::SetFolder(assets / "windows");
    if (!AgileScriptableObject::Instance) AgileScriptableObject::Load();
    for (const std::string& name : AgileScriptableObject::Instance->GetAllAgileNames())
        m_seconds[name] = AgileScriptableObject::Instance->GetDuration(name);
    for (const std::string folder : {"", "pieces/"})
        for (const std::filesystem::path& file : StoredAnimation::FilesIn(folder.c_str()))
            if (const engine::ClipPtr clip = engine::Clip::Get(folder + file.stem().string()))
                m_seconds.emplace(file.stem().string(), clip->Length);
}

float AnimationLengths::Of(std::string_view name) const {
    const auto found = m_seconds.find(name);
    if (found == m_seconds.end()) throw engine::Error("there is no animation " + std::string(name));
    return found->second;
}
