#include "cloud/CloudFriendData.h"

#include "leveldata/CapsConfig.h"

int CloudFriendData::StageCount() {
    return CapsConfig::Instance->TotalStageCount;
}
