// Sends the player's record, one save at a time. Each merges the profile into the record first; where another device
// has saved meanwhile, the record is read, merged and sent again.
#pragma once

#include <memory>
#include <vector>

#include "cloud/CloudGameUser.h"
#include "engine/base/Life.h"

class RecordUploads : public engine::Living {
public:
    // `merged` runs each time when the profile has been merged, before the record is sent; `refused` where the back end
    // doesn't know the player any more, and has to end with GiveUp.
    RecordUploads(engine::Call merged, engine::Call refused)
        : m_merged(std::move(merged)), m_refused(std::move(refused)) {}

    // One of the two runs, once. An upload that comes while another runs follows that one, together with all others.
    // With `readsFirst`, it begins with what other devices have saved.
    void Add(const std::shared_ptr<CloudGameUser>& user, engine::Call onSuccess, engine::Call onError,
             bool readsFirst = false);
    bool IsRunning() const { return !m_underWay.empty(); }
    // The player leaves: all that have not ended have failed.
    void GiveUp();

private:
    struct Upload {
        std::shared_ptr<CloudGameUser> User;
        engine::Call OnSuccess, OnError;
        bool ReadsFirst;
    };

    void SendWaiting();
    void ReadAndSend();
    void MergeAndSend();
    void EndSending(const CloudRequestState& state);
    void TryLater();
    void Tell(bool isSaved);

    const engine::Call m_merged, m_refused;
    std::vector<Upload> m_underWay, m_waiting;
    int m_sendings = 0;       // of the upload that is under way
    bool m_isUnsent = false;  // the last upload, for want of a network
};
