// The turns of the obstacles between two moves. None of them does anything yet: each is over at once, so that levels
// with such obstacles can be played.
#include "play/GameLogic.h"

void GameLogic::EffectBubbleChangeColor(int, int) {}

void GameLogic::EffectProcessRoundDoor() {
    m_effectStep = TSpecialEffectStep::WaittingToEnd;
}

void GameLogic::ProcessTimeBombCountDown() {}

void GameLogic::AddTimeBombCountDownStep(int) {}

float GameLogic::PlayTimeBombBombedAnimation() {
    return 0;
}

void GameLogic::ProcessPortalMoveStart(double) {
    m_effectStep = TSpecialEffectStep::WaittingToEnd;
}

void GameLogic::JetBlock() {
    m_blockArea.m_needJetingBlock = false;
    m_effectStep = TSpecialEffectStep::WaittingToEnd;
}

bool GameLogic::VirusInfect() {
    m_blockArea.m_needVirusInfect = false;
    m_effectStep = TSpecialEffectStep::WaittingToEnd;
    return false;
}

bool GameLogic::VirusFission() {
    m_effectStep = TSpecialEffectStep::WaittingToEnd;
    return false;
}

void GameLogic::EffectSuperVirusRecovery() {
    m_effectStep = TSpecialEffectStep::WaittingToEnd;
}

void GameLogic::VirusRandomWink() {}

void GameLogic::GenChocolate() {
    m_blockArea.m_needGrowChocolate = false;
    m_effectStep = TSpecialEffectStep::WaittingToEnd;
}

void GameLogic::InitHiddenBlocks() {}
