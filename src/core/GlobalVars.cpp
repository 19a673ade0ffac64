/*
 * Switches the cameras with the current screen, works out the spacing of full-screen ads and
 * counts the steps of a player's first run. The step count lives in m_curStarterStep and is stored
 * under StepKey, so a later start resumes it. InvokeStarterStep has to see GameInited first in
 * each run, as that call either restores the count or sets up a new install.
 */
#include "core/GlobalVars.h"

#include <cstdio>

#include "core/Attribution.h"
#include "core/BackEnd.h"
#include "core/DB.h"
#include "core/GA.h"
#include "core/GameEnviroment.h"
#include "core/LogOut.h"
#include "core/ServerFlag.h"
#include "core/TitleTraits.h"
#include "engine/base/Log.h"
#include "engine/base/Time.h"
#include "engine/services/Codec.h"
#include "engine/services/Device.h"

namespace {

// Of what is told once an install.
const std::string StepKey = LogOut::Keeps("StarterStep"), UserTrackKey = LogOut::Keeps("GAUserTrack");

// "Starter_003_FinishComic"
std::string StepEvent(int number, std::string_view deed) {
    // 16 characters hold any 32-bit int with its sign and the closing zero.
    char digits[16];
    std::snprintf(digits, sizeof digits, "%03d", number);
    return std::string("Starter_") + digits + "_" + std::string(deed);
}
// The number is the enum's value: changing a step's value renames its event and shifts the meaning
// of a stored StepKey.
std::string StepEvent(StarterStep step) {
    return StepEvent(static_cast<int>(step), NameOf(step));
}

}  // namespace

void GlobalVars::SetCurAppFlow(TAppFlow flow) {
    // Must come before m_flow is overwritten.
    if (flow != m_flow) m_lastFlow = m_flow;
    m_flow = flow;
    const bool isOnMap = flow == TAppFlow::Map || flow == TAppFlow::RiddleScreen;
    // A camera that isn't there yet is skipped, so the map's is switched only by a call made after
    // it was built.
    if (cameraGame) cameraGame.SetActive(!isOnMap);
    if (cameraUI) cameraUI.SetActive(true);
    if (cameraMap) cameraMap.SetActive(isOnMap);
}

engine::DateTime GlobalVars::TimeNow() {
    return engine::Time::Now();
}
engine::DateTime GlobalVars::TimeUtcNow() {
    return engine::Time::UtcNow();
}
engine::DateTime GlobalVars::ServerTime() {
    return BackEnd::Current().ServerTime();
}

bool GlobalVars::IsFestival(engine::DateTime& festivalDate) {
    festivalDate = TimeNow();
    return false;
}

void GlobalVars::RefreshADInterval() {
    // The unshrunk value stays in ConfiguredADInterval. Shrinking that one instead would shorten
    // it again with each call.
    ConfiguredADInterval = ServerFlag::Instance().GetIntFlag("InsertAdSpace", ConfiguredADInterval);
    int interval = ConfiguredADInterval;

    const GameEnviroment& build = GameEnviroment::Instance();
    constexpr int CloudInterval = 5;
    constexpr int ShrinksFrom = 60, GoneAt = 120;  // stages
    // With an interval of 120, stage 90 gives (120 - 90) * 120 / 60 = 60 seconds, and from stage
    // 120 on it is 0. Multiplying first keeps the integer division from dropping the fraction too
    // early.
    if (build.OpenCaldrixCloud)
        interval = CloudInterval;
    else if (TitleTraits::Current().ShortensAdInterval && CurStageNum > ShrinksFrom)
        interval = CurStageNum > GoneAt ? 0 : (GoneAt - CurStageNum) * interval / (GoneAt - ShrinksFrom);
    ShowFullScreenADInterval = interval;
}

void GlobalVars::ReportAtFirstScreen(const std::string& deed) {
    // Takes the number of the step after ShowLogin, so the deed lines up with the step that the
    // player could have taken instead. The count itself doesn't move.
    if (m_curStarterStep == StarterStep::ShowLogin)
        GA::LogEvent(StepEvent(static_cast<int>(StarterStep::ShowLogin) + 1, deed));
}

void GlobalVars::InvokeStarterStep(StarterStep step) {
    if (step != StarterStep::GameInited) {
        // A repeated or skipped step is dropped without an event, so callers may report a step
        // each time it happens.
        if (static_cast<int>(step) != static_cast<int>(m_curStarterStep) + 1) return;
        m_curStarterStep = step;
        DB::SetInt(StepKey, static_cast<int>(step));
        GA::LogEvent({"Starter:", StepEvent(step)});
        return;
    }
    // The group tells of a first run that ended before its next step.
    if (DB::HasKey(StepKey) || DB::HasKey(ABTest.Key())) {
        m_curStarterStep = static_cast<StarterStep>(DB::GetInt(StepKey));
        return;
    }

    // The first run of this install.
    ABTest = engine::Random::Range(0, ABTestGroupCount);
    UserCode = engine::Random::Range(0, 100);
    // While Attribution::Organic is negative, no user type is logged and UserOrganic keeps its
    // value.
    if (!DB::HasKey(UserTrackKey) && Attribution::Organic >= 0) {
        UserOrganic = Attribution::Organic == 1 ? 1 : 0;
        GA::LogEvent(UserOrganic == 1 ? "UserType:organic" : "UserType:thirdParty");
        DB::SetInt(UserTrackKey, 1);
    }
    engine::Log::Info("ABTest = " + std::to_string(ABTest));
    GA::LogEvent({"Starter:ABTest", std::to_string(ABTest)});
    GA::LogEvent("Version", GameEnviroment::Instance().clientVersionNumber);
    GA::LogEvent({"Starter:", StepEvent(step)});
}

void GlobalVars::FinishAllStarterStep() {
    // Whoever is past Stage2Clicked keeps his count. For others the steps between are skipped
    // without events, and InvokeStarterStep then accepts only the one after ShowChallengeNotice.
    if (m_curStarterStep > StarterStep::Stage2Clicked) return;
    m_curStarterStep = StarterStep::ShowChallengeNotice;
    DB::SetInt(StepKey, static_cast<int>(m_curStarterStep));
}

std::string GlobalVars::GetDeviceId() {
    return engine::Device::Id();
}

std::string GlobalVars::GetDeviceDigest() {
    return engine::Codec::Sha256(GetDeviceId());
}
