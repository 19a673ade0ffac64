#include "social/Likes.h"

#include "profile/LocalUser.h"
#include "rewards/PetManager.h"
#include "social/OtherPlayers.h"
#include "ui/HudManager.h"

void Likes::Give(const std::string& userId, engine::Object from, const engine::Callback<void(int likes)>& counted,
                 const engine::Call& landed) {
    constexpr int Points = 2;
    if (!LocalUser::Current.CanSentiment(userId)) return;
    LocalUser::Current.SaveSentimentRecord(userId);
    if (StatisticsData* statistics = LocalUser::Current.GameStatistics.get()) ++statistics->TotalSentiment;
    PetManager::Instance->AddPetPoint(Points, "Praise");
    HudManager::Current().PraiseUser(from, Points, landed);
    OtherPlayers::Instance->GetOtherUserInfo(userId, true, engine::Free([counted](const OtherPlayers::Player& player) {
                                                 // Who has never been online since likes were made has no record for
                                                 // them.
                                                 if (player == nullptr || player->PublicData->Id().empty()) return;
                                                 CloudUserPublicData& shared = *player->PublicData;
                                                 shared.Sentiment = shared.Sentiment + 1;
                                                 shared.Save();
                                                 if (counted) counted(shared.Sentiment);
                                             }));
}
