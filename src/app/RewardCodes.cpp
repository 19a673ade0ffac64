#include "app/RewardCodes.h"

#include "cloud/CloudReward.h"
#include "cloud/RewardCodeUse.h"
#include "core/BackEnd.h"
#include "core/GA.h"
#include "core/GameEnviroment.h"
#include "core/GlobalVars.h"
#include "core/TypeExtend.h"
#include "economy/HeartManager.h"
#include "economy/PaymentManager.h"
#include "economy/RewardFeatures.h"
#include "engine/scene/Localization.h"
#include "map/MapController.h"
#include "profile/LocalUser.h"
#include "rewards/ArchivementManager.h"
#include "ui/MapPopManager.h"
#include "ui/UIMessageBox.h"
#include "ui/UIWait.h"
#include "ui/UIWindowManager.h"

using engine::Localization::Get;

namespace {

// The answer may have taken so long that the player is in a level by now.
void Tell(const char* key, const std::vector<std::string>& values) {
    const engine::Call show = engine::Free([text = Get(key, values)] { UIMessageBox::Show(text, false); });
    if (IsOfLevel(GlobalVars::CurAppFlow()))
        MapPopManager::WhenMapIsQuiet(show);
    else
        show();
}

void JumpBehind(int stage) {
    constexpr int Stars = 3, Score = 99999;
    LocalUser::Current.JumpBehind(stage, Stars, Score);
    BackEnd::Current().UploadUserData();
    ArchivementManager::RefreshArchivement();
    if (MapController::Instance != nullptr) MapController::Instance->ChangeMapArea(0, true);
}

void Grant(const CloudReward& reward) {
    constexpr const char* Source = "CloudRewardCode";
    const auto amount = [&] { return TypeExtend::ToInt(reward.Value1); };
    switch (reward.RewardType) {
        case RewardCodeGives::Gold:
            PaymentManager::GetInstance().AddCoins(amount(), Source, true);
            GA::LogEvent("GetFreeCoins:CloudRewardCode", amount());
            return Tell("RewardCodeGold", {reward.Value1});
        case RewardCodeGives::Heart:
            HeartManager::AddHeart(amount(), Source);
            return Tell("RewardCodeHeart", {reward.Value1, std::to_string(HeartManager::HeartCount)});
        case RewardCodeGives::Prop:
            return;
        case RewardCodeGives::JumpStage:
            JumpBehind(amount());
            return Tell("JumpStageSuccess", {std::to_string(LocalUser::Current.StageAvailableCount)});
        case RewardCodeGives::CP:
            RewardFeatures::Current().AddPetPoint(amount(), Source);
            return Tell("RewardCodeCP", {reward.Value1});
        case RewardCodeGives::OpenDev:
            GameEnviroment::Instance().OpenDevModeOnMobile = true;
    }
}

}  // namespace

void RewardCodes::Send(const std::string& code) {
    constexpr float Patience = 30;
    UIWait& box = *UIWindowManager::Singleton->GetUIWindow<UIWait>();
    const int wait = box.StartWaitRewardCode(Patience, Get("WaitForRewardCode"), {}, [] {});
    // An answer that comes when the box has given up counts all the same: the code is spent.
    RewardCodeUse::OpenRewardCode(code, engine::Free([&box, wait](RewardState state, const CloudReward* reward) {
                                      box.EndWait(wait, state, reward);
                                      OnAnswer(state, reward);
                                  }));
}

void RewardCodes::OnAnswer(RewardState state, const CloudReward* reward) {
    const auto refuse = [](const char* key) {
        if (!IsOfLevel(GlobalVars::CurAppFlow())) UIMessageBox::Show(Get(key), true);
    };
    if (state == RewardState::SeverError || state == RewardState::UnLogin) return refuse("Can't connect server!");
    if (reward == nullptr || state == RewardState::CodeNotExist) return refuse("RewardCodeNotExist");
    if (state == RewardState::CodeHasBeenUsed) return refuse("RewardHasBeenUsed");
    Grant(*reward);
}
