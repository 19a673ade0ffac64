/*
 * Settles a challenge day in two steps: the player's record is closed and marked during an upload,
 * and then this device pays the reward. Amounts and mark are stored before the upload starts, so a
 * claim whose answer was lost is still paid later, by the next claim or by PayLateReward. Payment
 * needs the same mark in the record and in m_mark, and paying empties m_mark, so one closing can't
 * pay twice. m_isClaiming keeps a second claim out while one is under way.
 */
#include "social/ChallengeRewards.h"

#include <algorithm>

#include "core/GlobalVars.h"
#include "core/TypeExtend.h"
#include "economy/PaymentManager.h"
#include "engine/base/Errors.h"
#include "engine/scene/Localization.h"
#include "play/ChallengeRun.h"
#include "profile/LocalUser.h"
#include "rewards/PetManager.h"
#include "social/ChallengeResults.h"
#include "social/Player.h"
#include "social/WeekRanking.h"
#include "ui/UIMessageBox.h"

namespace {

constexpr const char* MarkKey = "ChallengeClosedBy";
// What changes in the player's record with his reward.
constexpr const char* ClosedKeys[] = {
    "ChallengeScore",       "ChallengeLevel",  "ChallengeRank",     "ChallengeDay",    "ChallengeReputation",
    "ChallengeFriendPoint", "PeriodRankScore", WeekRanking::DayKey, "ChallengeRoomId", MarkKey};

bool IsInRoomOfActivity(const CloudGameUser& record) {
    const int own = record.ChallengeRoomId;
    return std::ranges::any_of(ChallengeResults::Instance->ChallengeRooms,
                               [own](const CloudRoom& room) { return room.RoomId == own && room.IsOfActivity(); });
}

}  // namespace

ChallengeRewards::ChallengeRewards() {
    Instance = this;
}
ChallengeRewards::~ChallengeRewards() {
    Instance = nullptr;
}

bool ChallengeRewards::IsClosedHere() const {
    // Without the first test, an empty mark in the record would equal an empty stored one and
    // count as closed.
    return !m_mark.Get().empty() && Player() != nullptr && Player()->Get<std::string>(MarkKey) == m_mark.Get();
}

void ChallengeRewards::GetChallengeReward(const Paid& onSuccess, const engine::Call& onError) {
    if (m_isClaiming) return onError();
    // An earlier upload got through after all, so its reward is paid without a new one.
    if (IsClosedHere()) return onSuccess(Pay());
    const ChallengeOffer& offer = ChallengeOffer::Current();
    if (!offer.CanGetChallengeReward()) return onError();
    const CloudGameUser& record = *Player();
    // An earlier claim of that day may still arrive, and the ranks are gone with it.
    if (const std::string mark = GlobalVars::GetDeviceDigest() + " " + record.ChallengeDay.Get();
        m_mark.Get() != mark) {
        const ChallengeOffer::Reward due =
            offer.GetChallengeReward(ChallengeRun::Current().CurrChallengeUserCount, record.ChallengeRank);
        m_gold = due.Gold;
        m_reputation = due.Reputation;
        // Written after both amounts, so that a new mark never stands beside the old amounts.
        m_mark = mark;
    }
    m_isClaiming = true;
    // Has to be in place before the upload starts, since CloseDay works just before the sending.
    // EndClaim removes it by this id, whatever the outcome.
    m_closing = CloudLoginManager::Instance->OnUploadDataToServer.Add(Tied([this] { CloseDay(); }));
    CloudLoginManager::Instance->UploadUserData(Tied([=, this] { EndClaim(true, onSuccess, onError); }),
                                                Tied([=, this] { EndClaim(false, onSuccess, onError); }));
}

// Comes before each sending, also when another device has saved meanwhile. So what counts is what the back end holds.
void ChallengeRewards::CloseDay() {
    if (Player() == nullptr) return;
    CloudGameUser& record = *Player();
    for (const char* key : ClosedKeys) record.TakeBack(key);
    // If the offer no longer stands, the record goes out without the mark, and EndClaim reports an
    // error.
    if (!IsClosedHere() && ChallengeOffer::Current().CanGetChallengeReward()) Close(record);
}

void ChallengeRewards::Close(CloudGameUser& record) const {
    const int reputation = m_reputation;
    // The larger value is the base: with 120 in the record, 150 on the device and a reward of 30,
    // the record gets 180. Pay lifts the device to 180 by a maximum, too, and so doesn't add the
    // 30 twice.
    record.ChallengeReputation = std::max<int>(record.ChallengeReputation, LocalUser::Current.Reputation) + reputation;
    record.ChallengeFriendPoint = LocalUser::Current.PetPoint + reputation;
    WeekRanking::Add(record, reputation);
    record.ChallengeScore = 0;
    record.ChallengeLevel = -1;
    record.ChallengeRank = 0;
    record.ChallengeDay = TypeExtend::ToChallengeDay(GlobalVars::ServerTime());
    // A room that isn't listed, or isn't of the activity, stays in the record.
    if (IsInRoomOfActivity(record)) record.ChallengeRoomId = 0;
    // Travels in the same record as the reset fields, so finding it there shows that they were
    // closed with it.
    record.Set(MarkKey, m_mark.Get());
}

void ChallengeRewards::EndClaim(bool isSaved, const Paid& onSuccess, const engine::Call& onError) {
    m_isClaiming = false;
    CloudLoginManager::Instance->OnUploadDataToServer.Remove(m_closing);
    if (isSaved && IsClosedHere()) return onSuccess(Pay());
    if (isSaved) {
        // The record was saved without this device's mark, so the claim is dropped, and the next
        // one works out its amounts anew.
        m_mark = "";
        return onError();
    }
    // The back end may have it all the same: then it is paid at the next try, or log-in.
    if (CloudGameUser* record = Player())
        for (const char* key : ClosedKeys) record->TakeBack(key);
    // The stored amounts and the mark are left alone on this path, as the later payment needs
    // them.
    UIMessageBox::Show(engine::Localization::Get("网络连接出错,请重试!"), true);
    onError();
}

void ChallengeRewards::PayLateReward() {
    // During a claim the paying is left to EndClaim. Paying here would empty the mark, and
    // EndClaim would then report an error for a reward already given.
    if (!m_isClaiming && IsClosedHere()) Pay();
}

// Callers must have seen IsClosedHere return true, which also proves that Player() isn't null
// below.
ChallengeOffer::Reward ChallengeRewards::Pay() {
    const ChallengeOffer::Reward reward{m_gold, m_reputation};
    // Emptied before anything is given out, so that a repeated call finds nothing due.
    m_mark = "";
    PaymentManager::GetInstance().AddCoins(reward.Gold, "Challenge", true);
    if (PetManager::Instance != nullptr) PetManager::Instance->Points.AddPetPoint(reward.Reputation, "Challenge");
    // The record has it already, and a log-in may have brought it.
    LocalUser::Current.Reputation = std::max<int>(LocalUser::Current.Reputation, Player()->ChallengeReputation);
    WeekRanking::Instance->UploadMonthChallengeData();
    return reward;
}
