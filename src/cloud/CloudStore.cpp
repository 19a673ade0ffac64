#include "cloud/CloudStore.h"

#include "core/DB.h"
#include "engine/base/Errors.h"

CloudStore::CloudStore() {
    if (Instance != nullptr) throw engine::Error("there is a cloud store already");
    Instance = this;
}

CloudStore::~CloudStore() {
    Instance = nullptr;
}

void CloudStore::OpenRewardCode(const std::string&, const CodeAnswer& answer) {
    answer(RewardState::UnLogin, nullptr);
}

void CloudStore::RefreshPublicData(const std::shared_ptr<CloudGameUser>&, engine::Call, engine::Call onError) {
    if (onError) onError();
}

void CloudStore::ClearLocalProgress() {
    for (const char* key : {"LocalHead", "DisplayName", "StageStars", "StageScores", "RiddleStars",
                            "StageAvailableCount", "HeadStagePos", "StageFTUEFinished", "NeedMoveHeadToNextStage",
                            "Pets", "PetsInChallenge", "FinishedStageCount", "ChallengeTakePetCount", "ArchivementData",
                            "GameStatistics", "HasOpenChallenge", "LoginCount", "LoginGotRewardCount", "LastLoginDay"})
        DB::DeleteKey(key);
}
