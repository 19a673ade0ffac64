/*
 * Draws the stages of the day's challenge, works out what a place pays, and renews what a day
 * allows. A stage comes from the list for the run's progress, by a stream seeded with the date;
 * the cache of stages drawn so far keeps a run from repeating one while others are left, and a
 * draw with isStart empties it. RefreshDay works only after a log-in: it hands back tickets that
 * were put aside, then resets the day's rewards, video and tickets if a new day has begun.
 */
#include "modes/ChallengeManager.h"

#include <algorithm>
#include <ranges>

#include "board/MyRandom.h"
#include "cloud/AccountMarks.h"
#include "core/BackEnd.h"
#include "core/GameEnviroment.h"
#include "core/GlobalVars.h"
#include "core/PlayerDay.h"
#include "core/TextValues.h"
#include "core/TypeExtend.h"
#include "economy/GameUserItemManager.h"
#include "engine/base/Random.h"
#include "leveldata/CapsConfig.h"
#include "map/MapWindows.h"
#include "modes/UIChallengeNotice.h"
#include "play/ChallengeRun.h"
#include "rewards/PetManager.h"
#include "social/Player.h"
#include "ui/MapPopManager.h"
#include "ui/UIWindowManager.h"

namespace {

// A draw must leave the rest of the game as unforeseeable as it was.
class KeepsRandom {
public:
    // Runs on each way out of the scope, early returns too, and puts back the seed that was read
    // when the object was made.
    ~KeepsRandom() { engine::Random::SetSeed(m_seed); }

private:
    int32_t m_seed = engine::Random::Seed();
};

}  // namespace

ChallengeManager::ChallengeManager() {
    Instance = this;
    Take();
    AccountMarks::Leaving.Add(Tied([this] { PutTicketsAside(); }));
}

int ChallengeManager::GetChallengStage(bool isStart) {
    return GetChallengStage(GlobalVars::ServerTime(), isStart);
}

// Each draw begins the day's numbers anew. So lists of one length always give the same column: a run that was composed.
int ChallengeManager::GetChallengStage(engine::DateTime day, bool isStart) {
    const KeepsRandom keeps;
    // Only the date goes into the seed, so one day gives one stream: day 32 of a year, in month 2,
    // makes 34 plus the year.
    MyRandom stream(day.DayOfYear() + day.Year() + day.Month());
    if (!isStart) return GetChallengeStage(stream);
    m_challengeStageCache.clear();
    const std::vector<int> stages = Candidates(0);
    if (stages.empty()) return 0;
    m_challengeStageCache.push_back(stages[static_cast<size_t>(stream.Next(0, static_cast<int>(stages.size())))]);
    return m_challengeStageCache.back();
}

int ChallengeManager::GetChallengeStage(MyRandom& stream) {
    const std::vector<int> stages = Candidates(static_cast<size_t>(ChallengeRun::Current().CurrChallengeProgress));
    if (stages.empty()) return 0;
    const auto isDrawn = [this](int stage) {
        return std::ranges::find(m_challengeStageCache, stage) != m_challengeStageCache.end();
    };
    // Once all candidates have been drawn, the loop below would never end, so a repeat is let
    // through. From stages 7 and 9 with 7 drawn, it goes on until 9 comes; with both drawn, the
    // first pick stands.
    const bool mustRepeat = std::ranges::all_of(stages, isDrawn);
    int stage = 0;
    do stage = stages[static_cast<size_t>(stream.Next(0, static_cast<int>(stages.size())))];
    while (isDrawn(stage) && !mustRepeat);
    m_challengeStageCache.push_back(stage);
    return stage;
}

std::vector<int> ChallengeManager::Candidates(size_t step) {
    constexpr int LastStageOfNewUsers = 100;
    const CapsConfig& config = *CapsConfig::Instance;
    const auto of = [step](const std::vector<std::vector<int>>& lists) {
        // A step past the last list has no candidates, and the draw then returns 0.
        return step < lists.size() ? lists[step] : std::vector<int>();
    };
    if (!GameEnviroment::Instance().UseNewChallenge || config.ChallengeStageNormal.empty())
        return of(config.ChallengeLeve);
    std::vector<int> stages;
    // Players with more than 100 stages choose from both lists, others only from the one for new
    // users. As the joined list can be longer, the same stream may lead the two groups to
    // different stages.
    if (LocalUser::Current.StageAvailableCount > LastStageOfNewUsers) stages = of(config.ChallengeStageNormal);
    const std::vector<int> forAll = of(config.ChallengeStageNewUser);
    stages.insert(stages.end(), forAll.begin(), forAll.end());
    return stages;
}

std::string ChallengeManager::GetChallengeStageStr(engine::DateTime day) {
    std::vector<int> stages;
    // Level 0 empties the run's cache, and the later ones add to it. The run's progress doesn't
    // move meanwhile, so those later levels all draw from one list.
    for (int level = 0; level < Levels; ++level) stages.push_back(GetChallengStage(day, level == 0));
    return Join(stages, "_");
}

ChallengeManager::Band ChallengeManager::GetBand(int userCount, int rank) {
    const std::pair<int, const std::vector<int>*> tables[] = {{500, &CapsConfig::ChallengeGold499},
                                                              {1000, &CapsConfig::ChallengeGold999},
                                                              {10'000, &CapsConfig::ChallengeGold9999}};
    const std::vector<int>* gold = &CapsConfig::ChallengeGold99999;
    // Goes from the largest limit to the smallest, so the last match is the tightest: 700 players
    // are below 10,000 and below 1,000, and end with ChallengeGold999. Exactly 500 players get
    // that table as well.
    for (const auto& [below, table] : std::views::reverse(tables))
        if (userCount < below) gold = table;
    // Who has no rank yet is the last; alone, he is behind the one who may come.
    if (rank == 0) rank = userCount != 0 ? userCount : 2;
    // Finds the first band whose last place is not ahead of the rank. Rank 7 stops at 10, which is
    // band 5; the next better is band 4, reached at place 5. A negative rank gets the last band.
    const auto band = rank < 0 ? LastRanks.size() - 1
                               : static_cast<size_t>(std::ranges::lower_bound(LastRanks, rank) - LastRanks.begin());
    const auto reward = [gold](size_t of) { return Reward{gold->at(of), CapsConfig::ChallengeReputation.at(of)}; };
    if (band == 0) return {reward(0), {}, 0};
    return {reward(band), reward(band - 1), LastRanks[band - 1]};
}

engine::TimeSpan ChallengeManager::TimeLeft() {
    constexpr int ResetDays = 1;
    const engine::DateTime now = GlobalVars::ServerTime();
    // At 21:30 by the server's clock, two and a half hours are left.
    return now.Date().AddDays(ResetDays) - now;
}

bool ChallengeManager::Exists() const {
    const GameEnviroment& build = GameEnviroment::Instance();
    return build.UseChallenge && !build.OffLineMode;
}

bool ChallengeManager::HasChallengeBeforeNow() const {
    return Player() != nullptr && Player()->ChallengeCount() > 0;
}

// The back end names the day. At midnight, or where the device's clock was set back, it is ahead of this one.
bool ChallengeManager::HasChallengeToday() const {
    const CloudGameUser* const player = Player();
    return player != nullptr && player->ChallengeCount() != 0 && player->ChallengeLevel >= 0 &&
           player->ChallengeDay.Get() >= TypeExtend::ToChallengeDay(GlobalVars::ServerTime());
}

// This is for a result of an earlier day: as soon as there is one for today, HasChallengeToday
// makes it false.
bool ChallengeManager::CanGetChallengeReward() const {
    const CloudGameUser* const player = Player();
    return player != nullptr && player->ChallengeRoomId != 0 && HasChallengeBeforeNow() && !HasChallengeToday() &&
           player->ChallengeLevel >= 0;
}

// Nobody knows who has played today before the log-in.
bool ChallengeManager::Invite() {
    if (Player() == nullptr) return false;
    return MapPopManager::SetPopWindowInMap(UIWindowManager::Singleton->GetUIWindow<UIChallengeNotice>(),
                                            MapWindows::OfferSlot);
}

bool ChallengeManager::HasOpenChallenge() const {
    const int firstStage = GameEnviroment::Instance().OpenChallengeStageNum;
    // The stored flag keeps the challenge open even for a player who is below the opening stage.
    return Exists() && (m_hasOpenChallenge == 1 || LocalUser::Current.StageAvailableCount >= firstStage);
}

void ChallengeManager::PutTicketsAside() {
    if (GameUserItemManager::Instance != nullptr)
        m_ticketsAside = GameUserItemManager::Instance->GetItemCount(PurchasedItem::Item_Challenge);
}

void ChallengeManager::RefreshDay() {
    if (BackEnd::Current().CurrLoginState() != KiiLoginState::LoginSuccess) return;
    // Stands before the test for a new day, which returns early on the same day. On a new day
    // RefreshTickets comes after it, so the day's own number is applied last. None then marks the
    // tickets as handed back, so this happens once.
    if (m_ticketsAside != None && GameUserItemManager::Instance != nullptr) {
        GameUserItemManager::Instance->RefreshItem(PurchasedItem::Item_Challenge, m_ticketsAside);
        m_ticketsAside = None;
    }
    if (!PlayerDay::Begins(m_day)) return;
    CanGetChallengeRewardLevelToday = std::vector<int>(Levels);
    UsedEndVideo = false;
    RefreshTickets();
}

void ChallengeManager::RefreshTickets() {
    if (GameUserItemManager::Instance == nullptr || PetManager::Instance == nullptr) return;
    GameUserItemManager::Instance->RefreshItem(PurchasedItem::Item_Challenge,
                                               1 + PetManager::Instance->Skills.GetPetExtraChallengeChance());
}
