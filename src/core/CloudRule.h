// How the cloud keeps a stored value of the player, and which of the two holds when they differ.
#pragma once

#include <string_view>

enum class CloudSyncMode : int {
    UseBetter,  // the higher; of lists, number by number
    UseLower,
    UseServer,
    UseClient,
    Customer,  // the services that own the value merge it
    Mix,       // the device's, when it is the server's with the changes made meanwhile
};

struct CloudRule {
    std::string_view Key;  // in the player's record; empty: the cloud doesn't keep it
    CloudSyncMode UploadMode = CloudSyncMode::UseBetter;
    CloudSyncMode DownloadMode = CloudSyncMode::UseBetter;
    // In a merge, a number above it counts as none: a day that a clock set wrong has left would win for ever.
    int (*Highest)() = nullptr;
    // The value tells what the player was given. Another device may have given it meanwhile, so it is merged not only
    // at the log-in, but whenever the record is read again.
    bool IsGiven = false;

    constexpr CloudRule Given() const {
        CloudRule rule = *this;
        rule.IsGiven = true;
        return rule;
    }

    static constexpr CloudRule ByOwner(std::string_view key) {
        return {key, CloudSyncMode::Customer, CloudSyncMode::Customer};
    }
    static constexpr CloudRule OfDevice(std::string_view key) {
        return {key, CloudSyncMode::UseClient, CloudSyncMode::UseClient};
    }
    static constexpr CloudRule UpTo(int (*highest)(), std::string_view key) {
        return {key, CloudSyncMode::UseBetter, CloudSyncMode::UseBetter, highest};
    }
};
