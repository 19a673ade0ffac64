#include "economy/LocalData.h"

#include <algorithm>

#include "core/BaseApplication.h"
#include "core/DB.h"
#include "core/GameEnviroment.h"
#include "core/GlobalVars.h"
#include "core/LogOut.h"
#include "core/ServerFlag.h"
#include "core/TypeExtend.h"
#include "economy/HeartManager.h"
#include "economy/PaymentManager.h"
#include "engine/base/Log.h"
#include "leveldata/CapsConfig.h"
#include "profile/LocalUser.h"

namespace {

const std::string StagesKey = LogOut::Keeps("LocalTotalStageCount"), IsBroughtBack = LogOut::Keeps("ReOpenMoreEffect"),
                  StartDate = LogOut::Keeps("StartDate");
constexpr int Heads = 6;

// A list of levels may have become longer since the last version.
void CompareStages(LocalUser& user) {
    const int stages = CapsConfig::TotalStageCount;
    GlobalVars::LocalTotalStageCount = DB::GetInt(StagesKey, GameEnviroment::Instance().TotalStageCount);
    if (GlobalVars::LocalTotalStageCount == user.FinishedStageCount && user.FinishedStageCount < stages)
        GlobalVars::VersionUp = true;
    if (stages > 0) DB::SetInt(StagesKey, stages);
}

// Whether a number is stored, and not what would stand in for it.
bool IsReadable(const Stored<int>& value) {
    return DB::GetInt(value.Key(), 0) == DB::GetInt(value.Key(), 1);
}

Stored<int> s_needSaveUserInfo{"NeedSaveUserInfo"};

// The newest stage, the finished ones and the scores tell the same: one that can't be read is known by the others.
// Profiles from before the finished stages were stored have the scores alone.
void MendProgress(LocalUser& user) {
    const bool isOld = !DB::HasKey(user.FinishedStageCount.Key());
    if (isOld || !IsReadable(user.FinishedStageCount)) {
        const std::vector<int>& scores = user.StageScores;
        const auto last = std::find_if(scores.rbegin(), scores.rend(), [](int score) { return score > 0; });
        const int won = static_cast<int>(scores.rend() - last);
        user.FinishedStageCount = isOld ? won : std::max(won, user.StageAvailableCount - 1);
        if (isOld) ++s_needSaveUserInfo;
    }
    if (!IsReadable(user.StageAvailableCount))
        user.StageAvailableCount = std::min(user.FinishedStageCount + 1, std::max(CapsConfig::TotalStageCount, 1));
}

void FitHead(LocalUser& user) {
    if (user.LocalHead->find("http") != std::string::npos) return;
    engine::Guard(
        "3", [&] { user.LocalHead.Assume(std::to_string(std::min(Heads, TypeExtend::ToInt(user.LocalHead.Get())))); });
}

void UseShaderEffects(bool on) {
    engine::Log::Info(on ? "Open Shader Effects" : "Close Shader Effects");
    GlobalVars::UseShaderEffects = on;
}

// Players of old versions get them once more.
void ChooseEffects() {
    const bool canShowEffects = GameEnviroment::Instance().UseShaderEffects && !GlobalVars::LowMemMode;
    if (BaseApplication::BeginFirstRun()) {
        DB::SetString(StartDate, GlobalVars::TimeNow().ToIso());
        UseShaderEffects(canShowEffects);
        DB::SetInt(IsBroughtBack, 1);
    } else if (DB::GetInt(IsBroughtBack) == 0 && canShowEffects) {
        UseShaderEffects(true);
        DB::SetInt(IsBroughtBack, 1);
    }
}

}  // namespace

// The log knows the steps that may fail by their numbers.
void LocalData::Load() {
    engine::Guard("1", [] { ServerFlag::Instance(); });
    StoredValue::ReadAnew();
    LocalUser& user = LocalUser::Current;
    user.FitProgress();
    CompareStages(user);
    MendProgress(user);
    GlobalVars::CurStageNum = user.StageAvailableCount;
    user.SumStars();
    FitHead(user);
    if (user.Coins < 0) user.Coins = 0;
    PaymentManager::GetInstance().NoteLowCoins();
    GlobalVars::RefreshADInterval();

    HeartManager::ReadHeart();
    GlobalVars::StartStageItem.fill(PurchasedItem::None);
}

// The road may have grown since the player came to its end.
void LocalData::OpenNextStage() {
    LocalUser& user = LocalUser::Current;
    const int finished = user.FinishedStageCount;
    if (user.StageAvailableCount > finished || finished >= CapsConfig::TotalStageCount ||
        CapsConfig::IsNextToBlocker(finished))
        return;
    user.StageAvailableCount = finished + 1;
    user.NeedMoveHeadToNextStage = 1;
}

void LocalData::CheckFirstRun() {
    engine::Guard("first run", ChooseEffects);
}
