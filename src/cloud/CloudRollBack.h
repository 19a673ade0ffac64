// Sets players back to what they had before a version of the game that went wrong.
#pragma once

#include <string>

struct CloudRollBack {
    int FromVersion = 0;
    int ToVersion = 0;          // whose record is of a later one goes back to this
    bool IsOpen = false;        // else it is only for the accounts below
    std::string DebugAccounts;  // with commas between
    std::string Reason;

    template <typename Fields>
    void DescribeJson(Fields& fields) {
        fields("FromVersion", FromVersion);
        fields("ToVersion", ToVersion);
        fields("IsOpen", IsOpen);
        fields("DebugAccounts", DebugAccounts);
        fields("Reason", Reason);
    }
};
