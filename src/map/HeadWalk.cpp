#include "map/HeadWalk.h"

#include "core/Timer.h"
#include "engine/base/Time.h"
#include "leveldata/CapsConfig.h"
#include "profile/LocalUser.h"

bool HeadWalk::IsDue() {
    const LocalUser& user = LocalUser::Current;
    return user.NeedMoveHeadToNextStage == 1 && user.FinishedStageCount < CapsConfig::TotalStageCount;
}

void HeadWalk::Prepare(MoveFlow flow, int stage, engine::Object from, engine::Object to) {
    End();
    Flow = flow;
    NewStageNumber = stage;
    From = from;
    To = to;
}

void HeadWalk::Start() {
    m_startTime = Timer::GetSysTimeSinceStartUp();
    m_hasLeft = false;
}
double HeadWalk::Passed() const {
    return Timer::GetSysTimeSinceStartUp() - *m_startTime;
}

bool HeadWalk::TakeStageEffect() {
    constexpr double PartOfTheWay = 0.7;
    const bool leadsToStage = Flow == MoveFlow::MoveToStage || Flow == MoveFlow::StartMapFtue;
    if (!leadsToStage || m_hasplayStageEffect || Passed() <= PartOfTheWay * HeadMoveTime) return false;
    return m_hasplayStageEffect = true;
}

void HeadWalk::Arrive(double pause) {
    m_startTime.reset();
    if (!m_conclusion) m_conclusion = engine::Time::SinceStart() + pause;
}

bool HeadWalk::TakeConclusion() {
    if (!m_conclusion || engine::Time::SinceStart() <= *m_conclusion) return false;
    m_conclusion.reset();
    return true;
}
