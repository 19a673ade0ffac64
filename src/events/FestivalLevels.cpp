#include "events/FestivalLevels.h"

#include "events/FestivalActivity.h"
#include "leveldata/StageData.h"

FestivalLevels::FestivalLevels(FestivalActivity& festival)
    : LevelKind(festival.tables.festivalName), m_festival(festival) {}

int FestivalLevels::Number() const {
    return m_festival.currentStageId;
}
void FestivalLevels::SetNumber(int number) {
    m_festival.currentStageId = number;
}

void FestivalLevels::Read(StageData& level) const {
    level.LoadCurrentFestivalStage();
}
