// What a message from player to player is about. Games and the back end store the numbers.
#pragma once

enum class KiiMsgType : int {
    None,
    AskUnLockHelp,
    AskHeart,
    SendAskHeart,
    SendGiftHeart,
    AgreeUnLockHelp,
    SendFriendRequest,
    AskReduceRiddleTime,
    SendReduceRiddleTime,
    MAX,  // no message
};
