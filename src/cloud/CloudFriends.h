// The kind of shared record that is reserved for a player's list of friends. No game writes one.
#pragma once

#include <string>

#include "cloud/CloudKey.h"
#include "cloud/CloudObject.h"

class CloudFriends : public CloudObject {
public:
    CloudFriends() { Set("DataType", 7); }

    std::string Friends;
};
