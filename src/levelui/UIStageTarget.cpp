#include "levelui/UIStageTarget.h"

#include "board/GameBlock.h"
#include "board/GameUitil.h"
#include "core/GlobalVars.h"
#include "core/Timer.h"
#include "engine/render/Screen.h"
#include "engine/scene/Motion.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Templates.h"
#include "leveldata/StageData.h"

namespace {

constexpr const char* Boards[] = {"CollectBoard", "AutoResortBoard", "FailedBoard", "SugarDevirBoard"};
constexpr float TargetHeight = -30;
constexpr float FlightTime = 0.55f;
constexpr float FlightInterval = 0.07f;
constexpr double NoticeTime = 1.2;

// Where the groups stand, by their number.
constexpr std::array<float, 4> Places[] = {{0}, {-50, 60}, {-100, 0, 100}, {-160, -50, 60, 170}};

}  // namespace

UIStageTarget::UIStageTarget() {
    m_window =
        engine::Templates::Instantiate("UIPrefab/UIStageTarget", engine::Scene::FindAny("GameRoot/CenterAnchor"));
    if (!m_window) throw engine::Error("the target banner's template is missing");
    for (size_t i = 0; i < m_boards.size(); ++i) m_boards[i] = m_window.Find(Boards[i]);
    for (const char* board : {"CollectBoard/Background", "AutoResortBoard/Board", "FailedBoard/Board"})
        m_window.Get<engine::Sprite>(board)->SetWidth(static_cast<float>(engine::Screen::Width() + 1));
    for (size_t i = 0; i < m_targets.size(); ++i) {
        const std::string number = std::to_string(i + 1);
        const engine::Ref<engine::Sprite> icon = m_window.Get<engine::Sprite>("Icon" + number);
        m_targets[i] = {icon->Owner().Parent(), icon, m_window.Get<engine::Label>("CollectCount" + number)};
    }
    m_unfold = m_window.Get<engine::TweenScale>();
    m_window.SetActive(false);
}

UIStageTarget::~UIStageTarget() {
    if (m_window) m_window.Destroy();
}

void UIStageTarget::Show(TargetMode mode) {
    for (size_t i = 0; i < m_boards.size(); ++i) m_boards[i].SetActive(i == static_cast<size_t>(mode));
    if (mode == TargetMode::StageTarget) ShowTargets();
    m_window.SetActive(true);
    m_unfold->ClearFinished();
    m_unfold->Restart();
    // The level closes the others.
    if (mode == TargetMode::GameFailed) Timer::AddDelayFunc(NoticeTime, [this] { Hide(); });
}

void UIStageTarget::ShowTargets() {
    const StageData& level = *GlobalVars::CurStageData;
    int count = 0;
    for (const int wanted : level.CollectCount) count += wanted > 0;
    for (int i = 0, place = 0; i < 4; ++i) {
        const Target& target = m_targets[i];
        target.group.SetActive(level.CollectCount[i] > 0);
        if (level.CollectCount[i] <= 0) continue;
        target.count->SetText(level.CollectCount[i]);
        target.icon->SetSprite(GameUitil::CollectColorToIcon(level.CollectColors[i], false));
        target.group.SetLocalPosition({Places[count - 1][place++], TargetHeight});
        target.group.Get<engine::TweenScale>()->Restart();
    }
}

void UIStageTarget::Hide() {
    if (!m_window.IsActive()) return;
    m_unfold->SetFinished([window = m_window] { window.SetActive(false); });
    m_unfold->PlayReverse();
}

void UIStageTarget::ShowTargetEffect(const LevelHead& head, const std::function<void(int)>& arrived,
                                     const LevelCall& whenShown) {
    const StageData& level = *GlobalVars::CurStageData;
    bool isFirst = true;
    float delay = 0;
    for (int i = 0; i < 4; ++i) {
        if (level.CollectCount[i] <= 0 || !m_window.IsActive()) continue;
        // A copy flies while the banner closes.
        const engine::Object flier = m_targets[i].icon->Owner().Clone(m_window.Parent());
        flier.SetPosition(m_targets[i].icon->Owner().Position());
        m_targets[i].group.SetActive(false);
        const engine::Vector3 place = m_window.Parent().ToLocal(head.TargetPlace(i));
        engine::Motion::Move(flier, place, FlightTime)
            .SetDelay(delay)
            .SetEase(engine::Curve::EaseInOut())
            .OnComplete([flier, arrived, i, whenShown, isFirst] {
                flier.Destroy();
                arrived(i);
                if (isFirst) whenShown();
            })
            .Play();
        isFirst = false;
        delay += FlightInterval;
    }
    Hide();
    if (isFirst) whenShown();
}
