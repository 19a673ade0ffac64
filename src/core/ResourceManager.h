// Loads what was prepared for the game: templates of windows, effects and other objects by their path, and the
// configuration texts by their file name. A missing one is none; the caller decides what that means.
#pragma once

#include <filesystem>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "core/ResourcePackage.h"
#include "engine/base/Event.h"
#include "engine/base/OrderedMap.h"
#include "engine/scene/Object.h"
#include "engine/services/Routine.h"

// Where templates come from: a package from the web, one that the disk keeps once it was fetched, or the game itself.
enum class UseFilePath { WebBundlePath, LocalBundlePath, LocalPath };

class ResourceManager {
public:
    static inline ResourceManager* Singleton = nullptr;

    // There is one; a second one throws.
    ResourceManager();
    ~ResourceManager() { Singleton = nullptr; }
    ResourceManager(const ResourceManager&) = delete;
    ResourceManager& operator=(const ResourceManager&) = delete;

    // The template of a window, of an effect, or of any path. Clone it.
    engine::Object GetUIPrefabByName(const std::string& key);
    engine::Object GetEffects(const std::string& name) { return GetPrefabByName("Effects/" + name); }
    engine::Object GetPrefabByName(const std::string& path) { return LoadResource(0, path); }
    // The same from the package of that number, where one was loaded and packages are in use.
    engine::Object LoadResource(int package, const std::string& path);

    UseFilePath useFilePath = UseFilePath::LocalPath;
    // Fetches a package, once for each number. Where that fails, the game's own templates stay in use.
    engine::Routine LoadPackage(std::string address, int package);
    // The package's number, and the part of it that has arrived.
    engine::Event<int, float> OnLoadProgressEvent;

    // Loads a window's template ahead of time, in one of the next fixed steps; GetUIPrefabByName hands it out once.
    void BuffUIPrefab(const std::string& key) { m_requests.push_back(key); }
    // The fixed step calls it.
    void Update();

    // The text of that file name: the downloaded one, else the built-in one, else that of the language's folder; empty
    // where there is none.
    static std::string LoadTextFile(const std::string& fileName);
    // The built-in text, else the one in the language's folder ("En_Config/").
    static std::optional<std::string> FindBuiltInText(const std::string& fileName, const std::string& languageFolder);
    // The name of the language's folder, but for the exceptions of Thai.
    static std::string LanguageFolder();

    // Writes a built-in text back to its file, which must be there. Only on a developer's machine; elsewhere nothing
    // happens.
    static void WriteEditedText(const std::string& fileName, std::string_view content);

    // Makes the built-in texts known: the assets' folders "config", with a folder a language in it ("En_Config"), and
    // "levels".
    static void AddTextFolders(const std::filesystem::path& assets);

private:
    std::vector<std::string> m_requests;
    engine::OrderedMap<std::string, engine::Object> m_buffedUIPrefab;
    engine::OrderedMap<int, std::unique_ptr<ResourcePackage>> m_packageMap;  // empty while they are on their way
};
