// What the operator tells all games: versions, notices, switches, reward codes and configuration texts. The log-in asks
// for it each time; what stays important is kept on the device.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "cloud/CloudGameUser.h"
#include "cloud/DownloadedConfig.h"
#include "cloud/GameInfo.h"
#include "cloud/NoticeItem.h"
#include "cloud/RecordBackUps.h"
#include "engine/base/Life.h"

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
    void Update();

    const std::shared_ptr<GameInfo>& GameInformation() const { return m_information; }
    // Asks for the operator's information and follows it. The action comes when all of it is there, else never.
    void GetGameInformation(const engine::Call& action = {});
    DownloadedConfig& Configuration() { return m_configuration; }

    // The notices for this player and build, the newest version first. Whoever changes one keeps them.
    std::vector<NoticeItem> LocalNotice;
    void KeepNotices() const;

    // Loads all records that the player shares into the record's lists: friends, messages, invitations, backups, used
    // codes and the public record. One of the two runs in the end, where it is given.
    static void RefreshPublicData(const std::shared_ptr<CloudGameUser>& user, engine::Call onSuccess,
                                  engine::Call onError);
    // Whether the present back end could have given this id.
    static bool ValidateUserId(const std::string& id);

    // Asks for a credit on the player's phone, five times at most. One of the two runs where he is logged in.
    void UploadPhoneFareReward(const std::string& phoneNumber, int money, const engine::Call& onSuccess,
                               const engine::Call& onError);

    // Looks up on the back end where the player came from, and keeps it there.
    void LoadUserUserType() const;
    static void SaveAdsSource(const std::string& source);

    // Deletes the player's progress on this device, and puts aside what was paid to him. The caller replaces the record
    // afterwards.
    static void ClearLocalProgress();

private:
    void TakeInformation(const std::shared_ptr<GameInfo>& information, const engine::Call& action);
    void SetGameNotices(const std::vector<NoticeItem>& notices);
    bool IsForPlayer(const NoticeItem& notice) const;
    void SelectNotices(engine::DateTime today);

    bool m_isInitFinished = false;
    std::shared_ptr<GameInfo> m_information = std::make_shared<GameInfo>();
    DownloadedConfig m_configuration;
    RecordBackUps m_backUps;
    int m_uploadPhoneFareRewardCount = 0;  // attempts that failed
};
