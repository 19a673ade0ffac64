#include "cloud/CloudFriendData.h"

#include <algorithm>

#include "leveldata/CapsConfig.h"

namespace {

std::shared_ptr<CloudFriendData> Find(const CloudFriendData::List& list, const std::string& id) {
    const auto found = std::ranges::find(list, id, [](const auto& one) { return one->FriendUserId.Get(); });
    return found == list.end() ? nullptr : *found;
}

void KeepLater(const CloudKey<engine::DateTime>& known, CloudKey<engine::DateTime>& time) {
    if (time.Get() < known.Get()) time = known;
}

}  // namespace

void CloudFriendData::Check() const {
    for (const auto* time : {&SendHeartTime, &RequestHeartTime, &SendHelpTime, &RequestHelpTime, &LastLoginTime})
        time->Get();
    for (const auto* number : {&AvailabeStage, &FinishedStage, &TotalStars}) number->Get();
}

int CloudFriendData::StageCount() {
    return CapsConfig::Instance->TotalStageCount;
}

void CloudFriendData::KeepChanges(const List& before, const List& now, List& fetched) {
    std::erase_if(fetched, [&](const auto& one) {
        const std::string id = one->FriendUserId;
        return Find(before, id) != nullptr && Find(now, id) == nullptr;
    });
    for (const auto& known : now) {
        const std::string id = known->FriendUserId;
        if (const auto one = Find(fetched, id)) {
            KeepLater(known->RequestHeartTime, one->RequestHeartTime);
            KeepLater(known->SendHelpTime, one->SendHelpTime);
        } else if (Find(before, id) == nullptr) {
            fetched.push_back(known);
        }
    }
}
