// The suggested players once more, with a button that asks all of them. Whoever declines goes on to the next level.
#pragma once

#include "social/UIAddFriend.h"

class UIAddFriendRecommend : public UIAddFriend {
public:
    void OnCreate() override;
    void OnShow() override;
    bool OnBackKey() override;

private:
    void OneKeyAddBtn();
};
