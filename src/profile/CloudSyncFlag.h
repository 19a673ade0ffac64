// The fields of the profile that the cloud keeps a copy of, and how the two are merged.
#pragma once

#include <span>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

class LocalUser;

// Which of two values holds.
enum class CloudSyncMode : int {
    UseBetter,  // the higher; of arrays, number by number
    UseLower,
    UseServer,
    UseClient,
    Customer,  // the services that own the field merge it
    Mix,       // the device's, when it is the server's with the changes made meanwhile
};

struct CloudSyncFlag {
    using Field = std::variant<int LocalUser::*, std::vector<int> LocalUser::*, std::string LocalUser::*>;

    // Of the field. The key store has it under this name, but RemoveADS as "RemoveAD" and TotalStar not at all.
    std::string_view Name;
    Field Property;
    std::string_view CloudKey;
    CloudSyncMode UploadMode = CloudSyncMode::UseBetter;
    CloudSyncMode DownloadMode = CloudSyncMode::UseBetter;

    // All of them, in the order in which they are merged.
    static std::span<const CloudSyncFlag> All();
};
