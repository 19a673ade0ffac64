/*
 * Carries a run from its first level to its stored result. Prepare picks and loads a level, Begin
 * resets the progress and enters the game under a cover, and each level then ends in BookWin or
 * BookLoss, after which Next, PlayAgain or End leads on. Two scores run side by side: the live one
 * in ChallengeRun grows during a level, while m_score moves only through SetProgress, so the
 * points of a lost attempt can be dropped. Levels count from 0 in m_levels and from 1 in Outcome.
 */
#include "modes/ChallengeCourse.h"

#include <algorithm>

#include "anim/CameraEffectManager.h"
#include "cloud/UICloudConnect.h"
#include "core/Attribution.h"
#include "core/BaseApplication.h"
#include "core/GA.h"
#include "core/GameAudio.h"
#include "core/GameEnviroment.h"
#include "core/GameState.h"
#include "core/GlobalVars.h"
#include "core/LoginState.h"
#include "core/ScreenFlow.h"
#include "core/Timer.h"
#include "economy/GameUserItemManager.h"
#include "economy/RewardGranter.h"
#include "engine/base/Errors.h"
#include "leveldata/CapsConfig.h"
#include "leveldata/StageData.h"
#include "modes/ChallengeBoxes.h"
#include "modes/ChallengeLevels.h"
#include "modes/ChallengeManager.h"
#include "play/ChallengeRun.h"
#include "profile/PlayerRecord.h"
#include "rewards/PetManager.h"
#include "social/ChallengeResults.h"
#include "social/Player.h"
#include "social/RankManager.h"
#include "tutorial/UIDialog.h"
#include "ui/HudManager.h"
#include "ui/UILoading.h"
#include "ui/UIWindowManager.h"

namespace {

constexpr const char* ChallengeSource = "Challenge";

LevelKind& Kind() {
    return LevelKind::Of(ChallengeLevels::KindName);
}

// The level of a pet that was taken along; 0 for one that wasn't.
int LevelOf(PetEnum pet) {
    const PetManager* const pets = PetManager::Instance;
    if (pets == nullptr || pets->Places.GetUsedIndexInChallenge(pet) < 0) return 0;
    const PetObj* const owned = pets->GetPetObj(pet);
    return owned == nullptr ? 0 : owned->level;
}

// Stage 0 stands for none. An error inside the guard, such as the one for a stage without cells,
// makes the result false, so that Next and PlayAgain can end the run instead of entering a level.
bool LoadLevel(int stage) {
    if (stage == 0 || PlayerRecord::WaitsForMap()) return false;
    return engine::Guard("level of the challenge", [stage] {
        Kind().Choose(stage);
        Kind().Load();
        if (!GlobalVars::CurStageData->IsPlayable())
            throw engine::Error("stage " + std::to_string(stage) + " has no cells");
    });
}

}  // namespace

ChallengeCourse::ChallengeCourse() {
    Instance = this;
}

bool ChallengeCourse::Prepare() {
    ChallengeManager::Instance->RefreshDay();
    return LoadLevel(ChallengeManager::Instance->GetChallengStage(true));
}

void ChallengeCourse::UseEntry() {
    // ChallengeLevels calls this for later levels too, but only the first of a run may use up an
    // entry. When that first level is played again, m_levels is still 0; the test of m_entries
    // then keeps the count from going below 0.
    if (m_entries > 0 && m_levels == 0) --m_entries;
}

void ChallengeCourse::ReturnEntries() {
    if (m_entries == 0) return;
    GameUserItemManager::Instance->AddItem(PurchasedItem::Item_Challenge, m_entries, ChallengeSource);
    m_entries = 0;
}

void ChallengeCourse::Begin(engine::Call covered) {
    constexpr double MusicFade = 1;
    CountStart();
    Attribution::Track("ChallengeStart");
    GlobalVars::InvokeStarterStep(StarterStep::StartChallenge);
    ChallengeRun& run = ChallengeRun::Current();
    // Needed before the first level begins, as UseEntry looks for m_levels at 0. The value is
    // stored, and a run that broke off may have left it higher.
    SetProgress(0, 0);
    m_day = ChallengeResults::PresentDay();
    // Behind everybody who has a place.
    run.CurrChallengeRank = std::max(run.CurrChallengeUserCount, 0) + (run.MyRank < 1 ? 1 : 0);
    // With 40 players that is place 41 for one without a rank, and 40 for one who has a rank. Next
    // goes back to the place saved here.
    run.SavedCurrChallengeRank = run.CurrChallengeRank;
    RankManager::Instance->ClearCache();
    if (PetManager::Instance != nullptr) PetManager::Instance->Power.LoadPetsForGame();
    GlobalVars::UsingItem = PurchasedItem::None;
    GlobalVars::SetCurAppFlow(Kind().Flow());
    GameAudio::StopMusic(MusicFade);
    HudManager::Current().HideAllItem(false);
    UILoading::ShowLoading(Tied([covered = std::move(covered)] {
        covered();
        BaseApplication::BaseSingleton->ChangeStateNextFrame(StateEnum::Game);
        if (CameraEffectManager::Singleton != nullptr) CameraEffectManager::Singleton->EndBlurRapid();
        ScreenFlow::Current().EnterGame();
    }));
}

void ChallengeCourse::CountStart() {
    if (!GameEnviroment::Instance().EnableGA) return;
    if (JoinChallengeTimes == 0) GA::LogEvent("Challenge:TotalUser");
    if (Player() != nullptr && Player()->ChallengeLevel == -1) {
        GA::LogEvent("Challenge:TodayUser");
        ++m_joinedDays;
    }
    ++JoinChallengeTimes;
}

void ChallengeCourse::BookWin(const LevelResult& result) {
    const int level = m_levels;
    if (level >= ChallengeManager::Levels) throw engine::Error("a run has no more levels");
    // From 1000 points in m_score and a result of 600 come 1600. A pirate of level 3 then adds 20
    // percent of the 600, which is 120, and the run goes on with 1720.
    m_last = {.IsWon = true, .Level = level + 1, .ScoreBefore = m_score, .Score = m_score + result.Score};
    AddBonus();

    ChallengeManager& day = *ChallengeManager::Instance;
    const auto place = static_cast<size_t>(level);
    if (day.CanGetChallengeRewardLevelToday[place] == 0) {
        day.CanGetChallengeRewardLevelToday.Set(place, 1);
        // Has to come before HasPassedChallenge is set below, since RewardsOf reads it to choose
        // the payment for a first pass.
        m_last.Rewards = RewardGranter::Grant(RewardsOf(level), ChallengeSource);
    }
    const bool isFirst = LocalUser::Current.HasPassedChallenge[place] == 0;
    LocalUser::Current.HasPassedChallenge.Set(place, 1);
    if (isFirst && Player() != nullptr) UIWindowManager::Singleton->GetUIWindow<UICloudConnect>()->ShowSyncData();

    // The progress goes first: KeepResult reads m_levels, which must count this win already.
    SetProgress(level + 1, m_last.Score + m_last.Bonus);
    KeepResult(m_score);
}

void ChallengeCourse::SetProgress(int levels, int score) {
    ChallengeRun& run = ChallengeRun::Current();
    m_levels = run.CurrChallengeProgress = levels;
    m_score = run.CurrChallengeScore = score;
}

void ChallengeCourse::BookLoss() {
    // The live score includes the points of the failed attempt, and they count in the stored
    // result. m_score and m_levels stay as they are, so that PlayAgain can start from them.
    const int score = ChallengeRun::Current().CurrChallengeScore;
    m_last = {.Level = m_levels + 1, .ScoreBefore = m_score, .Score = score};
    KeepResult(score);
}

void ChallengeCourse::KeepResult(int score) const {
    // With a player logged in, the result counts for the present day; without one, for the day
    // that Begin or Next noted.
    ChallengeResults::Instance->KeepResult(score, m_levels,
                                           Player() == nullptr ? m_day : ChallengeResults::PresentDay());
}

// The pirate adds a part of the level's points.
void ChallengeCourse::AddBonus() {
    const int pirate = LevelOf(PetEnum::Pet_Pirate);
    if (pirate == 0) return;
    m_last.BonusPercent = 5 + 5 * pirate;
    // In whole numbers, rounded down: 15 percent of 333 points gives 49.
    m_last.Bonus = (m_last.Score - m_last.ScoreBefore) * m_last.BonusPercent / 100;
}

// Coins, and more of them the first time. In the new challenge two of the levels bring a box of boosters instead.
GameRewards ChallengeCourse::RewardsOf(int level) const {
    const auto place = static_cast<size_t>(level);
    if (GameEnviroment::Instance().UseNewChallenge) return ChallengeBoxes::Draw(level);
    const bool isFirst = LocalUser::Current.HasPassedChallenge[place] == 0;
    const int gold = (isFirst ? CapsConfig::ChallengeFirstReward : CapsConfig::ChallengeReward).at(place);
    // Each level of the pet adds a fifth: 50 coins and level 2 give 20 more. The division comes
    // last, since level / 5 alone would be 0 below level 5.
    const int more = gold * LevelOf(PetEnum::Pet_Anole5) / 5;
    return {{{.Type = GameRewardType::Gold, .Value = gold + more}}};
}

void ChallengeCourse::PlayAgain() {
    // Takes the points of the lost attempt off the live score again; otherwise the new attempt
    // would be added on top of them.
    ChallengeRun::Current().CurrChallengeScore = m_score;
    if (!LoadLevel(Kind().Number())) return End(WayBack::Lobby);
    GameState::Instance->ClosePopUpWindow(false);
    GameState::Instance->OnLoadLevel();
}

void ChallengeCourse::Next() {
    m_day = ChallengeResults::PresentDay();
    // Others have played on meanwhile. Until the answer, and without one, the place is the one that was seen last.
    ChallengeRun& run = ChallengeRun::Current();
    run.CurrChallengeRank = run.SavedCurrChallengeRank;
    ChallengeResults& results = *ChallengeResults::Instance;
    results.GetMyChallengeRankByScore(run.CurrChallengeProgress, run.CurrChallengeScore, {});
    results.GetChallengeLevelScoreRankList(run.CurrChallengeProgress + 1, run.CurrChallengeScore, true);
    // BookWin has moved the progress on already, so this draws for the level after the one just
    // won.
    if (!LoadLevel(ChallengeManager::Instance->GetChallengStage(false))) return End(WayBack::Lobby);
    GameState::Instance->ClosePopUpWindow(false);
    UIWindowManager::Singleton->GetUIWindow<UIDialog>()->TriggerDialog(Kind().Number(), DialogTriggerPos::StageStart,
                                                                       engine::Free([] {
                                                                           GlobalVars::UsingItem = PurchasedItem::None;
                                                                           GameState::Instance->OnLoadLevel();
                                                                       }));
}

// The order matters: the result is kept and sent while the progress still stands, and only then
// does SetProgress clear it, because KeepResult needs m_levels and the live score. After a lost
// level that score still holds the attempt's points.
void ChallengeCourse::End(WayBack way) {
    // The result is stored: where the network fails, it goes up later, and nobody has to be asked on the way out.
    KeepResult(ChallengeRun::Current().CurrChallengeScore);
    ChallengeResults::Instance->SendKeptResult();
    RankManager::Instance->QuitChallenge(false);
    GameUserItemManager::Instance->ClearTemporaryPetItem();
    SetProgress(0, 0);
    // The list in the lobby is opened through LoginState, so without one the way leads to the map.
    if (way == WayBack::Map || LoginState::Instance == nullptr) return ScreenFlow::Current().GotoMap();
    // The map may take its own cover away.
    constexpr double MapComes = 0.3;
    UILoading::ShowLoading(Tied([this] {
        ScreenFlow::Current().BackToMap();
        Timer::AddDelayFunc(MapComes, Tied([] { LoginState::Instance->PopChallengeListUI(); }));
    }));
}
