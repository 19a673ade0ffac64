// The subscription: whether the player has it, when it is offered, and what it gives. For some minutes after each daily
// reward every level begins with a booster, and as long as it runs, scores count more. It exists where the title and
// the operator both open it.
#pragma once

#include "core/BaseManager.h"
#include "core/LogOut.h"
#include "core/PurchasedItem.h"
#include "core/Stored.h"

class SubscribeManager : public Manager<SubscribeManager> {
public:
    // Where the player saw the offer; the names are reported.
    enum class SubscribeFrom : int {
        Null,
        confirm_free_login,
        confirm_free_shop,
        confirm_free_heart,
        confirm_free_fail,
        confirm_free_active,
    };
    static constexpr PurchasedItem RewardStageItem = PurchasedItem::ItemPreGame_AddEatColor;

    SubscribeManager();

    static bool IsOpen();
    // Bought, though perhaps over.
    bool HadSubscribe() const;
    bool SubscribeValidity() const;
    // The time after a reward in which levels begin with the booster.
    bool IsRewardItem() const;
    bool HasSubscribedBefore() const { return m_hadFree; }

    // Each lets the offer wait in the map's queue, unless the player has the subscription.
    void PushSubscribeOnLogin();
    void PushSubscribeOnStore();
    void PushWhenNoHeart();        // once a day
    void PushWhenFail(int stage);  // from the second failure in a row on
    int StageFailNumber = 0;       // the stage of the last failure; 0 begins anew

    // The player has bought it.
    void OnSubscribeSuccess();
    // Once a day while it runs: the window of the reward waits for the map until it was taken.
    void SendSubscribeReward();
    void GetSubscribeReward();
    // Whether the reward is the one that comes with the purchase, in a box.
    bool IsFirstReward() const { return isClickReward; }
    // The subscription has run out. A free trial that had taken the ads away gives them back.
    void CancelSubscribe();

private:
    void Offer(SubscribeFrom from, const char* event);

    SubscribeFrom subscribeFrom = SubscribeFrom::Null;
    bool isClickReward = false;
    Stored<bool> m_isRewardDue{LogOut::GoesWithPlayer("KEY_SUBSCRIBE_REWARD_DUE")};
    Stored<engine::DateTime> m_lastReward{LogOut::Keeps("KEY_LAST_REWARD_DATE_LONG")};  // UTC, like the next
    Stored<engine::DateTime> m_lastNoHeart{LogOut::Keeps("KEY_LAST_NOHEART_DATE_LONG")};
    Stored<bool> m_hadFree{LogOut::Keeps("KEY_HAD_FREE_SUBSCRIBE")};
    Stored<bool> m_isBooked{LogOut::Keeps("KEY_SUBSCRIBE_SUCCESS")};  // until it is known to be over
};

std::string_view NameOf(SubscribeManager::SubscribeFrom from);
