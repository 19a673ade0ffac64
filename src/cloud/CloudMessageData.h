// A message in its owner's inbox. Like all records that players share, it lies in "GameUserShareData", where they have
// the same keys and "DataType" tells them apart.
#pragma once

#include <string>

#include "cloud/CloudKey.h"
#include "cloud/CloudObject.h"
#include "server/KiiMsgType.h"

class CloudMessageData : public CloudObject {
public:
    CloudMessageData() { Set("DataType", 1); }

    CloudKey<KiiMsgType> MsgType{*this, "Value1"};
    CloudKey<std::string> MsgData{*this, "Value2"};
    CloudKey<std::string> DisplayName{*this, "Value3"};  // of the sender, as the next two
    CloudKey<std::string> FromUserId{*this, "Value4"};
    CloudKey<std::string> HeadUrl{*this, "Value5"};

    void Check() const override {
        MsgType.Get();
        for (const char* time : {"_created", "_modified"}) Get<double>(time);
    }

    bool IsRead = false;
    bool IsFinished = false;  // what reading it set off has come to its end
};
