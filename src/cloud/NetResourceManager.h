// Pictures and other files that come without a new client. The configuration text "NetResource" lists them: a key, a
// type, the digest of the content and the address, a line each. After the log-in every listed file that is missing, or
// holds something else, is fetched into the folder of downloads.
#pragma once

#include <string>

#include "core/LogOut.h"
#include "core/Stored.h"
#include "engine/base/Life.h"
#include "engine/base/OrderedMap.h"
#include "engine/scene/Sprite.h"
#include "engine/services/Files.h"
#include "engine/services/Routine.h"

class NetResourceManager : public engine::Living {
public:
    struct NetResource {
        std::string type;  // the file's ending
        std::string md5;   // 32 digits, in lower case
        std::string url;
    };

    // Of the configuration whose files have all come.
    static inline Stored<int> DoneVersion{LogOut::Keeps("DownloadedNetResource")};

    // Reads the list when it is first used.
    static NetResourceManager& Singleton();

    // A row that can't be used is logged and left out.
    void LoadConfig();
    // Each is empty for an unknown key.
    std::string GetUrl(const std::string& key) const;
    std::string GetLocalPath(const std::string& key) const;
    std::string GetLocalUrl(const std::string& key) const;

    // Brings the folder in line with the list, unless that was done for this version of the configuration, or is under
    // way.
    void StartDownload();
    bool IsDownloading() const { return m_isDownloading; }

    // Shows a stored picture, once no download is under way. Nothing happens where there is no such file.
    void LoadNetImage(engine::Ref<engine::Picture> picture, const std::string& key, engine::Call finishCb = {});
    // Stops the last one that was asked for.
    void StopLoadNetImage() { m_imageRoutine.Stop(); }
    void ClearCache() const;

    // For whoever edits the list: fetches every file and writes its digest into the built-in list.
    void UpdateMD5();

private:
    NetResourceManager() { LoadConfig(); }

    void ReadRow(const std::vector<std::string>& fields);
    engine::Routine DownloadAll(int configVersion);
    engine::Routine ShowImage(engine::Ref<engine::Picture> picture, std::string file, engine::Call finishCb) const;
    engine::Routine WriteDigests();

    engine::OrderedMap<std::string, NetResource> m_urls;  // by key, in the order of the list
    std::string commentLine;                              // the list's first
    bool m_isDownloading = false;
    engine::RunningRoutine m_imageRoutine;
};
