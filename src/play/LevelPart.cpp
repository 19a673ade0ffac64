/*
 * Binds the references a level part works with to those of one controller.
 */
#include "play/LevelPart.h"

#include "play/GameLogic.h"

LevelPart::LevelPart(GameLogic& logic)
    : m_logic(logic),
      m_blockArea(logic.m_blockArea),
      m_host(logic.m_blockArea.Host()),
      PlayingStageData(logic.PlayingStageData),
      m_view(logic.View()) {}
