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
#include "leveldata/CapsConfig.h"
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

// Finishes all stages up to that one. Those after it keep their scores.
void JumpToStage(int finished) {
    constexpr int Score = 99999, Stars = 3;
    LocalUser& user = LocalUser::Current;
    const int stages = CapsConfig::TotalStageCount;
    user.FinishedStageCount = std::clamp<int>(finished, 0, stages);
    user.StageAvailableCount = std::min<int>(user.FinishedStageCount + 1, stages);
    std::vector<int> stars(stages), scores = user.StageScores;
    scores.resize(stages);
    std::fill_n(stars.begin(), user.FinishedStageCount.Get(), Stars);
    std::fill_n(scores.begin(), user.FinishedStageCount.Get(), Score);
    user.StageStars = stars;
    user.StageScores = scores;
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
            JumpToStage(amount());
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
