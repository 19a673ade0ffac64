/*
 * Finds templates and texts by trying several sources in a fixed order. Templates come from a
 * loaded package when packages are in use, else from the game's own; LoadPackage fills the package
 * map over several frames, and Update turns requested window names into buffered templates. Texts
 * are looked for among the downloaded ones, then in "Config/", then in the language's folder and
 * last in the English one. AddTextFolders has to register those folders before the built-in texts
 * can be found under these prefixes.
 */
#include "core/ResourceManager.h"

#include "core/BackEnd.h"
#include "core/GameEnviroment.h"
#include "engine/base/Errors.h"
#include "engine/scene/Templates.h"
#include "engine/services/Device.h"
#include "engine/services/Files.h"
#include "engine/services/Http.h"
#include "engine/services/Resources.h"

namespace {

// The resource of a built-in text, else the one in the language's folder; none where there is neither.
engine::ResourcePointer FindText(const std::string& fileName, const std::string& languageFolder) {
    // "Config/" comes first, so a text there hides one of the same name in a language's folder.
    for (const std::string& folder : {std::string("Config/"), languageFolder})
        if (engine::ResourcePointer text = engine::Resources::Load(folder + fileName, ".txt")) return text;
    // A developer may work on a text that lies elsewhere.
    if (!engine::Device::IsDevelopmentEditor()) return nullptr;
    const std::optional<std::string> text = engine::Files::Read(fileName);
    return text ? std::make_shared<const engine::Resource>(engine::Resource{fileName, *text}) : nullptr;
}

}  // namespace

ResourceManager::ResourceManager() {
    // A constructor that throws runs no destructor, so the first manager stays registered.
    if (Singleton != nullptr) throw engine::Error("there is a resource manager already");
    Singleton = this;
}

engine::Object ResourceManager::GetUIPrefabByName(const std::string& key) {
    if (const engine::Object* buffered = m_buffedUIPrefab.TryGet(key)) {
        // Copied before Remove, because buffered points into the map.
        const engine::Object prefab = *buffered;
        m_buffedUIPrefab.Remove(key);
        return prefab;
    }
    return GetPrefabByName("UIPrefab/" + key);
}

engine::Object ResourceManager::LoadResource(int package, const std::string& path) {
    const std::unique_ptr<ResourcePackage>* loaded = m_packageMap.TryGet(package);
    // A null entry is a package still on its way; until it arrives the game's own templates serve.
    // Once it is loaded, a path that it lacks gives none, without a second look among the game's
    // own.
    const bool isPacked = useFilePath != UseFilePath::LocalPath && loaded != nullptr && *loaded != nullptr;
    return isPacked ? (*loaded)->Load(path) : engine::Templates::Get(path);
}

// The address is taken by value, as the routine runs on after the caller's string may be gone.
engine::Routine ResourceManager::LoadPackage(std::string address, int package) {
    if (useFilePath != UseFilePath::LocalPath && !m_packageMap.Contains(package)) {
        // Set before the first wait, so that a second call for this number meanwhile sees the
        // entry and doesn't fetch again.
        m_packageMap.Set(package, nullptr);
        const auto request = std::make_shared<engine::HttpRequest>(address);
        request->UseCache = useFilePath == UseFilePath::LocalBundlePath;
        request->Send();
        while (!request->Ended()) {
            OnLoadProgressEvent(package, request->Progress());
            co_await engine::NextFrame();
        }
        const engine::HttpAnswer* answer = request->Answer();
        // A failed fetch or unreadable bytes throw before Set is done, which leaves the null entry
        // in place. The check below recognises the failure by it and removes the entry, so that a
        // later call can try again.
        engine::Guard("package " + address, [&] {
            if (answer == nullptr || !answer->Success()) throw engine::Error("it can't be fetched");
            m_packageMap.Set(package, std::make_unique<ResourcePackage>(answer->Data));
        });
        // Another time it may be there.
        if (*m_packageMap.TryGet(package) == nullptr) m_packageMap.Remove(package);
    }
    // Reached also when there was nothing to fetch, so the routine takes at least one frame.
    co_await engine::NextFrame();
}

void ResourceManager::Update() {
    // Empties the whole list in one step, the latest request first.
    while (!m_requests.empty()) {
        const std::string key = std::move(m_requests.back());
        m_requests.pop_back();
        m_buffedUIPrefab.Add(key, GetPrefabByName("UIPrefab/" + key));
    }
}

std::string ResourceManager::LanguageFolder() {
    switch (GameEnviroment::Instance().CurLanguage) {
        case Language::Chinese:
            return "Cn_Config/";
        case Language::English:
            return "En_Config/";
        default:
            return GameEnviroment::Instance().LanguageStr() + "_Config/";
    }
}

std::string ResourceManager::LoadTextFile(const std::string& fileName) {
    // A downloaded text wins even when it is empty.
    if (const std::optional<std::string> downloaded = BackEnd::Current().DownloadedText(fileName)) return *downloaded;
    const bool isThai = GameEnviroment::Instance().CurLanguage == Language::Thailand;
    // What a language lacks is read in English.
    for (const std::string& folder : {isThai ? "Th_Config/" : LanguageFolder(), std::string("En_Config/")})
        if (const std::optional<std::string> text = FindBuiltInText(fileName, folder)) return *text;
    return "";
}

std::optional<std::string> ResourceManager::FindBuiltInText(const std::string& fileName,
                                                            const std::string& languageFolder) {
    const engine::ResourcePointer text = FindText(fileName, languageFolder);
    return text ? std::optional(text->Bytes) : std::nullopt;
}

void ResourceManager::WriteEditedText(const std::string& fileName, std::string_view content) {
    if (!engine::Device::IsDevelopmentEditor()) return;
    // The same search as for reading, so the edit goes to the file that the search finds first:
    // the one in "Config/" before that of the language.
    const engine::ResourcePointer text = FindText(fileName, LanguageFolder());
    if (!text) throw engine::Error("there is no configuration file " + fileName);
    engine::Files::Write(text->File, content);
}

void ResourceManager::AddTextFolders(const std::filesystem::path& assets) {
    // Both folders share one prefix, so callers needn't know whether a text is a level or a
    // configuration.
    engine::Resources::AddFolder(assets / "config", "Config/");
    engine::Resources::AddFolder(assets / "levels", "Config/");
    // A subfolder "En_Config" becomes the prefix "En_Config/", the form that LanguageFolder
    // returns. A missing "config" folder makes the iterator throw.
    for (const auto& folder : std::filesystem::directory_iterator(assets / "config"))
        if (folder.is_directory()) engine::Resources::AddFolder(folder, folder.path().filename().string() + "/");
}
