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

std::shared_ptr<const CloudGameUser> CloudGameUser::Self() const {
    return std::static_pointer_cast<const CloudGameUser>(shared_from_this());
}

// Which game has saved the record.
void CloudGameUser::NoteBuild() {
    const GameEnviroment& build = GameEnviroment::Instance();
    Set("Device", PlatformName());
    Version = std::to_string(build.clientVersionNumber);
    Set("ChannelName", build.ChannelName);
    Set("ConfigVersion", DB::GetInt("DownloadedConfigVersion"));
}

void CloudGameUser::Save(const engine::Call& onSuccess, const engine::Call& onError) {
    const auto end = [self = Self(), onSuccess, onError](bool isSaved) {
        if (!isSaved) {
            SaveEnded(*self, false);
            return Run(onError);
        }
        CloudLog::Log("[kiicloud]upload user data to server complete!");
        engine::Guard("saved record", [&] { Run(onSuccess); });
        SaveEnded(*self, true);
    };
    const bool isSent = engine::Guard("save of a player's record", [&] {
        NoteBuild();
        if (DisplayName().find("User") != std::string::npos && NumberId() > 0)
            SetDisplayName("User" + std::to_string(NumberId()));
        Update(engine::Free([end](CloudUser* user, const CloudRequestState&) { end(user != nullptr); }));
    });
    if (!isSent) end(false);
}

void CloudGameUser::Clear(const engine::Call& sucCallBack, const engine::Call& failedCallBack) {
    const auto end = [self = Self(), sucCallBack, failedCallBack](bool isCleared) {
        ClearEnded(*self, isCleared);
        Run(isCleared ? sucCallBack : failedCallBack);
    };
    const bool isSent = engine::Guard("clearing of a player's record", [&] {
        CloudServerCodeEntry().Execute(
            "clear_user", {{"userid", UserId()}},
            engine::Free([end](const engine::Json&, const CloudRequestState& state) { end(state.ResponseSuccess); }));
    });
    ClearCustomerData(true);
    if (!isSent) end(false);
}
