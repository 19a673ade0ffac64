/*
 * Spends a like locally first and then brings it to the other player's public record. Until that
 * record is saved, his id stays in a list on the device, which SendKept works through again. The
 * list starts with its day, followed by the user ids.
 */
#include "social/Likes.h"

#include "cloud/CloudLoginManager.h"
#include "core/DB.h"
#include "core/GlobalVars.h"
#include "core/LogOut.h"
#include "core/TypeExtend.h"
#include "economy/RewardFeatures.h"
#include "profile/LocalUser.h"
#include "social/DailyGifts.h"
#include "social/OtherPlayers.h"
#include "ui/HudManager.h"

namespace {

const std::string KeptKey = LogOut::KeepsForAccount("LikesToSend");

// Whose likes the back end hasn't confirmed, after the day. It counts one a day from each player: until midnight, a
// like can be sent again.
std::vector<std::string> Kept() {
    const std::string today = TypeExtend::ToChallengeDay(GlobalVars::ServerTime());
    std::vector<std::string> kept = DB::GetStringArray(KeptKey);
    // A list from another day counts as empty, and the next write replaces it. The result always
    // has the day in front.
    return kept.empty() || kept.front() != today ? std::vector{today} : kept;
}

void Keep(const std::string& userId) {
    std::vector<std::string> kept = Kept();
    kept.push_back(userId);
    DB::SetStringArray(KeptKey, kept);
}

void Forget(const std::string& userId) {
    std::vector<std::string> kept = Kept();
    std::erase(kept, userId);
    DB::SetStringArray(KeptKey, kept);
}

void Send(const std::string& userId, const engine::Callback<void(int likes)>& counted) {
    const auto raise = [userId, counted](const OtherPlayers::Player& player) {
        if (player == nullptr) return;
        // A failed request leaves the id in the list for SendKept.
        CloudUserPublicData& shared = *player->PublicData;
        // Who has never been online since likes were made has no record for them.
        if (shared.Id().empty()) return Forget(userId);
        shared.Sentiment = shared.Sentiment + 1;
        shared.Save(engine::Free([userId](CloudObject* saved, const CloudRequestState&) {
            if (saved != nullptr) Forget(userId);
        }));
        // Runs without waiting for the save: 41 likes fetched give 42 here.
        counted(shared.Sentiment);
    };
    // The whole record is needed, as the likes are in its public data.
    OtherPlayers::Instance->GetOtherUserInfo(userId, true, engine::Free(raise));
}

}  // namespace

void Likes::Give(const std::string& userId, engine::Object from, const engine::Callback<void(int likes)>& counted,
                 const engine::Call& landed) {
    constexpr int Points = 2;
    if (!DailyGifts::CanLike(userId)) return;
    LocalUser::Current.SaveSentimentRecord(userId);
    if (StatisticsData* statistics = LocalUser::Current.GameStatistics.get()) ++statistics->TotalSentiment;
    RewardFeatures::Current().AddPetPoint(Points, "Praise");
    HudManager::Current().PraiseUser(from, Points, landed);
    // Must come before Send, whose answer takes the id out again; added afterwards, a like that
    // had arrived would be sent twice.
    Keep(userId);
    Send(userId, counted);
}

void Likes::Receive(int count) {
    CloudUserPublicData& shared = *CloudLoginManager::Instance->CurrentUser()->PublicData;
    if (shared.Id().empty()) return;
    shared.Sentiment = shared.Sentiment + count;
    shared.Save();
}

void Likes::SendKept() {
    const std::vector<std::string> kept = Kept();
    // Starts at 1 to pass over the day. `kept` is a copy, so Forget can change the stored list
    // during the loop.
    for (size_t i = 1; i < kept.size(); ++i) Send(kept[i], {});
}
