#include "modes/UIPassOthers.h"

#include <algorithm>

#include "anim/SceneMotions.h"
#include "cloud/HeadPictures.h"
#include "cloud/SocialHeadTexture.h"
#include "core/Timer.h"
#include "engine/base/Random.h"
#include "engine/base/Time.h"
#include "engine/scene/Tween.h"
#include "play/ChallengeRun.h"

namespace {

constexpr float SceneSpeed = 2;  // the scenery's highest; it gains, and loses, one a second

float FrameTime() {
    return static_cast<float>(engine::Time::FrameTime());
}

}  // namespace

void UIPassOthers::OnCreate() {
    UIWindow::OnCreate();
    m_me = mUIObject.Find("Dog");
    m_meLabel = m_me.Get<engine::Label>("NoLabel");
    m_flagTrans = mUIObject.Find("Flag");
    for (RunningRoles& rival : m_competitorList) {
        rival.trans = m_me.CloneInPlace();
        rival.trans.Find("NoLabel").SetActive(false);
        rival.trans.SetActive(false);
    }
}

void UIPassOthers::OnShow() {
    UIWindow::OnShow();
    m_flagTrans.SetActive(false);
    ChangeRunState(RunState::Outside);
}

void UIPassOthers::OnHide() {
    UIWindow::OnHide();
    for (RunningRoles& rival : m_competitorList) {
        rival.bActive = false;
        rival.trans.SetActive(false);
    }
}

float UIPassOthers::StateTime() const {
    return static_cast<float>(Timer::GetSysTimeSinceStartUp() - m_curStateStartTime);
}

void UIPassOthers::ChangeRunState(RunState state) {
    m_runState = state;
    m_curStateStartTime = Timer::GetSysTimeSinceStartUp();
    if (state == RunState::End) return mUIObject.Get<engine::TweenAlpha>("Cover")->Play(false);
    const bool hasFallen = state == RunState::Failed;
    m_me.Find("Run").SetActive(!hasFallen);
    m_me.Find("Failed").SetActive(hasFallen);
    if (hasFallen) return;
    if (state == RunState::Outside) {
        m_me.SetLocalX(OutsidePos);
        m_meRunTarget = OutsidePos;
        LayerMovement::SceneMoveSpeed = 0;
        return mUIObject.Get<engine::TweenAlpha>("Cover")->ResetToBeginning();
    }
    const bool isPassing = state == RunState::Passing;
    m_meRunTarget = isPassing ? FinishPos : FailedPos;
    mUIObject.Get<engine::TweenAlpha>("Cover")->Play(true);
    for (const char* part : {"NoLabel", "SocialHead"}) m_me.Find(part).SetActive(isPassing);
    if (isPassing) m_me.Get<SocialHeadTexture>("SocialHead")->TryDisplayHead(HeadPictures::GetUserHeadStr());
}

void UIPassOthers::SetMyPos(int from, int to) {
    m_fromPos = from;
    m_toPos = to;
    m_passingStartTime = 0;
}

void UIPassOthers::AddCompetitor(const std::string& head) {
    const auto rival = std::ranges::find(m_competitorList, false, &RunningRoles::bActive);
    if (rival == m_competitorList.end()) return;
    rival->bActive = true;
    rival->speed = static_cast<float>(engine::Random::Range(-199, -159));
    rival->trans.SetActive(true);
    rival->trans.SetLocalX(FinishPos + static_cast<float>(engine::Random::Range(0, 400)));
    rival->trans.Get<SocialHeadTexture>("SocialHead")->DisplayOther(head);
}

void UIPassOthers::ShowFlag(int level) const {
    constexpr float Edge = 470;
    if (m_flagTrans.IsActive()) return;
    m_flagTrans.SetActive(true);
    m_flagTrans.SetLocalX(Edge);
    m_flagTrans.Get<engine::Label>("StageNumLabel")->SetText(level);
}

void UIPassOthers::OnUpdate() {
    constexpr float Near = 0.1f, FlagSpeed = 1.3f;
    UIWindow::OnUpdate();
    m_me.SetLocalX(std::min(MyPlace() + FrameTime() * Speed, m_meRunTarget));
    float& scene = LayerMovement::SceneMoveSpeed;
    const float slower = std::max(SceneSpeed - StateTime(), 0.0f), faster = std::min(2 * StateTime(), SceneSpeed);
    switch (m_runState) {
        case RunState::Outside:
            return;
        case RunState::FailedRunning:
            scene = faster;
            if (MyPlace() > FailedPos - Near) ChangeRunState(RunState::Failed);
            return;
        case RunState::Failed:
            scene = slower;
            if (scene < FlagSpeed) ShowFlag(ChallengeRun::Current().CurrChallengeProgress + 1);
            if (scene == 0) ChangeRunState(RunState::End);
            return;
        case RunState::Passing:
            scene = faster;
            return Pass();
        case RunState::End:
            if (scene > Near) scene = slower;
    }
}

std::pair<int, int> UIPassOthers::MoveCompetitors() {
    constexpr float Gone = -550;
    int ahead = 0, there = 0;
    for (RunningRoles& rival : m_competitorList) {
        if (!rival.bActive) continue;
        const float place = rival.trans.LocalPosition().x + FrameTime() * rival.speed;
        rival.trans.SetLocalX(place);
        if (place >= MyPlace())
            ++ahead;
        else if (m_passingStartTime == 0)
            m_passingStartTime = Timer::GetSysTimeSinceStartUp();
        rival.bActive = place >= Gone;
        rival.trans.SetActive(rival.bActive);
        there += rival.bActive ? 1 : 0;
    }
    return {ahead, there};
}

void UIPassOthers::Pass() {
    constexpr float FlagPlace = 150;
    const auto [ahead, there] = MoveCompetitors();
    if (MyPlace() > FlagPlace && m_passingStartTime == 0) ShowFlag(ChallengeRun::Current().CurrChallengeProgress);
    ShowRank(ahead);
    if (there == 0 && MyPlace() >= FinishPos) ChangeRunState(RunState::End);
}

// The number counts up to the new rank while the others are overtaken.
void UIPassOthers::ShowRank(int ahead) {
    int rank = m_fromPos;
    if (m_passingStartTime > 0) {
        const double time = Timer::GetSysTimeSinceStartUp() - m_passingStartTime;
        const int running = m_fromPos + static_cast<int>(time * (m_toPos - m_fromPos - ahead));
        rank = ahead == 0 ? m_toPos : std::min(std::max(running, m_toPos + ahead), m_fromPos);
    }
    m_meLabel->SetText("No." + std::to_string(rank));
}
