#include "rewards/PetPoints.h"

#include "core/PlayerFacts.h"
#include "core/StatisticsData.h"
#include "engine/scene/Button.h"
#include "profile/LocalUser.h"

void PetPoints::AddPetPoint(int points, const std::string& source) {
    LocalUser::Current.PetPoint += points;
    m_tally.Add(GA::Flow::Source, points, source);
}

bool PetPoints::UsePetPoint(int points, const std::string& source) {
    engine::Button::ExpectSeen("pet points");
    LocalUser& user = LocalUser::Current;
    if (user.PetPoint < points) return false;
    user.PetPoint -= points;
    if (StatisticsData* statistics = PlayerFacts::Current().Statistics()) statistics->TotalusePetPoint += points;
    // Spends are counted, not their points.
    m_tally.Add(GA::Flow::Sink, 1, source);
    return true;
}
