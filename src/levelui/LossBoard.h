// What the result of a lost level shows: the heart that breaks, how much of each target was there, and a hint.
#pragma once

#include <array>

#include "engine/base/Life.h"
#include "engine/scene/Object.h"

class LossBoard : public engine::Living {
public:
    explicit LossBoard(engine::Object window);

    // A heart that was lost is still whole, until the board is there.
    void Show(bool isHeartLost);
    void PlayEffects();

private:
    struct Target {
        engine::Object slot;
        bool isMissed = false;
    };

    void ShowMissedTargets();
    void BreakHeart() const;

    const engine::Object m_board;
    std::array<Target, 4> m_collectTargets;
    int collectcount = 0;
    bool m_bShowReduceHeart = false;
};
