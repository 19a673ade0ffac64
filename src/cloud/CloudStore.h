// What the operator tells all games (versions, notices, switches, reward codes, configuration texts), and the records
// that a player shares with others. The log-in asks for both.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "cloud/CloudGameUser.h"
#include "cloud/NoticeItem.h"
#include "engine/base/Life.h"
#include "ui/CloudAnswers.h"

class CloudStore : public engine::Living {
public:
    // Null in a run that loads without the back end.
    static inline CloudStore* Instance = nullptr;

    // Begins to read the notices that are kept on the device. A second one throws.
    CloudStore();
    ~CloudStore();
    // Whether they have been read.
    bool IsInitFinished() const { return m_isInitFinished; }

    // Every fixed step once the game has loaded.
    void Update() {}

    // The notices for this player and build, the newest version first. Whoever changes one keeps them.
    std::vector<NoticeItem> LocalNotice;
    void KeepNotices() const {}

    // Redeems a code. The answer comes once; the rule is null where the code has none.
    using CodeAnswer = engine::Callback<void(RewardState state, const CloudReward* reward)>;
    void OpenRewardCode(const std::string& code, const CodeAnswer& answer);

    // Loads all records that the player shares into the record's lists: friends, messages, invitations, backups, used
    // codes and the public record. One of the two runs in the end, where it is given.
    static void RefreshPublicData(const std::shared_ptr<CloudGameUser>& user, engine::Call onSuccess,
                                  engine::Call onError);

    // Deletes the player's progress on this device. The caller replaces the record afterwards.
    static void ClearLocalProgress();

private:
    bool m_isInitFinished = true;
};
