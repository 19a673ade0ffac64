/*
 * Keeps the display at the top of a level in step with the game logic. Reset prepares it for a new
 * level with the targets hidden, ShowTarget lets them fly in, and after that the game reports
 * moves, points and collected pieces through the On... and Play... calls. Moves come in as a
 * number, the score is read afresh from GameLogic, and target counts are worked out from the
 * pieces that have arrived here. Reset and the score need GameLogic and the current stage data to
 * be in place.
 */
#include "levelui/PlainHead.h"

#include "board/GameUitil.h"
#include "core/GameAudio.h"
#include "core/GlobalVars.h"
#include "engine/scene/Layout.h"
#include "engine/scene/ProgressBar.h"
#include "leveldata/StageData.h"
#include "levelui/UIStageTarget.h"
#include "play/GameLogic.h"
#include "ui/UIWindowManager.h"

namespace {

constexpr float CountTime = 0.4f;

// The way to each star fills a third of the bar.
float FilledPart(int score, const std::array<int, 3>& stars) {
    // With stars at 100, 300 and 600, a score of 200 fills 1/3 for the first and half of 1/3 for
    // the second, so 0.5 in all. A star that isn't above the one before adds nothing, which also
    // keeps the division from a zero width.
    float part = 0;
    int from = 0;
    for (const int star : stars) {
        if (star > from)
            part += std::clamp(static_cast<float>(score - from) / static_cast<float>(star - from), 0.0f, 1.0f) / 3;
        from = star;
    }
    return part;
}

}  // namespace

PlainHead::PlainHead() : m_window(*UIWindowManager::Singleton->CreateWindow("PlainHead", UIAnchor::Top, true)) {
    m_steps = m_window.GetChildComponent<NumberDrawer>("Steps");
    m_score = m_window.GetChildComponent<NumberDrawer>("Score");
    m_bar = m_window.GetChildComponent<engine::TweenBar>("ScoreBar");
    for (int i = 0; i < 3; ++i) m_stars[i] = m_window.GetChildComponent<engine::Sprite>("Star" + std::to_string(i + 1));
    for (int i = 0; i < 4; ++i) {
        const engine::Object slot = m_window.mUIObject.Find("Target" + std::to_string(i + 1));
        m_targets[i] = {slot, slot.Get<engine::Sprite>("Icon"), slot.Get<NumberDrawer>("Count"), slot.Find("Done")};
    }
}

void PlainHead::Show() {
    m_window.ShowWindow();
}
void PlainHead::Hide() {
    m_window.HideWindow(true);
}
void PlainHead::HideRapid() {
    m_window.HideWindow(false);
}

void PlainHead::Reset() {
    // Cleared before RefreshTarget, because ShowCount subtracts these numbers from what the level
    // wants.
    m_arrived.fill(0);
    m_shownStars = 0;
    for (const auto& star : m_stars) star->SetSprite("StarPlace");
    m_steps->SetNumberRapid(GameLogic::Singleton->PlayingStageData.StepLimit);
    RefreshTarget();
    // RefreshTarget has just shown the counts; they are hidden again until ShowTarget brings each
    // one in.
    for (const Target& target : m_targets) {
        target.icon->SetAlpha(0);
        target.count->SetEnable(false);
    }
    ShowScore();
}

void PlainHead::OnChangeStep(int steps) {
    m_steps->SetNumberRapid(steps);
    Bump(m_steps->Owner());
}

void PlainHead::OnChangeProgress(int) {
    ShowScore();
}

void PlainHead::ShowScore() {
    const int score = GameLogic::Singleton->GetProgress();
    const auto& stars = GlobalVars::CurStageData->StarScore;
    // A new level begins at once, points count up.
    const float seconds = score == 0 ? 0 : CountTime;
    m_score->SetNumber(score, seconds);
    // Starts from where the bar stands now, so points that come during a running count don't make
    // it jump back.
    m_bar->From = m_bar->Owner().Get<engine::ProgressBar>()->Value();
    m_bar->To = FilledPart(score, stars);
    m_bar->Duration = seconds;
    m_bar->Restart();
    // One gain can pass several stars: with stars at 100 and 300, going from 50 to 350 lights both
    // and plays both sounds. m_shownStars remembers what is lit, so a star isn't announced twice,
    // and a threshold of 0 ends the loop.
    for (; m_shownStars < 3 && stars[m_shownStars] > 0 && score >= stars[m_shownStars]; ++m_shownStars) {
        m_stars[m_shownStars]->SetSprite("slot-star-star-big");
        Bump(m_stars[m_shownStars]->Owner());
        GameAudio::PlaySound("ScoreGetStar" + std::to_string(m_shownStars + 1));
    }
}

// A target can be seen once it has flown in.
void PlainHead::ShowTarget(const LevelCall& whenShown) {
    // Called with the number of a slot as its target arrives; it undoes the hiding done in Reset.
    const auto show = [this](int slot) {
        m_targets[slot].icon->SetAlpha(1);
        ShowCount(slot);
        Bump(m_targets[slot].icon->Owner());
    };
    UIWindowManager::Singleton->GetUIWindow<UIStageTarget>()->ShowTargetEffect(*this, show, whenShown);
}

void PlainHead::RefreshTarget() {
    const StageData& level = *GlobalVars::CurStageData;
    for (int i = 0; i < 4; ++i) {
        const bool used = level.CollectCount[i] > 0;
        m_targets[i].slot.SetActive(used);
        if (!used) continue;
        m_targets[i].icon->SetSprite(GameUitil::CollectColorToIcon(level.CollectColors[i], false));
        ShowCount(i);
    }
    // Unused slots are switched off above, so the grid has to be laid out again to close their
    // gaps.
    m_window.GetChildComponent<engine::Grid>("Targets")->Reposition();
}

void PlainHead::ShowCount(int slot) {
    // Counts arrivals instead of asking the logic, so the number drops when a piece reaches the
    // head. Surplus pieces stop at 0: 5 wanted and 6 arrived shows the mark for done.
    const int left = std::max(0, GlobalVars::CurStageData->CollectCount[slot] - m_arrived[slot]);
    if (left > 0)
        m_targets[slot].count->SetNumberRapid(left);
    else
        m_targets[slot].count->SetEnable(false);
    m_targets[slot].done.SetActive(left == 0);
}

void PlainHead::PlayCollectTarget(int slot, std::string_view) {
    ++m_arrived[slot];
    ShowCount(slot);
    Bump(m_targets[slot].icon->Owner());
}

void PlainHead::Bump(engine::Object object) {
    // Not each object needs such a tween; one without it simply stays still.
    const engine::Ref<engine::TweenScale> tween = object.Get<engine::TweenScale>();
    if (tween) tween->Restart();
}
