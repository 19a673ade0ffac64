#include "app/VornicApplication.h"

#include "core/Attribution.h"
#include "core/CrashTracker.h"
#include "core/GA.h"
#include "core/GameEnviroment.h"
#include "core/GlobalVars.h"
#include "core/SocialPlatform.h"
#include "engine/render/Screen.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Widget.h"

void VornicApplication::Init() {
    GA::Init();
    Attribution::Start();
    Match3Application::Init();
    GA::LogEvent("login");
    if (GameEnviroment::Instance().HoldingBannerInGame) ShowBannerBar();
}

void VornicApplication::ShowBannerBar() {
    constexpr float PartOfScreen = 0.07f;
    const engine::Object bar = engine::Scene::FindAny("UIRoot/BottomAnchor/BannerBar");
    if (!bar) return;
    const float height = static_cast<float>(engine::Screen::Height()) * PartOfScreen;
    bar.SetActive(true);
    bar.Get<engine::Widget>()->SetHeight(height);
    bar.SetLocalPosition({bar.LocalPosition().x, -height, bar.LocalPosition().z});
}

void VornicApplication::OnApplicationPause(bool bPause) {
    if (!GlobalVars::InitFinished) return;
    Match3Application::OnApplicationPause(bPause);
    if (!bPause) ActivatePlatform();
}

// Whoever has begun without a social log-in starts it now.
void VornicApplication::ActivatePlatform() {
    SocialPlatform& platform = SocialPlatform::Current();
    CrashTracker::Track("PauseFbStart");
    if (platform.IsStarted()) {
        CrashTracker::Track("ActivateApp");
        platform.Activate();
    } else {
        CrashTracker::Track("Init");
        platform.Start({}, [] { SocialPlatform::Current().Activate(); }, {});
    }
    CrashTracker::Track("PauseFbStartEnd");
}
