// One set of configuration texts that the operator offers, for some versions of the game and one sales channel or all.
#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "cloud/CloudObject.h"
#include "core/ConfigFileItem.h"

class CloudConfigs : public std::enable_shared_from_this<CloudConfigs> {
public:
    CloudConfigs() = default;
    // Of a record of "NewGameVersionConfigs"; throws where its versions are no numbers.
    explicit CloudConfigs(std::shared_ptr<CloudObject> data);

    int ConfigVersion = 0;         // a greater one is newer
    int ConfigGameMinVersion = 0;  // of the game, both included
    int ConfigGameMaxVersion = 0;
    std::optional<std::string> ChannelName;   // empty: every channel; none: no channel at all
    std::vector<ConfigFileItem> ConfigFiles;  // none until the body has come

    void Refresh();
    // Loads the texts, and calls back only when they are there. Lives in a shared pointer until then.
    void DownLoadBody(const engine::Call& finished);

private:
    std::shared_ptr<CloudObject> m_data;
};
