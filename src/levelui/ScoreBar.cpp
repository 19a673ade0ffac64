#include "levelui/ScoreBar.h"

#include "anim/AgileManager.h"
#include "anim/EffectManager.h"
#include "anim/ParticleEffect.h"
#include "anim/ReplayTweener.h"
#include "core/GameObjectPool.h"
#include "core/GlobalVars.h"
#include "core/TitleTraits.h"
#include "leveldata/StageData.h"
#include "play/GameLogic.h"
#include "play/LevelScore.h"

namespace {

int ScoreOf(int star) {
    return GlobalVars::CurStageData ? GlobalVars::CurStageData->StarScore[star] : 0;
}

}  // namespace

ScoreBar::ScoreBar(engine::Object head, engine::Call whenStarLands)
    : m_whenStarLands(std::move(whenStarLands)), m_scoreProgress(head.Get<engine::Sprite>("ScoreProgress")) {
    for (int i = 0; i < 3; ++i) m_starsSprites[i] = head.Get<engine::Sprite>("Star" + std::to_string(i + 1));
}

void ScoreBar::Reset() {
    m_getStarCount = 0;
    m_scoreProgress->FillAmount = 0;
    if (ScoreOf(2) < 1) return;
    const TitleTraits& title = TitleTraits::Current();
    const int width = static_cast<int>(m_scoreProgress->Width());
    for (int i = 0; i < 3; ++i) {
        const engine::Object mark = m_starsSprites[i]->Owner();
        m_starsSprites[i]->SetSprite("slot-star-star-small");
        const float part = static_cast<float>(ScoreOf(i)) / static_cast<float>(ScoreOf(2));
        if (title.BarTurn > 0) {
            const float angle = title.BarFrom + title.BarTurn * part;
            mark.Parent().SetLocalAngles({0, 0, angle});
            mark.SetLocalAngles({0, 0, -angle});  // the star stands upright
        } else {
            mark.SetLocalPosition(
                {part * static_cast<float>(width) - static_cast<float>(width / 2), mark.LocalPosition().y});
        }
    }
}

bool ScoreBar::Rise(int from, int to) {
    const TitleTraits& title = TitleTraits::Current();
    if (ScoreOf(2) > 0)
        m_scoreProgress->FillAmount =
            engine::Lerp(title.BarEmpty, title.BarFull,
                         std::clamp(static_cast<float>(to) / static_cast<float>(ScoreOf(2)), 0.0f, 1.0f));
    const int starsBefore = m_getStarCount;
    for (; m_getStarCount < 3 && from < ScoreOf(m_getStarCount) && ScoreOf(m_getStarCount) <= to; ++m_getStarCount)
        FlyStar(m_getStarCount);
    return m_getStarCount > starsBefore;
}

std::array<engine::Vector3, 3> ScoreBar::StarPlaces() const {
    std::array<engine::Vector3, 3> places;
    std::ranges::transform(m_starsSprites, places.begin(), [](const auto& mark) { return mark->Owner().Position(); });
    return places;
}

void ScoreBar::FlyStar(int star) const {
    constexpr engine::Vector2 Size{85, 85};
    const engine::Object flying =
        GameObjectPool::Instance().InstantiateResource("Effects/+Star", GameObjectPool::CacheLevel::NoRelease);
    const auto picture = flying.Get<engine::Sprite>("MoveItem");
    picture->SetSprite("slot-star-star-big");
    picture->SetSize(Size);
    const engine::Ref<engine::Sprite> mark = m_starsSprites[star];
    const engine::Vector3 place = mark->Owner().Position();
    const GameLogic& logic = *GameLogic::Singleton;
    AgileManager::Mode1("StarFly")
        ->Object(flying)
        .Camera(AgileManager::UIType::Game)
        .Sound("ScoreGetStar" + std::to_string(star + 1))
        .FromTo(logic.View().WorldOf(logic.Score->LastGetProgressPos), place)
        .OnStart([flying](engine::Object) { flying.Get<ReplayTweener>()->SetEnabled(true); })
        .OnAllComplete(Tied([this, mark, place] {
            EffectManager::Instance->GetEffect<ParticleEffect>("StarTarget")->SetPosition(place).Play();
            mark->SetSprite("slot-star-star-big");
            m_whenStarLands();
        }))
        .Play();
}
