#include "core/ResourceManager.h"

#include <array>

#include "core/GameEnviroment.h"
#include "core/GameFacts.h"
#include "engine/base/Errors.h"
#include "engine/scene/Templates.h"
#include "engine/services/Device.h"
#include "engine/services/Files.h"

namespace {

std::filesystem::path s_assets = "assets";

// The built-in text's file in one of the folders where they lie; none where there is no such file.
std::optional<std::filesystem::path> FindFile(const std::string& fileName, const std::string& languageFolder) {
    // Some names come from the back end: they never lead out of the folders.
    if (fileName.empty() || fileName[0] == '/' || fileName.find("..") != std::string::npos) return std::nullopt;
    for (const std::filesystem::path& folder :
         {s_assets / "config", s_assets / "levels", s_assets / "config" / languageFolder}) {
        std::filesystem::path file = folder / (fileName + ".txt");
        if (engine::Files::Exists(file)) return file;
    }
    return std::nullopt;
}

}  // namespace

ResourceManager::ResourceManager() {
    if (Singleton != nullptr) throw engine::Error("there is a resource manager already");
    Singleton = this;
}

engine::Object ResourceManager::GetUIPrefabByName(const std::string& key) {
    if (const engine::Object* buffered = m_buffedUIPrefab.TryGet(key)) {
        const engine::Object prefab = *buffered;
        m_buffedUIPrefab.Remove(key);
        return prefab;
    }
    return GetPrefabByName("UIPrefab/" + key);
}

engine::Object ResourceManager::GetPrefabByName(const std::string& path) const { return engine::Templates::Get(path); }

void ResourceManager::Update() {
    while (!m_requests.empty()) {
        const std::string key = std::move(m_requests.back());
        m_requests.pop_back();
        m_buffedUIPrefab.Add(key, GetPrefabByName("UIPrefab/" + key));
    }
}

std::string ResourceManager::LanguageFolder() {
    switch (GameEnviroment::Instance().CurLanguage) {
        case Language::Chinese: return "Cn_Config/";
        case Language::English: return "En_Config/";
        default: return GameEnviroment::Instance().LanguageStr() + "_Config/";
    }
}

std::string ResourceManager::LoadTextFile(const std::string& fileName) {
    if (const std::optional<std::string> downloaded = GameFacts::DownloadedText(fileName)) return *downloaded;
    const bool isThai = GameEnviroment::Instance().CurLanguage == Language::Thailand;
    return FindBuiltInText(fileName, isThai ? "Th_Config/" : LanguageFolder()).value_or("");
}

std::optional<std::string> ResourceManager::FindBuiltInText(const std::string& fileName,
                                                            const std::string& languageFolder) {
    const auto file = FindFile(fileName, languageFolder);
    return file ? engine::Files::Read(*file) : std::nullopt;
}

void ResourceManager::WriteEditedText(const std::string& fileName, std::string_view content) {
    if (!engine::Device::IsDevelopmentEditor()) return;
    const auto file = FindFile(fileName, LanguageFolder());
    if (!file) throw engine::Error("there is no configuration file " + fileName);
    engine::Files::Write(*file, content);
}

void ResourceManager::SetTextFolder(std::filesystem::path assets) { s_assets = std::move(assets); }
