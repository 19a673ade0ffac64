// The owner's whole record as it was on a day, one for each version of the game.
#pragma once

#include <string>

#include "cloud/CloudKey.h"
#include "cloud/CloudObject.h"

class CloudBackUpData : public CloudObject {
public:
    CloudBackUpData() { Set("DataType", 4); }

    CloudKey<int> DataVersion{*this, "Value1"};
    CloudKey<std::string> Data{*this, "Value2"};
    CloudKey<std::string> FinishedRollBack{*this, "Value3"};  // "1" once the owner has been set back to it
};
