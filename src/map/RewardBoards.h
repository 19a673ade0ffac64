// The boards by the road that tell what waits there. They stand on the loaded area and go with it; each has a key, its
// stage or that of a gate (see LevelRewardTable).
#pragma once

#include <map>
#include <string>

#include "engine/scene/Object.h"

class RewardBoards {
public:
    // The board that all others are copies of.
    explicit RewardBoards(engine::Object original) : m_levelRewardsObjInstance(original) {}

    // Another area begins.
    void Clear(engine::Object area);

    bool Has(int key) const { return m_levelRewardsObjMap.contains(key); }
    bool Shows(int key, const std::string& sprite) const;
    // Puts one up at that object; one that stands there already changes its picture.
    void Place(int key, engine::Object at, const std::string& sprite);
    void Hide(int key) const;
    // The player has arrived.
    void Remove(int key);

private:
    engine::Object m_levelRewardsObjInstance, m_area;
    std::map<int, engine::Object> m_levelRewardsObjMap;
};
