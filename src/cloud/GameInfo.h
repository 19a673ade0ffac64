// The operator's record for all games, read into memory: which versions there are, and in its body the notices, reward
// codes and roll-backs.
#pragma once

#include <memory>
#include <vector>

#include "cloud/CloudObject.h"
#include "cloud/CloudReward.h"
#include "cloud/CloudRollBack.h"
#include "cloud/NoticeItem.h"
#include "core/GameVersion.h"

class GameInfo : public std::enable_shared_from_this<GameInfo> {
public:
    // Nothing is known.
    GameInfo() = default;
    // Takes the record's switches at once.
    explicit GameInfo(std::shared_ptr<CloudObject> data);

    std::vector<GameVersion> Version;
    std::vector<CloudRollBack> RollBacks;
    std::vector<CloudReward> RewardCodes;
    std::vector<NoticeItem> Notices;
    // The body has been read. A later download that fails takes that back, but keeps what was read.
    bool HasGetDataFromServer = false;

    // Reads the rules about versions on a job, and takes the switches of purchases. What can't be read counts as empty.
    void InitAsync(engine::Call finished);
    // Downloads and reads the body. The call comes once, and tells whether there was one.
    void DownLoadBody(const engine::Callback<void(bool isThere)>& finished);

private:
    void ReadBody(const std::string& text, const engine::Callback<void(bool isThere)>& finished);

    std::shared_ptr<CloudObject> m_data;
};
