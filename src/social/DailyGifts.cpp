#include "social/DailyGifts.h"

#include "core/DB.h"
#include "core/GlobalVars.h"
#include "core/TypeExtend.h"
#include "profile/LocalUser.h"
#include "social/Player.h"

namespace {

Stored<std::string> s_day{"DailyGiftsDay"};

}  // namespace

void DailyGifts::Refresh() {
    constexpr int LikesOfDay = 3;
    const std::string today = TypeExtend::ToChallengeDay(GlobalVars::TimeNow());
    CloudGameUser* const player = Player();
    if (player == nullptr || s_day == today) return;
    s_day = today;
    player->FriendHeart = 0;
    player->SendFriendHeart = 0;
    DB::SetString("HasSetSentiment", "");
    LocalUser::Current.SentimentChance = LikesOfDay;
}

bool DailyGifts::CanLike(const std::string& userId) {
    Refresh();
    return LocalUser::Current.CanSentiment(userId);
}
