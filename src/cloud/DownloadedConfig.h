// The configuration texts that the operator offers in the place of the built-in ones. After a log-in the newest set for
// this build is downloaded, where it is newer than the present one. It is kept on the device, packed, and the next
// start begins with it.
#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "cloud/CloudConfig.h"
#include "cloud/CloudConfigs.h"
#include "core/LogOut.h"
#include "core/Stored.h"
#include "engine/base/Life.h"

class DownloadedConfig : public engine::Living {
public:
    // Of the set on this device; 0 without one.
    static inline Stored<int> Version{LogOut::Keeps("DownloadedConfigVersion")};
    // The next start is without a set, and without the files that came with it.
    static void Forget();

    // Takes the texts of the last run. One that can't be read is none.
    void LoadDownloadConfig();
    // The text in the place of a built-in one, if there is one.
    std::optional<std::string> GetConfigString(const std::string& fileName) const;

    // Looks for a newer set, and downloads it.
    void TryToDownloadConfig();

private:
    using Sets = std::vector<std::shared_ptr<CloudConfigs>>;
    void GetGameVersionConfig(const engine::Callback<void(const Sets& sets)>& found) const;
    void DownloadConfig(const std::shared_ptr<CloudConfigs>& set);
    // The texts take effect where the player is in no level.
    void Take(const std::shared_ptr<const CloudConfig>& config);

    CloudConfig m_serverConfig;
};
