// Somebody whom the owner has invited.
#pragma once

#include <string>

#include "cloud/CloudKey.h"
#include "cloud/CloudObject.h"

class CloudInviteData : public CloudObject {
public:
    CloudInviteData() { Set("DataType", 5); }

    CloudKey<std::string> PlatformUserId{*this, "Value1"};
    CloudKey<int> Platform{*this, "Value2"};
};
