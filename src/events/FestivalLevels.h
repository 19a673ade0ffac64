// The levels of a festival, which its own map offers. They cost no hearts: the festival has lives or energy of its own,
// which only losses take.
#pragma once

#include "play/LevelKind.h"

class FestivalActivity;

class FestivalLevels : public LevelKind {
public:
    explicit FestivalLevels(FestivalActivity& festival);

    int Number() const override;
    bool HasEnded() const override;
    int LivesAtStake() const override;

    const char* TitleBoard() const override;
    std::string Background() const override;
    void DressOffer(engine::Object window) override;
    void DressResult(engine::Object window) override;
    void DressQuestion(engine::Object window) override;
    UIWindow* BelowResult() const override;
    int Stars() const override;

    bool IsBooked() const override { return true; }
    void BookWin(const LevelResult& result) override;
    void BookLoss(const LevelResult& result) override;
    bool HasResultOfLoss() const override { return false; }
    void Leave(bool withCover) override;

    void OnLevelSetUp() override;

private:
    void SetNumber(int number) override;
    void Read(StageData& level) const override;

    FestivalActivity& m_festival;
};
