#include "cloud/RecordBackUps.h"

#include <algorithm>

#include "cloud/CloudBackUpData.h"
#include "cloud/CloudLog.h"
#include "cloud/CloudLoginManager.h"
#include "cloud/CloudSyncManager.h"
#include "core/BaseApplication.h"
#include "core/DB.h"
#include "core/GameEnviroment.h"
#include "core/GlobalVars.h"
#include "core/TextValues.h"
#include "engine/base/Text.h"
#include "engine/scene/Localization.h"
#include "profile/PlayerRecord.h"
#include "ui/UIMessageBox.h"

namespace {

// In a backup: the digest of the device that has made it.
constexpr const char* Maker = "BackUpDevice";
// The backup that the player is being set back to: on the device, until the record has been saved; in the record, from
// then on. So a lost answer begins nothing anew.
constexpr const char *UnderWay = "RollBackUnderWay", *Done = "RollBackDone";

CloudGameUser& Player() {
    return *CloudLoginManager::Instance->CurrentUser();
}

int ClientVersion() {
    return GameEnviroment::Instance().clientVersionNumber;
}

bool Concerns(const CloudRollBack& rule) {
    const std::vector<std::string_view> accounts = Split(rule.DebugAccounts, ",", Pieces::Filled);
    return rule.IsOpen || std::ranges::find(accounts, CloudLoginManager::Instance->Account()) != accounts.end();
}

}  // namespace

void RecordBackUps::CheckOnce(const std::vector<CloudRollBack>& rules) {
    if (std::exchange(m_isChecked, true)) return;
    const CloudRollBack* rule = FindRule(rules);
    const std::shared_ptr<CloudBackUpData> backUp = rule == nullptr ? nullptr : FindBackUp(*rule);
    if (backUp != nullptr)
        GoBackTo(backUp, rule->ToVersion);
    else
        BackupUserData();
}

const CloudRollBack* RecordBackUps::FindRule(const std::vector<CloudRollBack>& rules) {
    const std::string& version = CloudLoginManager::Instance->SavedVersion();
    const int saved = engine::ParseNumber<int>(version).value_or(ClientVersion());
    const CloudRollBack* found = nullptr;
    for (const CloudRollBack& rule : rules)
        if (rule.ToVersion < saved && (found == nullptr || rule.ToVersion < found->ToVersion)) found = &rule;
    return found != nullptr && Concerns(*found) ? found : nullptr;
}

std::shared_ptr<CloudBackUpData> RecordBackUps::FindBackUp(const CloudRollBack& rule) {
    const auto& backUps = Player().BackUpDatas;
    const auto fits = [&](const auto& backUp) { return backUp->DataVersion <= rule.ToVersion; };
    const auto found = std::ranges::find_if(backUps, fits);
    if (found == backUps.end()) return nullptr;
    const std::string id = (*found)->Id();
    const bool isUnderWay = DB::GetString(UnderWay) == id && Player().Get<std::string>(Done) != id;
    return (*found)->FinishedRollBack.Get() == "1" && !isUnderWay ? nullptr : *found;
}

void RecordBackUps::GoBackTo(const std::shared_ptr<CloudBackUpData>& backUp, int version) const {
    DB::SetString(UnderWay, backUp->Id());
    backUp->FinishedRollBack = "1";
    backUp->Save(Tied([backUp, version](CloudObject* saved, const CloudRequestState&) {
        if (saved == nullptr) return;
        const std::string account = CloudLoginManager::Instance->Account();
        // In a level it waits. Where the game ends there, the next log-in does it.
        PlayerRecord::Replace([backUp, version, account] {
            if (CloudLoginManager::Instance->Account() != account) return;
            Restore(*backUp);
            UIMessageBox::Show(engine::Localization::Get("BackUpAlert", {std::to_string(version)}), true);
        });
    }));
}

void RecordBackUps::Restore(const CloudBackUpData& backUp) {
    const engine::Json record = engine::ParseJson(backUp.Data.Get());
    // The account stays what it is now.
    for (const auto& [key, value] : record.items())
        if (key == "displayName" || (!key.starts_with("_") && !CloudUser::IsOfAccount(key))) Player().Set(key, value);
    Player().Set(Done, backUp.Id());
    Player().TakePrecedence();
    const bool isOfThisDevice = record.value(Maker, "") == GlobalVars::GetDeviceDigest();
    CloudSyncManager::CoverWithServerData(Player(), isOfThisDevice);
    CloudLoginManager::Instance->OnRollbackDataFromServer();
    // Else the next log-in would merge what is given up. The managers must have been made anew.
    BaseApplication::RunInMainThread([] { BackEnd::Current().UploadUserData([] { DB::DeleteKey(UnderWay); }, {}); });
}

void RecordBackUps::BackupUserData() {
    constexpr const char* LastDay = "BackDay";
    CloudGameUser& player = Player();
    const int day = player.ServerTime().DayOfYear();
    if (DB::GetInt(LastDay) == day) return;
    DB::SetInt(LastDay, day);
    const auto isOfThisVersion = [](const auto& backUp) { return backUp->DataVersion == ClientVersion(); };
    auto backUp = std::ranges::find_if(player.BackUpDatas, isOfThisVersion);
    if (backUp == player.BackUpDatas.end()) {
        player.BackUpDatas.push_back(player.CreatePublicData<CloudBackUpData>());
        backUp = std::prev(player.BackUpDatas.end());
        (*backUp)->DataVersion = ClientVersion();
        (*backUp)->FinishedRollBack = "";
    }
    engine::Json record = engine::ParseJson(player.ToJson());
    for (const char* key : {"password", "loginName"}) record.erase(key);
    record[Maker] = GlobalVars::GetDeviceDigest();
    (*backUp)->Data = engine::PrintJson(record);
    (*backUp)->Save([](CloudObject* saved, const CloudRequestState&) {
        if (saved != nullptr) CloudLog::Log("[kiicloud] backup data success!");
    });
}
