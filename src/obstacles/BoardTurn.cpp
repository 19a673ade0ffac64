#include "obstacles/BoardTurn.h"

#include "play/GameLogic.h"

BoardTurn::BoardTurn(GameLogic& logic)
    : m_logic(logic), m_blockArea(logic.m_blockArea), PlayingStageData(logic.PlayingStageData), m_view(logic.View()) {}
