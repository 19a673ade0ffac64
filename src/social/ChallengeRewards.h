// Pays for the place that the player had in the last challenge. The back end closes that day for one device alone, and
// that one pays, once: what is due is stored before, so that a lost answer or the game's end costs nothing.
#pragma once

#include <string>

#include "cloud/CloudGameUser.h"
#include "core/LogOut.h"
#include "core/Stored.h"
#include "engine/base/Life.h"
#include "map/MapRoles.h"

class ChallengeRewards : public engine::Living {
public:
    static inline ChallengeRewards* Instance = nullptr;
    ChallengeRewards();
    ~ChallengeRewards();

    using Paid = engine::Callback<void(const ChallengeOffer::Reward& reward)>;

    // Asks the back end to close the day, and pays. One of the two runs in the end; the second one where nothing is
    // due, another device was faster, or the network fails, which the player is told.
    void GetChallengeReward(const Paid& onSuccess, const engine::Call& onError);
    // Pays what this device has closed without hearing of it. The claim may reach the back end long after the next
    // log-in, so each record that was read can tell of it.
    void PayLateReward();

private:
    bool IsClosedHere() const;
    // The player's record is about to be sent.
    void CloseDay();
    void Close(CloudGameUser& record) const;
    void EndClaim(bool isSaved, const Paid& onSuccess, const engine::Call& onError);
    ChallengeOffer::Reward Pay();

    bool m_isClaiming = false;
    int m_closing = 0;  // the handler that is there meanwhile
    // What is due, and by which mark the record shows that this device has closed the day; without one, nothing is due.
    Stored<int> m_gold{LogOut::KeepsForAccount("ChallengeRewardGold")},
        m_reputation{LogOut::KeepsForAccount("ChallengeRewardReputation")};
    Stored<std::string> m_mark{LogOut::KeepsForAccount("ChallengeRewardMark")};
};
