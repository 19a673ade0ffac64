#include "cloud/CloudGameUser.h"

#include "cloud/CloudServerCodeEntry.h"
#include "cloud/DownloadedConfig.h"
#include "core/GameEnviroment.h"
#include "engine/services/Device.h"

std::string CloudGameUser::PlatformName() {
    switch (engine::Device::CurrentPlatform()) {
        case engine::Device::Platform::Android:
            return "Android";
        case engine::Device::Platform::Apple:
            return "IPhonePlayer";
        default:
            return "LinuxPlayer";
    }
}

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
    Set("ConfigVersion", DownloadedConfig::Version.Get());
}

void CloudGameUser::Save(const Callback& callback) {
    NoteBuild();
    if (DisplayName().find("User") != std::string::npos && NumberId() > 0)
        SetDisplayName("User" + std::to_string(NumberId()));
    Update(callback);
}

void CloudGameUser::Clear(const engine::Call& sucCallBack, const engine::Call& failedCallBack) {
    const auto end = [this, self = Self(), sucCallBack, failedCallBack](bool isCleared) {
        // What the back end still has stays here, too.
        if (isCleared) ClearCustomerData(true);
        ClearEnded(*self, isCleared);
        (isCleared ? sucCallBack : failedCallBack)();
    };
    const bool isSent = engine::Guard("clearing of a player's record", [&] {
        CloudServerCodeEntry().Execute(
            "clear_user", {{"userid", UserId()}},
            engine::Free([end](const engine::Json&, const CloudRequestState& state) { end(state.ResponseSuccess); }));
    });
    if (!isSent) end(false);
}
