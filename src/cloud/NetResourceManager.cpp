#include "cloud/NetResourceManager.h"

#include <algorithm>

#include "cloud/DownloadedConfig.h"
#include "core/BaseApplication.h"
#include "core/ResourceManager.h"
#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "engine/services/Codec.h"
#include "engine/services/Http.h"
#include "engine/services/Picture.h"
#include "leveldata/CapsConfig.h"

namespace {

constexpr const char* List = "NetResource";

// They become the name of a file.
bool IsPlainName(const std::string& name) {
    const auto isPlain = [](unsigned char letter) { return std::isalnum(letter) || letter == '_' || letter == '-'; };
    return !name.empty() && std::ranges::all_of(name, isPlain);
}

bool IsWebAddress(const std::string& url) {
    return url.starts_with("http://") || url.starts_with("https://");
}

// What a job knows of a file.
struct File {
    std::string path, md5;
    bool isRight = false;
};

// Runs the work on a thread of its own, and waits for its end. Hand over a variable: the compiler destroys what is made
// inside a co_await twice.
engine::Routine InBackground(std::function<void()> work) {
    const auto isOver = std::make_shared<bool>(false);
    BaseApplication::RunAsync(std::move(work), engine::Free([isOver] { *isOver = true; }));
    while (!*isOver) co_await engine::NextFrame();
}

// The content is empty where nothing could be fetched.
engine::Routine Fetch(std::string url, std::shared_ptr<std::string> content) {
    const auto request = std::make_shared<engine::HttpRequest>(url);
    request->Send();
    while (!request->Ended()) co_await engine::NextFrame();
    const engine::HttpAnswer* answer = request->Answer();
    if (answer != nullptr && answer->Success()) *content = answer->Data;
}

}  // namespace

NetResourceManager& NetResourceManager::Singleton() {
    static NetResourceManager manager;
    return manager;
}

void NetResourceManager::LoadConfig() {
    m_urls.Clear();
    commentLine.clear();
    CapsConfig::LoadConfigFile(
        List,
        [this](const std::vector<std::string>& fields) {
            engine::Guard("a row of NetResource", [&] { ReadRow(fields); });
        },
        [this](const std::string& comment) {
            if (commentLine.empty()) commentLine = comment;
        });
}

void NetResourceManager::ReadRow(const std::vector<std::string>& fields) {
    if (fields.size() < 4) throw engine::Error("a field is missing");
    const auto& [key, type, md5, url] = std::tie(fields[0], fields[1], fields[2], fields[3]);
    if (!IsPlainName(key) || !IsPlainName(type)) throw engine::Error("no name for a file: " + key + "." + type);
    if (!IsWebAddress(url)) throw engine::Error("no web address: " + url);
    m_urls.Add(key, {type, md5, url});
}

std::string NetResourceManager::GetUrl(const std::string& key) const {
    const NetResource* resource = m_urls.TryGet(key);
    return resource == nullptr ? "" : resource->url;
}

std::string NetResourceManager::GetLocalPath(const std::string& key) const {
    const NetResource* resource = m_urls.TryGet(key);
    return resource == nullptr ? "" : engine::Files::PersistentFolder() / (key + "." + resource->type);
}

std::string NetResourceManager::GetLocalUrl(const std::string& key) const {
    const std::string path = GetLocalPath(key);
    return path.empty() ? "" : "file:///" + path;
}

void NetResourceManager::StartDownload() {
    if (m_isDownloading) return;
    const int configVersion = DownloadedConfig::Version;
    if (configVersion > 0 && DoneVersion >= configVersion) return;
    m_isDownloading = true;
    BaseApplication::StartCoroutine(DownloadAll(configVersion));
}

// One file after the other. One that fails leaves the others alone, and makes the next run try again.
engine::Routine NetResourceManager::DownloadAll(int configVersion) {
    bool success = true;
    const engine::OrderedMap<std::string, NetResource> list = m_urls;  // it may be read again meanwhile
    for (const auto& [key, resource] : list) {
        const auto file = std::make_shared<File>(File{GetLocalPath(key), resource.md5});
        const std::function<void()> check = [file] {
            file->isRight = engine::Codec::Md5(engine::Files::Read(file->path).value_or("")) == file->md5;
        };
        co_await InBackground(check);
        if (file->isRight) continue;
        const auto content = std::make_shared<std::string>();
        co_await Fetch(resource.url, content);
        const std::function<void()> keep = [file, content] {
            if (content->empty() || engine::Codec::Md5(*content) != file->md5) return;
            engine::Files::Write(file->path, *content);
            file->isRight = true;
        };
        co_await InBackground(keep);
        success = success && file->isRight;
    }
    if (success) DoneVersion = configVersion;
    m_isDownloading = false;
}

void NetResourceManager::LoadNetImage(engine::Ref<engine::Picture> picture, const std::string& key,
                                      engine::Call finishCb) {
    const std::string file = GetLocalPath(key);
    if (file.empty() || !engine::Files::Exists(file)) return;
    m_imageRoutine = BaseApplication::StartCoroutine(ShowImage(picture, file, std::move(finishCb)));
}

engine::Routine NetResourceManager::ShowImage(engine::Ref<engine::Picture> picture, std::string file,
                                              engine::Call finishCb) const {
    while (m_isDownloading) co_await engine::NextFrame();
    const auto pixels = std::make_shared<std::optional<engine::Pixels>>();
    const std::function<void()> decode = [pixels, file] {
        *pixels = engine::DecodePicture(engine::Files::ReadExisting(file));
    };
    co_await InBackground(decode);
    if (*pixels && picture) picture->SetTexture(std::make_shared<engine::Texture>(std::move(**pixels)));
    finishCb();
}

void NetResourceManager::ClearCache() const {
    for (const auto& [key, resource] : m_urls) engine::Files::Delete(GetLocalPath(key));
}

void NetResourceManager::UpdateMD5() {
    LoadConfig();
    BaseApplication::StartCoroutine(WriteDigests());
}

engine::Routine NetResourceManager::WriteDigests() {
    std::string text = commentLine + "\n";
    const engine::OrderedMap<std::string, NetResource> list = m_urls;
    for (const auto& [key, resource] : list) {
        engine::Log::Info("正在更新" + resource.url);
        const auto content = std::make_shared<std::string>();
        co_await Fetch(resource.url, content);
        const std::string md5 = content->empty() ? resource.md5 : engine::Codec::Md5(*content);
        m_urls[key].md5 = md5;
        text += key + "\t\t\t" + resource.type + "\t\t" + md5 + "\t\t" + resource.url + "\n";
    }
    engine::Log::Info("更新完成");
    ResourceManager::WriteEditedText(List, text);
}
