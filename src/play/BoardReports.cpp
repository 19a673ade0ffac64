// What the board reports goes to the part of the level that it concerns.
#include "core/Timer.h"
#include "obstacles/BoardEffects.h"
#include "obstacles/EatEffects.h"
#include "play/GameLogic.h"
#include "play/LevelScore.h"
#include "play/PlayerSkill.h"

namespace {

// Seconds.
constexpr double DropSoundInterval = 0.2;
constexpr double NutDropSoundInterval = 1;

// Whether the last time is longer ago than the interval; then the current one takes its place.
bool TakeTurn(double& lastTime, double interval) {
    if (Timer::s_currentTime - lastTime <= interval) return false;
    lastTime = Timer::s_currentTime;
    return true;
}

}  // namespace

void GameLogic::SetSpecialEffectState(TSpecialEffect special, float duration) {
    Effects->SetSpecialEffectState(special, duration);
}

void GameLogic::HoldEffect(float seconds) {
    Effects->HoldEffect(seconds);
}

void GameLogic::AddCombo(int totalSameCount, Position pos, int kItem) {
    Score->AddCombo(totalSameCount, pos, kItem);
}

void GameLogic::AddProgress(int progress, Position pos) {
    Score->AddProgress(progress, pos);
}

void GameLogic::AddCollect(Position pos, int slot, std::string_view spriteName) {
    Score->AddCollect(pos, slot, spriteName);
}

void GameLogic::TriggerCollect(TBlockColor color, std::string_view spriteName, Position pos) {
    Score->TriggerCollect(color, spriteName, pos);
}

void GameLogic::PlayEatEffect(GameBlock& block, int x, int y) {
    m_eatEffects->PlayEatEffect(block, {x, y});
}

void GameLogic::OnBlockEated(GameBlock& block, int x, int y) {
    Score->OnBlockEated(block, {x, y});
}

void GameLogic::AddEatBlock(TBlockColor kind, int count) {
    Tell(&LevelListener::OnCleared, kind, count);
}

void GameLogic::HitJelly(Position pos) {
    m_eatEffects->HitJelly(pos);
}

void GameLogic::HitHiddenBlock(Position pos) {
    m_eatEffects->HitHiddenBlock(pos);
}

void GameLogic::OnSpecialMade() {
    Tell(&LevelListener::OnSpecialMade);
}

void GameLogic::PlayGenSpecialEffect(TSpecialBlock generated, Position pos, TBlockColor color) {
    m_eatEffects->PlayGenSpecialEffect(generated, pos, color);
}

void GameLogic::TriggerGetBomb() {
    Skill->TriggerGetBomb();
}

void GameLogic::TriggerMatchWithoutBomb() {
    Skill->TriggerMatchWithoutBomb();
}

void GameLogic::ClearNoBombCount() {
    RuntimeStatistics().noBombStepCount = 0;
}

void GameLogic::PlayDropSound() {
    if (TakeTurn(m_lastPlayDropSoundTime, DropSoundInterval)) m_view.PlaySound("Drop");
}

void GameLogic::PlayNutDropSound() {
    if (TakeTurn(m_lastPlayDropNutSoundTime, NutDropSoundInterval)) m_view.PlaySound("DiamonDrop");
}
