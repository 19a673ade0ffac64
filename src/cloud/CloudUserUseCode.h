// A reward code that its owner has used.
#pragma once

#include <string>

#include "cloud/CloudKey.h"
#include "cloud/CloudObject.h"

class CloudUserUseCode : public CloudObject {
public:
    CloudUserUseCode() { Set("DataType", 3); }

    CloudKey<std::string> RewordCode{*this, "Value1"};
    CloudKey<engine::DateTime> UseDate{*this, "Value2"};
};
