// What a won level pays for what is left over. Its special pieces go off; then each move that is left turns a plain
// piece into one more, and those go off, too.
#pragma once

#include "play/LevelPart.h"
#include "play/LevelPlayer.h"
#include "play/Partner.h"

class EndBonus : private LevelPart {
public:
    EndBonus(GameLogic& logic, const Partner<LevelPlayer>& player) : LevelPart(logic), m_player(player) {}

    void StartEndBonus();
    bool IsRunning() const { return m_inEndBonus; }
    // How fast the game runs meanwhile: faster by the second, up to twice as fast.
    double Speed() const;
    // The level has ended, or is left.
    void Stop();

    // Once a step, in the flow states of the same names.
    void EatRemainingSpecials();
    void RewardSteps();

    // Pays at once for the moves that are still there, and ends the level.
    void QuickEnd();

private:
    void FinishEndBonus();
    void StartStepRewards();
    void LandStepReward(Position cell);

    const Partner<LevelPlayer>& m_player;

    bool m_inEndBonus = false;
    double m_bonusStartTime = 0;
    int m_lastScore = 0;
    double m_lastEndingActTime = 0;  // when the score last rose
    double m_lastStepRewardTime = 0;
    int m_stepRewardCount = 0;
    PositionList m_stepRewards;  // the pieces that moves are on their way to
    TSpecialBlock m_endStepRewordEffect = TSpecialBlock::EatLineDir1;
};
