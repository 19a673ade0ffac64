#include "cloud/CloudStore.h"

#include <algorithm>

#include "cloud/AccountMarks.h"
#include "cloud/CloudInitializing.h"
#include "cloud/CloudLog.h"
#include "cloud/CloudLoginManager.h"
#include "cloud/SharedRecords.h"
#include "core/AnnouncedVersion.h"
#include "core/Attribution.h"
#include "core/BaseApplication.h"
#include "core/DB.h"
#include "core/GameEnviroment.h"
#include "core/GlobalVars.h"
#include "core/LogOut.h"
#include "core/PurchaseFacts.h"
#include "core/ZipHelper.h"
#include "engine/base/Errors.h"
#include "engine/services/JsonRecord.h"
#include "engine/services/KeyStore.h"
#include "profile/LocalUser.h"

namespace {

const std::string NoticesKey = LogOut::Keeps("ServerNotice");

const std::shared_ptr<CloudGameUser>& User() {
    return CloudLoginManager::Instance->CurrentUser();
}

std::vector<NoticeItem> ReadNotices(const std::string& packed) {
    std::vector<NoticeItem> notices;
    engine::ReadJson(engine::ParseJson(ZipHelper::GZipDecompressString(packed)), notices);
    return notices;
}

// What the operator says to this version; first to the players of this sales channel.
const GameVersion* RuleFor(const std::vector<GameVersion>& rules) {
    const GameEnviroment& build = GameEnviroment::Instance();
    for (const std::string& channel : {build.GetChannelName(), std::string()})
        for (const GameVersion& rule : rules)
            if (rule.Matches(build.clientVersionNumber) && rule.VersionChannel == channel) {
                CloudLog::Log(channel.empty() ? "[kiicloud] Get game base information."
                                              : "[kiicloud] Get game channel information.");
                return &rule;
            }
    return nullptr;
}

}  // namespace

CloudStore::CloudStore() {
    if (Instance != nullptr) throw engine::Error("there is a cloud store already");
    Instance = this;
    const auto notices = std::make_shared<std::vector<NoticeItem>>();
    BaseApplication::RunAsync(
        [notices, packed = DB::GetString(NoticesKey)] {
            if (!packed.empty()) *notices = ReadNotices(packed);
        },
        Tied([this, notices] {
            LocalNotice = std::move(*notices);
            SelectNotices(GlobalVars::TimeNow().Date());
            m_isInitFinished = true;
        }));
}

CloudStore::~CloudStore() {
    Instance = nullptr;
}

void CloudStore::Update() {
    if (CloudLoginManager::Instance->IsLoggedIn() && m_information->HasGetDataFromServer)
        m_backUps.CheckOnce(m_information->RollBacks);
}

void CloudStore::GetGameInformation(const engine::Call& action) {
    CloudBucket("GameInfoBucket")
        .Query(CloudQuery(), Tied([this, action](const CloudObjects& records, const CloudRequestState&) {
                   if (records.empty()) {
                       GlobalVars::DownloadConfigFinished = true;
                       return;
                   }
                   m_information = std::make_shared<GameInfo>(records.front());
                   m_information->InitAsync(Tied([this, action, information = m_information] {
                       information->DownLoadBody(Tied([this, action, information](bool isThere) {
                           if (isThere) TakeInformation(information, action);
                       }));
                   }));
               }));
}

void CloudStore::TakeInformation(const std::shared_ptr<GameInfo>& information, const engine::Call& action) {
    AnnouncedVersion::Set(RuleFor(information->Version));
    SetGameNotices(information->Notices);
    action();
    m_configuration.TryToDownloadConfig();
}

bool CloudStore::IsForPlayer(const NoticeItem& notice) const {
    constexpr int StageOfAdvanced = 22;
    const GameEnviroment& build = GameEnviroment::Instance();
    const int version = build.clientVersionNumber, stage = User()->AvailabeStage;
    const bool isForVersion = notice.LowVersion <= version && (notice.HighVersion < 1 || notice.HighVersion >= version);
    const bool isForStage =
        notice.LevelLimit == 0 ? stage >= StageOfAdvanced : notice.LevelLimit < 0 || stage <= notice.LevelLimit;
    const bool isForChannel =
        notice.ChannelName.empty() || notice.ChannelName == "全渠道" || notice.ChannelName == build.ChannelName;
    return isForVersion && isForStage && isForChannel;
}

void CloudStore::SetGameNotices(const std::vector<NoticeItem>& notices) {
    const engine::DateTime today = GlobalVars::TimeNow().Date();
    for (const NoticeItem& notice : notices) {
        const auto isSame = [&](const NoticeItem& other) {
            return other.LowVersion == notice.LowVersion && other.Name == notice.Name &&
                   other.EndDate == notice.EndDate;
        };
        if (notice.EndDate >= today && IsForPlayer(notice) && std::ranges::none_of(LocalNotice, isSame))
            LocalNotice.push_back(notice);
    }
    // Those whose days are still to come are kept, too.
    KeepNotices();
    SelectNotices(today);
}

void CloudStore::KeepNotices() const {
    if (LocalNotice.empty()) return DB::DeleteKey(NoticesKey);
    DB::SetString(NoticesKey, ZipHelper::GZipCompressString(engine::PrintJson(engine::WriteJson(LocalNotice))));
}

void CloudStore::SelectNotices(engine::DateTime today) {
    std::erase_if(LocalNotice, [&](const NoticeItem& n) { return n.StartDate > today || n.EndDate < today; });
    std::ranges::stable_sort(LocalNotice, std::greater(), &NoticeItem::LowVersion);
}

void CloudStore::RefreshPublicData(const std::shared_ptr<CloudGameUser>& user, engine::Call onSuccess,
                                   engine::Call onError) {
    SharedRecords::Load(user, std::move(onSuccess), std::move(onError));
}

bool CloudStore::ValidateUserId(const std::string& id) {
    const bool isKii = CloudInitializing::Instance->ServerType == CloudServerType::Kii;
    return !id.empty() && (id.find('-') != std::string::npos) == isKii;
}

void CloudStore::UploadPhoneFareReward(const std::string& phoneNumber, int money, const engine::Call& onSuccess,
                                       const engine::Call& onError) {
    constexpr int MostRetries = 4;
    if (!CloudLoginManager::Instance->IsLoggedIn()) return;
    const auto reward = CloudBucket("PhoneFareRewardBucket").CreateNewObj();
    reward->Set("PhoneNumber", phoneNumber);
    reward->Set("Money", money);
    reward->Set("NumberId", User()->NumberId());
    reward->Set("DisplayName", User()->DisplayName());
    reward->Set("ChannelName", GameEnviroment::Instance().ChannelName);
    reward->Set("Stage", LocalUser::Current.FinishedStageCount.Get());
    reward->Set("Purchase", static_cast<int>(PurchaseFacts::Current().InTotal()));
    reward->Save(Tied([=, this](CloudObject* saved, const CloudRequestState&) {
        if (saved == nullptr && m_uploadPhoneFareRewardCount < MostRetries) {
            ++m_uploadPhoneFareRewardCount;
            return UploadPhoneFareReward(phoneNumber, money, onSuccess, onError);
        }
        m_uploadPhoneFareRewardCount = 0;
        if (saved != nullptr) CloudLog::Log("[kiicloud] Upload Phone Fare Reward success!");
        (saved != nullptr ? onSuccess : onError)();
    }));
}

void CloudStore::LoadUserUserType() const {
    CloudBucket("AdsSource")
        .Query(CloudQuery(CloudClause::Equals("_owner", User()->UserId())),
               engine::Free([](const CloudObjects& found, const CloudRequestState&) {
                   if (found.empty()) return;
                   const std::string source = found.front()->Get<std::string>("source");
                   CloudLog::Log("usertype:" + source);
                   if (Attribution::Organic == 1 && !Attribution::IsOrganic(source)) Attribution::Organic = 0;
               }));
}

void CloudStore::SaveAdsSource(const std::string& source) {
    if (source.empty()) return;
    const auto record = CloudBucket("AdsSource").CreateNewObj();
    record->Set("source", source);
    record->Save();
}

void CloudStore::ClearLocalProgress() {
    AccountMarks::LogOut();
    for (const std::string& key : engine::KeyStore::Current().Keys())
        if (LogOut::KeeperOf(key) == LogOut::Keeper::Nobody) DB::DeleteKey(key);
}
