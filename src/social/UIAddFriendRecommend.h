// The suggested players once more, with a button that asks all of them. Whoever closes it goes on with the newest
// stage.
#pragma once

#include "social/UIAddFriend.h"

class UIAddFriendRecommend : public UIAddFriend {
public:
    void OnCreate() override;
    void OnShow() override;

private:
    void OneKeyAddBtn();
};
