#include "cloud/CloudGameUser.h"

#include "cloud/CloudLog.h"
#include "cloud/CloudServerCodeEntry.h"
#include "core/DB.h"
#include "core/GameEnviroment.h"
#include "engine/services/Device.h"

namespace {

std::string PlatformName() {
    switch (engine::Device::CurrentPlatform()) {
        case engine::Device::Platform::Android:
            return "Android";
        case engine::Device::Platform::Apple:
            return "IPhonePlayer";
        default:
            return "LinuxPlayer";
    }
}

void Run(const engine::Call& call) {
    if (call) call();
}

}  // namespace

void CloudGameUser::SetShareDataBucket(const CloudBucket& bucket) {
    m_shareBucket = bucket;
    PublicData = CreatePublicData<CloudUserPublicData>();
}

void CloudGameUser::Save(const engine::Call& onSuccess, const engine::Call& onError) {
    const GameEnviroment& build = GameEnviroment::Instance();
    Set("Device", PlatformName());
    Version = std::to_string(build.clientVersionNumber);
    Set("ChannelName", build.ChannelName);
    Set("ConfigVersion", DB::GetInt("DownloadedConfigVersion"));
    if (DisplayName().find("User") != std::string::npos && NumberId() > 0)
        SetDisplayName("User" + std::to_string(NumberId()));
    Update(engine::Free([onSuccess, onError](CloudUser* user, const CloudRequestState&) {
        if (user != nullptr) {
            CloudLog::Log("[kiicloud]upload user data to server complete!");
            engine::Guard("saved record", [&] { Run(onSuccess); });
            SaveEnded(true);
        } else {
            SaveEnded(false);
            Run(onError);
        }
    }));
}

void CloudGameUser::Clear(const engine::Call& sucCallBack, const engine::Call& failedCallBack) {
    CloudServerCodeEntry().Execute(
        "clear_user", {{"userid", UserId()}},
        engine::Free([sucCallBack, failedCallBack](const engine::Json&, const CloudRequestState& state) {
            ClearEnded(state.ResponseSuccess);
            Run(state.ResponseSuccess ? sucCallBack : failedCallBack);
        }));
    ClearCustomerData(true);
}
