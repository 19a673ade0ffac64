#include "social/DailyGifts.h"

#include "core/DB.h"
#include "core/GlobalVars.h"
#include "core/TypeExtend.h"
#include "profile/LocalUser.h"
#include "social/Player.h"

namespace {

// When the counts began, and for which account.
Stored<std::string> s_day{"DailyGiftsDay"};

}  // namespace

void DailyGifts::Refresh() {
    constexpr int LikesOfDay = 3;
    CloudGameUser* const player = Player();
    if (player == nullptr) return;
    const std::string today = TypeExtend::ToChallengeDay(GlobalVars::TimeNow()) + " " + player->UserId();
    if (s_day == today) return;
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
