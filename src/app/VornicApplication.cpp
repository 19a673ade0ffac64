#include "app/VornicApplication.h"

#include "core/Attribution.h"
#include "core/GA.h"
#include "core/GlobalVars.h"
#include "engine/base/Time.h"

void VornicApplication::Init() {
    GA::Init();
    Attribution::Start();
    Match3Application::Init();
}

void VornicApplication::OnApplicationPause(bool bPause) {
    if (GlobalVars::InitFinished) Match3Application::OnApplicationPause(bPause);
}

void VornicApplication::DoUpdate() {
    if (LoadingFinished()) {
        Match3Application::DoUpdate();
        return;
    }
    const double angle = (LoadingProgress * -720 - engine::Time::SinceStart() * 3000) / 100;
    if (m_loadingHead) m_loadingHead.SetLocalAngles({0, 0, static_cast<float>(angle)});
}
