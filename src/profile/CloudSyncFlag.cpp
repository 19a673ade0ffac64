#include "profile/CloudSyncFlag.h"

#include "profile/LocalUser.h"

namespace {

using enum CloudSyncMode;

constexpr CloudSyncFlag Flags[] = {
    {"Pets", &LocalUser::Pets, "Pets", Customer, Customer},
    {"PetsInChallenge", &LocalUser::PetsInChallenge, "PetInChallenge", Customer, Customer},
    {"LocalHead", &LocalUser::LocalHead, "HeadUrl", Customer, Customer},
    {"ArchivementData", &LocalUser::ArchivementData, "Archivements", Customer, Customer},
    {"Sentiment", &LocalUser::Sentiment, "Sentiment", Customer, Customer},
    {"TotalStar", &LocalUser::TotalStar, "TotalStar", Customer, Customer},
    {"StageAvailableCount", &LocalUser::StageAvailableCount, "AvailabeStage"},
    {"FinishedStageCount", &LocalUser::FinishedStageCount, "FinishedStageCount"},
    {"NeedMoveHeadToNextStage", &LocalUser::NeedMoveHeadToNextStage, "NeedMoveHeadToNextStage"},
    {"StageStars", &LocalUser::StageStars, "Stars"},
    {"StageScores", &LocalUser::StageScores, "Scores"},
    {"RiddleScores", &LocalUser::RiddleScores, "RiddleScores"},
    {"RiddleStars", &LocalUser::RiddleStars, "RiddleStars"},
    {"HasBuyGiftBags", &LocalUser::HasBuyGiftBags, "HasBuyGiftBags"},
    {"HasBuyNewGiftBags", &LocalUser::HasBuyNewGiftBags, "HasBuyNewGiftBags"},
    {"ChallengeTakePetCount", &LocalUser::ChallengeTakePetCount, "ChallengeTakePetCount"},
    {"Reputation", &LocalUser::Reputation, "ChallengeReputation"},
    {"PetPoint", &LocalUser::PetPoint, "ChallengeFriendPoint", UseClient, UseClient},
    {"LoginGotRewardCount", &LocalUser::LoginGotRewardCount, "LoginGotRewardCount"},
    {"VipStartDay", &LocalUser::VipStartDay, "VipStartDay"},
    {"VipRewardedDay", &LocalUser::VipRewardedDay, "VipRewardedDay"},
    {"VipGetRewardDay", &LocalUser::VipGetRewardDay, "VipGetRewardDay"},
    {"DailyRewardedDay", &LocalUser::DailyRewardedDay, "DailyRewardedDay"},
    {"DailyGetRewardDay", &LocalUser::DailyGetRewardDay, "DailyGetRewardDay"},
    {"RemoveADS", &LocalUser::RemoveADS, "RemoveAD"},
    {"DisplayName", &LocalUser::DisplayName, "displayName", UseClient, UseServer},
    {"Coins", &LocalUser::Coins, "Gold", UseClient, UseClient},
    {"FreeItems", &LocalUser::FreeItems, "Items", UseClient, UseClient},
    {"HasPassedChallenge", &LocalUser::HasPassedChallenge, "HasPassedChallenge"},
    {"RiddleProgress", &LocalUser::RiddleProgress, "RiddleProgress"},
    {"RiddleRewardProgress", &LocalUser::RiddleRewardProgress, "RiddleRewardProgress"},
    {"ActivityLevelRewardGet", &LocalUser::ActivityLevelRewardGet, "ActivityLevelRewardGet"},
    {"ActivityLevelStartTime", &LocalUser::ActivityLevelStartTime, "ActivityLevelStartTime"},
    {"ActivityPhoneFareProgress", &LocalUser::ActivityPhoneFareProgress, "ActivityPhoneFareProgress"},
    {"LukyDrawWithGoldCount", &LocalUser::LukyDrawWithGoldCount, "LukyDrawWithGoldCount"},
};

}  // namespace

std::span<const CloudSyncFlag> CloudSyncFlag::All() {
    return Flags;
}
