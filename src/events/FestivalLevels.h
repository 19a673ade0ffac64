// The levels of a festival, which its own map offers.
#pragma once

#include "play/LevelKind.h"

class FestivalActivity;

class FestivalLevels : public LevelKind {
public:
    explicit FestivalLevels(FestivalActivity& festival);

    int Number() const override;
    bool HasTutorials() const override { return false; }

private:
    void SetNumber(int number) override;
    void Read(StageData& level) const override;

    FestivalActivity& m_festival;
};
