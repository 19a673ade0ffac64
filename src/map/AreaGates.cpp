#include "map/AreaGates.h"

#include <numeric>

#include "engine/base/Log.h"
#include "engine/scene/BoxCollider.h"
#include "leveldata/CapsConfig.h"
#include "leveldata/MapAreas.h"
#include "profile/LocalUser.h"

void AreaGates::Refresh(const MapArea& area) const {
    for (const BlockerData& row : MapAreas::Gates(area.Index())) {
        const int number = MapAreas::GateNumber(area.Index(), row.Stage);
        if (row.Stage > CapsConfig::TotalStageCount) continue;
        if (area.Gate(number) && area.PassedGate(number))
            RefreshCurrentBlocker(area, row, number);
        else
            engine::Log::Error("the map has no gate behind stage " + std::to_string(row.Stage));
    }
}

void AreaGates::RefreshCurrentBlocker(const MapArea& area, const BlockerData& row, int number) const {
    const int newest = LocalUser::Current.StageAvailableCount;
    const BlockerState state = row.Stage > newest    ? BlockerState::UnReached
                               : row.Stage == newest ? BlockerState::Available
                                                     : BlockerState::Passed;
    const engine::Object gate = area.Gate(number);
    gate.SetActive(state != BlockerState::Passed);
    gate.Get<engine::BoxCollider>()->SetEnabled(state == BlockerState::Available);
    gate.Child("Point").SetActive(state == BlockerState::Available);
    area.PassedGate(number).SetActive(state == BlockerState::Passed);

    const int key = row.Stage + LevelRewardTable::GateKey;
    const LevelRewards* rewards = m_rewards.Find(key);
    if (state == BlockerState::UnReached && rewards != nullptr && !m_boards.Has(key))
        m_boards.Place(key, gate, rewards->spriteName);
}

const BlockerData* AreaGates::Waiting() {
    const LocalUser& user = LocalUser::Current;
    const int finished = user.FinishedStageCount;
    if (user.StageAvailableCount != finished || finished == CapsConfig::TotalStageCount) return nullptr;
    const auto row = std::ranges::find(CapsConfig::Blockers, finished, &BlockerData::Stage);
    return row == CapsConfig::Blockers.end() ? nullptr : &*row;
}

bool AreaGates::CanOpen() {
    const BlockerData* row = Waiting();
    return row != nullptr && StarsWon() >= row->UnLockStar;
}

engine::Object AreaGates::WaitingIn(const MapArea& area) {
    const BlockerData* row = Waiting();
    if (row == nullptr || !area.Holds(row->Stage)) return {};
    return area.Gate(MapAreas::GateNumber(area.Index(), row->Stage));
}

int AreaGates::StarsWon() {
    const LocalUser& user = LocalUser::Current;
    const size_t open = std::min(user.StageStars.size(), static_cast<size_t>(user.StageAvailableCount.Get()));
    return std::accumulate(user.StageStars.begin(), user.StageStars.begin() + static_cast<std::ptrdiff_t>(open), 0);
}
