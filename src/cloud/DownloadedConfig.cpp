/*
 * Keeps a map of configuration texts by name, restores it from the device at the start and
 * replaces it with a newer set from the back end. A new set passes through TryToDownloadConfig,
 * GetGameVersionConfig, DownloadConfig and Take: the sets are listed, one is chosen, fetched and
 * stored, and it reaches m_serverConfig when no level is running. LoadDownloadConfig empties the
 * map first, so it belongs before that path, not after it. Both outcomes of the choice, with and
 * without a download, end by setting DownloadConfigFinished and calling StartDownload.
 */
#include "cloud/DownloadedConfig.h"

#include <algorithm>

#include "cloud/CloudLog.h"
#include "cloud/NetResourceManager.h"
#include "core/BaseApplication.h"
#include "core/DB.h"
#include "core/GameEnviroment.h"
#include "core/GlobalVars.h"
#include "core/LogOut.h"
#include "core/Timer.h"
#include "core/ZipHelper.h"
#include "engine/base/Errors.h"
#include "engine/services/Json.h"
#include "leveldata/CapsConfig.h"

namespace {

const std::string ContentsKey = LogOut::Keeps("DownloadedConfigContent");

// The tables that a running game can read anew. All other texts are read when they are needed.
void ReloadTables(const CloudConfig& config) {
    // Wraps a member function so that it fits into one list with the static loaders.
    // CapsConfig::Instance is looked up when the loader runs, not when the list is built.
    const auto table = [](void (CapsConfig::*load)()) { return [load] { (CapsConfig::Instance.get()->*load)(); }; };
    const std::pair<const char*, std::function<void()>> tables[] = {
        {"Items", CapsConfig::LoadItems},
        {"BigGrids", CapsConfig::LoadBigGridsData},
        {"HardLevel", CapsConfig::LoadHardLevel},
        {"GameDifficulty", CapsConfig::LoadGameDifficultys},
        {"LevelMap", table(&CapsConfig::LoadLevelMap)},
        {"PayScores", table(&CapsConfig::LoadPayScores)},
        {"FailedTimesMap", table(&CapsConfig::LoadFailedTime)},
        {"HardScores", table(&CapsConfig::LoadHardScores)},
    };
    // A table without a text in this set isn't loaded anew. Each load has its own guard, so that
    // one bad table doesn't keep the next ones from loading.
    for (const auto& [name, load] : tables)
        if (config.LocalMap.Contains(name)) engine::Guard(name, load);
}

std::string Pack(const CloudConfig& config) {
    // Begins as an object, so that an empty map is written as {} and not as null.
    engine::Json texts = engine::Json::object();
    for (const auto& [name, text] : config.LocalMap) texts[name] = text;
    return ZipHelper::GZipCompressString(engine::PrintJson(texts));
}

bool IsInLevel() {
    return GlobalVars::IsLoading || IsOfLevel(GlobalVars::CurAppFlow());
}

}  // namespace

// With Version back at 0, a set of version 1 counts as newer again. The texts already in memory
// stay, as this touches stored values only.
void DownloadedConfig::Forget() {
    DB::DeleteKey(ContentsKey);
    Version = NetResourceManager::DoneVersion = 0;
}

void DownloadedConfig::LoadDownloadConfig() {
    // Emptied first, so that nothing of an earlier set remains where the device holds none. The
    // rest undoes Pack: unzip, parse, one entry for each name.
    m_serverConfig = {};
    if (!DB::HasKey(ContentsKey)) return;
    engine::Guard("downloaded configuration", [this] {
        const engine::Json texts = engine::ParseJson(ZipHelper::GZipDecompressString(DB::GetString(ContentsKey)));
        for (const auto& [name, text] : texts.items()) m_serverConfig.LocalMap.Set(name, text.get<std::string>());
    });
}

std::optional<std::string> DownloadedConfig::GetConfigString(const std::string& fileName) const {
    const std::string* text = m_serverConfig.LocalMap.TryGet(fileName);
    return text == nullptr ? std::nullopt : std::optional(*text);
}

// Asks for the records without a condition; the choice by build and channel is made by the caller.
// A record that can't be read is left out, and after a failed request the callback isn't called.
void DownloadedConfig::GetGameVersionConfig(const engine::Callback<void(const Sets& sets)>& found) const {
    CloudBucket("NewGameVersionConfigs")
        .Query(CloudQuery(), Tied([found](const CloudObjects& records, const CloudRequestState& state) {
                   if (!state.ResponseSuccess) return;
                   Sets sets;
                   for (const std::shared_ptr<CloudObject>& record : records)
                       engine::Guard("set of configuration texts",
                                     [&] { sets.push_back(std::make_shared<CloudConfigs>(record)); });
                   // Newest first, which newestOf relies on: versions 3, 7, 5 become 7, 5, 3.
                   // Equal versions keep the order in which they came.
                   std::ranges::stable_sort(sets, std::greater(), [](const auto& set) { return set->ConfigVersion; });
                   found(sets);
               }));
}

void DownloadedConfig::TryToDownloadConfig() {
    GetGameVersionConfig(Tied([this](const Sets& sets) {
        const GameEnviroment& build = GameEnviroment::Instance();
        // The first match is the newest, because the sets come sorted. Both limits belong to the
        // range: a set for 10 to 20 fits build 20, but not 21.
        const auto newestOf = [&](const std::string& channel) -> std::shared_ptr<CloudConfigs> {
            for (const std::shared_ptr<CloudConfigs>& set : sets)
                if (set->ConfigGameMinVersion <= build.clientVersionNumber &&
                    build.clientVersionNumber <= set->ConfigGameMaxVersion && set->ChannelName == channel)
                    return set;
            return nullptr;
        };
        // A set for this sales channel keeps the general ones away, however old it is.
        std::shared_ptr<CloudConfigs> set = newestOf(build.GetChannelName());
        // With a channel set of version 4 and a general one of version 9, the channel's is chosen;
        // if Version is 4 already, nothing is downloaded.
        if (set == nullptr) set = newestOf("");
        if (set != nullptr && set->ConfigVersion > Version) return DownloadConfig(set);
        GlobalVars::DownloadConfigFinished = true;
        NetResourceManager::Singleton().StartDownload();
    }));
}

void DownloadedConfig::DownloadConfig(const std::shared_ptr<CloudConfigs>& set) {
    CloudLog::Log(set->ChannelName->empty() ? "Start to download base config" : "Start to download channel config");
    set->DownLoadBody(Tied([this, set] {
        const auto config = std::make_shared<CloudConfig>();
        // Of two files with the same name the first one counts.
        for (const ConfigFileItem& file : set->ConfigFiles)
            if (!config->LocalMap.Contains(file.FileName)) config->LocalMap.Add(file.FileName, file.Content);
        // Carries the result from the job to the call that follows it; both hold the same string.
        const auto packed = std::make_shared<std::string>();
        BaseApplication::RunAsync(
            [config, packed] { *packed = Pack(*config); }, Tied([this, set, config, packed] {
                // An empty or unpacked set isn't stored, so Version stays and a later try fetches
                // the set again. Take runs either way, as the finished flag depends on it.
                if (!config->LocalMap.Empty() && !packed->empty()) {
                    // The text goes before its version. If the game ended between the two, the old
                    // number would just cause another download; the other way round, the device
                    // would claim a set that it doesn't hold.
                    DB::SetString(ContentsKey, *packed);
                    Version = set->ConfigVersion;
                    CloudLog::Log("Config file upgrage to version " + std::to_string(set->ConfigVersion));
                }
                Take(config);
            }));
    }));
}

void DownloadedConfig::Take(const std::shared_ptr<const CloudConfig>& config) {
    // The first function is the condition to wait for, the second what happens then. Loading
    // counts as being in a level, so the tables don't change under a level that is being built.
    Timer::AddDelayFunc([] { return !IsInLevel(); }, Tied([this, config] {
                            m_serverConfig = *config;
                            ReloadTables(m_serverConfig);
                            GlobalVars::DownloadConfigFinished = true;
                            CloudLog::Log("[kiicloud] Download Config Success");
                            NetResourceManager::Singleton().LoadConfig();
                            NetResourceManager::Singleton().StartDownload();
                        }));
}
