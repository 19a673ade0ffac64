/*
 * Runs the bonus of a won level as a loop between two flow states. EatRemainingSpecials sets off
 * the specials on the board and waits until it is still; if moves are left, StartStepRewards
 * switches to the state in which RewardSteps sends them off. After the last one the flow returns
 * to eating specials, and with no moves left the level ends. PlayingStageData.StepLimit is the
 * shared count of unpaid moves, and m_stepRewards holds the cells of those in flight. QuickEnd
 * cuts the loop short and pays for both.
 */
#include "play/EndBonus.h"

#include "board/GameUitil.h"
#include "core/GameAudio.h"
#include "core/GameEnviroment.h"
#include "core/GlobalVars.h"
#include "core/PlayerFacts.h"
#include "engine/base/Log.h"
#include "leveldata/CapsConfig.h"
#include "play/GameLogic.h"
#include "play/LevelScore.h"

namespace {

// Full speed is reached after five seconds: 1 + 0.2 * 5 = 2.
constexpr double Haste = 0.2;  // by the second
constexpr double FastestSpeed = 2;

// Seconds.
constexpr float SpecialInterval = 0.3f;      // between two specials that go off
constexpr float StepRewardInterval = 0.06f;  // between two left-over moves
constexpr double StuckTime = 12;

// The floor for the step change that StartStepRewards lowers.
constexpr int LowestStepChange = -5;

// So much goes off at a time that it would be far louder than the level before.
constexpr double SoundLevel = 0.5;

}  // namespace

void EndBonus::StartEndBonus() {
    m_inEndBonus = true;
    // A bonus that was cut short leaves cells in the list, since landings after its end return
    // before they remove theirs.
    m_stepRewards.Clear();
    m_bonusStartTime = m_lastEndingActTime = m_logic.Now();
    m_view.PlaySound("ShowTime");
    // This setting is global and outlives the level; Stop has to put it back to 1.
    GameAudio::SoundLevel = SoundLevel;
    m_logic.ChangeFlow(TGameFlow::EGameState_SugarDevirAnim);
    m_logic.Windows().ShowEndBonus(GameEnviroment::Instance().ShowTimeDuration);
    m_logic.ClearHelpPoint();
}

void EndBonus::Stop() {
    m_inEndBonus = false;
    GameAudio::SoundLevel = 1;
}

double EndBonus::Speed() const {
    return m_inEndBonus ? std::min(1 + Haste * (m_logic.Now() - m_bonusStartTime), FastestSpeed) : 1;
}

void EndBonus::EatRemainingSpecials() {
    const int score = m_logic.GetProgress();
    // Any change of the score counts as a sign of life and restarts the wait for the stuck
    // message.
    if (std::exchange(m_lastScore, score) != score) m_lastEndingActTime = m_logic.Now();
    if (m_logic.Now() - m_lastEndingActTime > StuckTime)
        engine::Log::ErrorOnce("Stuck in EGameState_EndEatingSpecial in level" +
                               std::to_string(GlobalVars::CurStageNum));
    if (!m_logic.IsBoardStill()) return;

    float delay = 0;
    for (const Position cell : UsedCells()) {
        const LogicBlock* block = m_blockArea.GetBlock(cell);
        if (block == nullptr || !GameUitil::IsBomb(block->special) || block->CurState() != BlockState::Normal ||
            m_blockArea.IsBehindClosedDoor(cell) || m_blockArea.IsShielded(cell))
            continue;
        // The delays add up along the cells: three specials go off at 0, 0.3 and 0.6 seconds.
        m_blockArea.EatBlock(cell, {.effect = CapsConfig::EatEffect, .delay = delay});
        delay += SpecialInterval;
    }
    // A flying bomb takes the flow along; the bonus goes on when it has landed.
    if (!m_logic.IsBoardStill() || m_logic.GetGameFlow() != TGameFlow::EGameState_EndEatingSpecial) return;
    if (PlayingStageData.StepLimit < 1)
        FinishEndBonus();
    else
        StartStepRewards();
}

void EndBonus::FinishEndBonus() {
    // The targets are asked about once more; a level that doesn't meet them at this point ends as
    // lost.
    if (m_logic.IsStageFinish()) return m_logic.EndGameWon();
    m_logic.Head().Hide();
    m_logic.EndGameFailed(TGameFailReason::StepLimit);
}

void EndBonus::StartStepRewards() {
    // Drawn once, so all moves of this bonus make the same kind: bombs, or lines whose direction
    // each landing draws for itself.
    m_endStepRewordEffect = m_blockArea.m_gameSeed.Next(0, 1) == 0 ? TSpecialBlock::EatLineDir1 : TSpecialBlock::Bomb;
    m_logic.ChangeFlow(TGameFlow::EGameState_EndStepRewarding);
    m_lastStepRewardTime = m_logic.Now();
    m_stepRewardCount = 0;

    const int stepsLeft = PlayingStageData.StepLimit;
    if (GameEnviroment::Instance().ABTestIncreaseIAP && m_logic.RuntimeStatistics().addStepCount == 0 && stepsLeft >= 3)
        m_player->SetTestStepChange(
            std::max(PlayerFacts::Current().TestStepChange() - (stepsLeft > 5 ? 2 : 1), LowestStepChange));
}

// Sends off one left-over move after the other; each turns a plain piece into a line bomb.
void EndBonus::RewardSteps() {
    const double now = m_logic.Now();
    if (PlayingStageData.StepLimit < 1 || now - m_lastStepRewardTime <= StepRewardInterval) return;
    m_lastStepRewardTime = now;

    float duration = 0;
    const Position cell = m_blockArea.FindRandomPos(TBlockColor::None, m_stepRewards);
    if (cell.IsAvailable()) {
        m_stepRewards.Add(cell);
        duration = m_view.GetDuration("EndRewardEffect");
        m_view.PlayStepReward(cell);
        // The piece changes only when the effect arrives, by which time it may be gone or the
        // bonus over; LandStepReward checks both.
        m_logic.WhenEnded(duration, [this, cell] { LandStepReward(cell); });
        ++m_stepRewardCount;
        m_logic.Head().OnChangeStep(--PlayingStageData.StepLimit);
    } else {
        // No piece was found for a move, so the remaining ones are given up; otherwise this state
        // would not end.
        PlayingStageData.StepLimit = 0;
    }
    if (PlayingStageData.StepLimit > 0) return;
    // Waits for the last flight and a little longer for each move sent: ten moves add 0.6 seconds.
    // The flow is checked again then, because the level may have ended meanwhile.
    m_logic.AddDelayFunc(duration + m_stepRewardCount * StepRewardInterval, [&logic = m_logic] {
        if (logic.GetGameFlow() == TGameFlow::EGameState_EndStepRewarding)
            logic.ChangeFlow(TGameFlow::EGameState_EndEatingSpecial);
    });
    m_stepRewardCount = 0;
}

void EndBonus::LandStepReward(Position cell) {
    if (!m_inEndBonus) return;  // it was paid with the others
    m_stepRewards.Remove(cell);
    LogicBlock* block = m_blockArea.GetBlock(cell);
    if (block == nullptr) return;
    const bool isColumn = m_endStepRewordEffect == TSpecialBlock::EatLineDir1 && m_blockArea.m_gameSeed.Next() % 2 == 0;
    m_blockArea.TurnInto(*block, isColumn ? TSpecialBlock::EatLineDir0 : m_endStepRewordEffect);
    block->RefreshBlockSprite();
    m_blockArea.Host().PlayGenSpecialEffect(block->special, cell, block->m_color);
    m_logic.Score->AddProgress(
        CapsConfig::SugarDevirStepReward + CapsConfig::SugarDevirStepIncrease * m_stepRewardCount, cell);
}

void EndBonus::QuickEnd() {
    if (!m_inEndBonus) return;
    // Moves in flight have left StepLimit but are not paid yet, so they are counted in.
    const int all = m_logic.m_passStageLeftStep, left = PlayingStageData.StepLimit + m_stepRewards.Count();
    int bonus = 0;
    // With 10 moves at the win and 4 unpaid, steps 7 to 10 are paid, each by its own number.
    for (int step = all - left + 1; step <= all; ++step)
        bonus += CapsConfig::SugarDevirStepReward + step * CapsConfig::SugarDevirStepIncrease;
    m_logic.Score->RaiseProgress(bonus);
    PlayingStageData.StepLimit = 0;
    m_stepRewardCount = 0;
    // This also stops the bonus, so flights that land later change nothing and a second call pays
    // nothing.
    m_logic.EndGameWon();
}
