#include "app/NetworkProbe.h"

#include "cloud/CloudInitializing.h"
#include "cloud/CloudLoginManager.h"
#include "cloud/UICloudConnect.h"
#include "core/BackEnd.h"
#include "core/GA.h"
#include "core/GameEnviroment.h"
#include "core/TextValues.h"
#include "core/Timer.h"
#include "core/TypeExtend.h"
#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "engine/services/Http.h"
#include "ui/UIWindowManager.h"

void NetworkProbe::TryToLogin() {
    engine::Log::Info("NetState:TryToLogin");
    const GameEnviroment& build = GameEnviroment::Instance();
    if (build.OffLineMode) return BackEnd::Current().OffLineMode();
    if (m_startToConnect) return BackEnd::Current().RetryAutoLogin();
    const double start = Timer::GetSysTimeSinceStartUp();
    const std::string backEnd = CloudInitializing::Instance->Url + "/";
    const std::string& sites = build.ProbeAddresses.empty() ? backEnd : build.ProbeAddresses;
    for (const std::string_view site : Split(sites, " ", Pieces::Filled)) {
        const auto answered = [this, start, name = std::string(site)](engine::HttpRequest&,
                                                                      const engine::HttpAnswer* answer) {
            if (answer == nullptr || !answer->Success()) return engine::Log::Info("NetState:Fail");
            const double seconds = Timer::GetSysTimeSinceStartUp() - start;
            engine::Log::Info("NetState:" + name + " " + TypeExtend::ToString(static_cast<float>(seconds)));
            BackEnd::Current().NoteAnswer();
            StartConnectGameServer();
        };
        // A wrong address must not keep the others from being asked.
        engine::Guard("Can't connect to Kii Cloud", [&] {
            std::make_shared<engine::HttpRequest>(std::string(site), engine::HttpMethod::Get, Tied(answered))->Send();
        });
    }
}

void NetworkProbe::StartConnectGameServer() {
    // The player may have logged in meanwhile, with a button that needs it.
    if (std::exchange(m_startToConnect, true) || BackEnd::Current().CurrLoginState() == KiiLoginState::LoginSuccess)
        return;
    ++CloudLoginManager::LoginTryCount;
    CloudLoginManager::LoginStartTime = Timer::GetSysTimeSinceStartUp();
    GA::LogEvent("LoginTrack:TryTo Login");
    UIWindowManager::Singleton->GetUIWindow<UICloudConnect>()->ShowWifiState();
    BackEnd::Current().AutoLogin();
}
