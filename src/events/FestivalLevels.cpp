/*
 * Presents a festival's levels to the common level windows and books their outcome in the
 * festival. It holds no progress of its own: level number, stars, lives and the end come from the
 * activity it refers to, which must outlive it. The windows are dressed by type, since only
 * Christmas has lives. Setting up a level closes the festival's map, and leaving it shows the map
 * again.
 */
#include "events/FestivalLevels.h"

#include "engine/scene/Label.h"
#include "engine/scene/Localization.h"
#include "engine/scene/Sprite.h"
#include "engine/scene/Tween.h"
#include "events/FestivalManager.h"
#include "events/UIHalloweenProgress.h"
#include "leveldata/StageData.h"
#include "ui/UIWindowManager.h"

namespace {

// The life that was just lost blinks.
void ShowLives(engine::Object candies, int lives) {
    for (int i = 0; i < ChristmasActivity::MaxEnergyCount; ++i) {
        const engine::Object candy = candies.Find("SpriteEnergy" + std::to_string(i + 1));
        candy.Get<engine::Sprite>()->SetSprite(i < lives ? "christmas_candy_big" : "christmas_candy_big_gray");
        // The first candy past the remaining lives is the lost one: with 2 left, the first two are
        // lit and the third blinks grey.
        candy.Get<engine::TweenAlpha>()->SetEnabled(i == lives);
    }
}

bool HasLives(const FestivalActivity& festival) {
    return festival.type == FestivalType::Christmas;
}

}  // namespace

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

bool FestivalLevels::HasEnded() const {
    // More than a query: it refreshes the festival, which may regain energy or give up its place
    // to the next.
    return m_festival.HasEnded();
}

int FestivalLevels::LivesAtStake() const {
    return HasLives(m_festival) && !m_festival.HasNothingToWin() ? m_festival.GetActivityEnergy() : 0;
}

const char* FestivalLevels::TitleBoard() const {
    return m_festival.TitleSprite();
}
std::string FestivalLevels::Background() const {
    return m_festival.Background();
}

// Where the festival begins again without it, or that it leads to nothing more.
void FestivalLevels::DressOffer(engine::Object window) {
    const auto text = window.Get<engine::Label>("AlertInfo");
    // A loss may throw the player back: where level 5 is lost and 1 comes next, the text names 1.
    // Where the level stays the same, the window keeps its text.
    const int next = m_festival.StageAfterLoss();
    if (HasEnded())
        text->SetText(engine::Localization::Get("FestivalOver"));
    else if (next < Number())
        text->SetText(engine::Localization::Get("FestivalOffer", {std::to_string(next)}));
}

// What a loss has cost, and one way on.
void FestivalLevels::DressResult(engine::Object window) {
    const bool hasLives = HasLives(m_festival);
    for (const char* name : {"RetryBtn", "RetryBtn1", "MaxScoreValue", "HeartFull", "HeartBroken"})
        window.Find(name).SetActive(false);
    window.Find("NextLevelBtn").SetLocalX(0);
    window.Find("CurrentScoreValue").SetLocalY(0);
    window.Find("ActivityQuitBtn").SetActive(true);
    window.Find(hasLives ? "ChristmasEnergy" : "ActivityEnergySprite").SetActive(true);
    if (hasLives) ShowLives(window.Find("ChristmasEnergy"), m_festival.GetActivityEnergy());
}

// Where nothing is at stake, it is that of a free level.
void FestivalLevels::DressQuestion(engine::Object window) {
    const bool hasLives = HasLives(m_festival);
    const int lives = LivesAtStake();
    // Halloween has 0 lives here too, so the count matters only where the festival has lives at
    // all.
    if (HasEnded() || (hasLives && lives == 0)) return;
    // One life left picks Des2, two or more Des1.
    const char* text = !hasLives ? "UIChallengeQuitAlert" : lives < 2 ? "Christmas_Quit_Des2" : "Christmas_Quit_Des1";
    window.Get<engine::Label>("LabelDes")->SetText(engine::Localization::Get(text));
    window.Get<engine::Sprite>("HeartIcon")->SetSprite("UIActivity", hasLives ? "christmas_candy_big" : "Pumpkin");
}

UIWindow* FestivalLevels::BelowResult() const {
    if (m_festival.type != FestivalType::Halloween || HasEnded()) return nullptr;
    return UIWindowManager::Singleton->GetUIWindow<UIHalloweenProgress>();
}

int FestivalLevels::Stars() const {
    // Levels count from 1, their stars from 0: level 3 reads entry 2.
    return m_festival.GetStageStars(Number() - 1);
}

void FestivalLevels::BookWin(const LevelResult& result) {
    // The win is booked first, so that the report finds the run already moved on.
    m_festival.LevelWon(result.Stars);
    FestivalManager::Instance->LevelPassAnalytics();
}
void FestivalLevels::BookLoss(const LevelResult&) {
    m_festival.LevelFail();
}

void FestivalLevels::Leave(bool) {
    FestivalManager::Instance->ShowFestivalMap();
}

void FestivalLevels::OnLevelSetUp() {
    m_festival.CloseFestivalMap();
    FestivalManager::Instance->FirstEnterAnalytics();
}
