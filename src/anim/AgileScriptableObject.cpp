#include "anim/AgileScriptableObject.h"

#include "anim/MergeAgileScriptableObject.h"
#include "anim/StoredItem.h"

void AgileScriptableObject::Load() {
    Instance = std::make_unique<AgileScriptableObject>();
    TweenerDataScriptableObject::Load();
    const std::vector<std::filesystem::path> files = StoredAnimation::FilesIn("agile");
    if (files.empty()) throw engine::Error("the stored animations are missing");
    for (const std::filesystem::path& file : files)
        engine::Guard("stored animation", [&] { Instance->ReadFile(file); });
    for (const auto& item : Instance->AgileDatas) item->FillData();
    Instance->LoadRuntimeData();
    MergeAgileScriptableObject::Load();
}

void AgileScriptableObject::ReadFile(const std::filesystem::path& file) {
    const StoredAnimation stored = StoredAnimation::Read(file);
    const auto entry = std::make_shared<AgileName>();
    entry->Name = file.stem().string();
    entry->Id = "/" + entry->Name + "/";  // never part of another's
    entry->animation = stored.clip;
    AgileNames.push_back(entry);
    m_stored.push_back(entry->Name);
    for (const StoredItem& item : stored.items) item.Store(*CreateAgileAnimation(entry->Name));
}

void AgileScriptableObject::LoadRuntimeData() {
    m_dataMaps.clear();
    for (const auto& name : AgileNames) {
        Entry entry{name, {}};
        for (const auto& item : AgileDatas)
            if (item->name.find(name->Id) != std::string::npos) entry.items.push_back(item);
        if (!m_dataMaps.emplace(name->Name, std::move(entry)).second)
            throw engine::Error("two stored animations are called " + name->Name);
    }
}

std::shared_ptr<const AgileScriptableObject::AgileName> AgileScriptableObject::GetAgileName(
    std::string_view agileName) const {
    const auto found = m_dataMaps.find(agileName);
    return found == m_dataMaps.end() ? nullptr : found->second.name;
}

const AgileScriptableObject::Items* AgileScriptableObject::GetDatas(std::string_view agileName) const {
    const auto found = m_dataMaps.find(agileName);
    return found == m_dataMaps.end() ? nullptr : &found->second.items;
}

float AgileScriptableObject::GetDuration(std::string_view agileName) const {
    const Items* items = GetDatas(agileName);
    if (items == nullptr) throw engine::Error("there is no stored animation " + std::string(agileName));
    float seconds = 0;
    for (const auto& item : *items) seconds += item->GetMaxTime();
    return seconds;
}
