// What others may like.
#pragma once

#include <string>

#include "cloud/CloudKey.h"
#include "cloud/CloudObject.h"

class CloudUserPublicData : public CloudObject {
public:
    CloudUserPublicData() { Set("DataType", 6); }

    CloudKey<int> Sentiment{*this, "Value1"};  // likes received
    CloudKey<int> SentimentChance{*this, "Value2"};
};
