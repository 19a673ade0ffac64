// Kept for later.
#pragma once

#include <string>

#include "cloud/CloudKey.h"
#include "cloud/CloudObject.h"

class CloudFriends : public CloudObject {
public:
    CloudFriends() { Set("DataType", 7); }

    std::string Friends;
};
