#include "play/LevelPart.h"

#include "play/GameLogic.h"

LevelPart::LevelPart(GameLogic& logic)
    : m_logic(logic), m_blockArea(logic.m_blockArea), PlayingStageData(logic.PlayingStageData), m_view(logic.View()) {}
