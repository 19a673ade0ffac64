// The chests of the riddles, each beside the road at the stage that opens it. A chest shows what is up with its riddle,
// and the time until a box can be taken.
#pragma once

#include <vector>

#include "map/MapArea.h"

class RiddleChests {
public:
    // The chest that all others are copies of.
    explicit RiddleChests(engine::Object original) : m_original(original) {}

    // Another area begins. The old chests are gone with theirs.
    void Place(const MapArea& area);
    // Every frame while the map is seen.
    void Update();

private:
    void Show() const;

    struct Chest {
        int riddle = 0;
        engine::Object object;
    };
    engine::Object m_original;
    std::vector<Chest> m_chests;
    double m_shownTime = 0;
};
