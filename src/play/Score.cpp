// Points, combos and collect targets, and what they tell of the player's skill.
#include "board/GameUitil.h"
#include "core/GameAudio.h"
#include "core/GlobalVars.h"
#include "core/PlayerFacts.h"
#include "core/StatisticsData.h"
#include "engine/base/Log.h"
#include "engine/base/Time.h"
#include "leveldata/CapsConfig.h"
#include "play/GameLogic.h"

namespace {

constexpr int MatchPoints = 50;
constexpr int SmallestMatch = 3;

constexpr double ComboSoundInterval = 0.3;
constexpr int ComboSounds = 8;

// Collected pieces that come close together fly off one after the other.
constexpr double CloseCollects = 0.05;
constexpr float CollectStagger = 0.1f;
// Of a crowd the last ones hurry: nothing hangs over the board for long.
constexpr float LongWait = 0.4f;
constexpr float CrowdStagger = 0.02f;
constexpr float HiddenBlockArrival = 1.5f;

}  // namespace

void GameLogic::AddCombo(int totalSameCount, Position pos, int kItem) {
    const int quality = CapsConfig::KQuanlityTable[std::min(totalSameCount, CapsConfig::MaxKQuanlity) - SmallestMatch];
    const int combo = CapsConfig::KComboTable[std::min(m_comboCount, CapsConfig::MaxKCombo - 1)];
    const int score = quality * (kItem + combo + 1) * MatchPoints;
    if (const LogicBlock* block = m_blockArea.GetBlock(pos))
        AddProgress(m_player->AddPetScore(block->m_color, score), pos);

    ++m_comboCount;
    if (m_comboCount == 1) {
        m_comboSoundCount = 0;
        m_comboSoundPlayTime = 0;
    } else if (m_comboSoundCount < m_comboCount && Now() - m_comboSoundPlayTime > ComboSoundInterval) {
        ++m_comboSoundCount;
        m_comboSoundPlayTime = Now();
        PieceName sound("Combo");
        m_view.PlaySound(sound += GameAudio::StepInRow(m_comboSoundCount, ComboSounds));
    }
}

void GameLogic::AddProgress(int progress, Position pos) {
    // One fifth more, once, whatever the reasons.
    if (m_gettingExtraScore || m_player->SubscribeValidity()) progress = progress * 6 / 5;
    m_progress += progress;
    Tell(&LevelListener::OnScoreRises, progress);
    Head().OnChangeProgress(progress);
    LastGetProgressPos = pos;
}

int GameLogic::FindColorCollectIndex(TBlockColor color) const {
    return GameUitil::FindCollectSlot(PlayingStageData, color);
}

void GameLogic::TriggerCollect(TBlockColor color, std::string_view spriteName, Position pos) {
    if (const int slot = FindColorCollectIndex(color); slot >= 0) AddCollect(pos, slot, spriteName);
}

// The piece counts at once; the head shows it when its picture has arrived.
void GameLogic::AddCollect(Position pos, int slot, std::string_view spriteName) {
    if (PlayingStageData.CollectCount[slot] >= CurStageData().CollectCount[slot]) return;
    const double now = engine::Time::SinceStart();
    const bool close = m_lastCollectTime > 0 && now - m_lastCollectTime < CloseCollects;
    m_defaultDely = !close ? 0 : m_defaultDely + (m_defaultDely < LongWait ? CollectStagger : CrowdStagger);
    m_lastCollectTime = now;
    ++PlayingStageData.CollectCount[slot];

    const auto arrive = [this, slot] { Head().PlayCollectTarget(slot); };
    try {
        switch (PlayingStageData.CollectColors[slot]) {
            case TBlockColor::Nut1:
            case TBlockColor::Nut2:
                m_view.PlayCollect({"CollectFruit", spriteName, pos, slot, 0});
                WhenEnded(m_view.GetDuration("CollectFruit"), arrive);
                break;
            case TBlockColor::HiddenBlock:
                AddDelayFunc(HiddenBlockArrival, arrive);
                break;
            case TBlockColor::Grass:
                arrive();
                break;
            default:
                m_view.PlayCollect({"JamFly", spriteName, pos, slot, m_defaultDely});
                WhenEnded(m_defaultDely + m_view.GetDuration("JamFly"), arrive);
        }
    } catch (const std::exception& failure) {
        engine::Log::Error(std::to_string(pos.x) + "," + std::to_string(pos.y) + " img " + std::string(spriteName) +
                           " " + failure.what());
    }
}

// In a challenge the player's pets gather power from the pieces of their colours.
void GameLogic::OnBlockEated(GameBlock& block, int x, int y) {
    if (m_gameFlow != TGameFlow::EGameState_End && LevelKind::Current().IsOfRun() &&
        m_player->NeedCollectPower(block.m_color))
        AddPetCollect({x, y}, block.m_color);
}

void GameLogic::AddPetCollect(Position cell, TBlockColor color) {
    m_view.PlayPetPower(cell, color);
    WhenEnded(m_view.GetDuration("PetCollectEnergy"), [this, color] {
        m_player->CollectPowerInGame(color, 1);
        Head().OnPetPower(color);
    });
}

void GameLogic::AddEatBlock(TBlockColor kind, int count) {
    Tell(&LevelListener::OnCleared, kind, count);
}

void GameLogic::OnSpecialMade() {
    Tell(&LevelListener::OnSpecialMade);
}

void GameLogic::TriggerGetBomb() {
    GameRuntimeStatistics& run = RuntimeStatistics();
    if (++run.getBombKeepCount > 1) m_player->ChangeHardScore(HardScores::KeepGettingBombs);
    if (++run.getBombCount > 1) m_player->ChangeHardScore(HardScores::FoundBombs);
}

void GameLogic::TriggerMatchWithoutBomb() {
    constexpr int SpecialMakingHint = 4;  // cells of a hint that would have made a special
    constexpr int ForgivenMisses = 3;
    constexpr int ForgivenMoves = 5;

    GameRuntimeStatistics& run = RuntimeStatistics();
    run.getBombKeepCount = 0;
    if (m_cellsOfMissedHint < SpecialMakingHint) return;
    if (++run.missBombStepCount > ForgivenMisses) m_player->ChangeHardScore(HardScores::MissBomb);
    if (++run.noBombStepCount > ForgivenMoves) m_player->ChangeHardScore(HardScores::NoBomb);
}

void GameLogic::CountWrongClick() {
    constexpr int ForgivenClicks = 2;
    if (++RuntimeStatistics().wrongClickCount > ForgivenClicks) m_player->ChangeHardScore(HardScores::WrongClick);
}

void GameLogic::CountWrongMove() {
    constexpr int ForgivenMoves = 1;
    if (++RuntimeStatistics().wrongMoveCount > ForgivenMoves) m_player->ChangeHardScore(HardScores::WrongMove);
    ++RuntimeStatistics().wrongMoveTotalCount;
}

float GameLogic::GetDifficultyAmplification() const {
    StatisticsData* statistics = Statistics();
    if (!LevelKind::Current().IsStage() || statistics == nullptr ||
        PlayerFacts::Current().StageAvailableCount() != PlayingStageData.LoadedStageNum)
        return 0;
    const StatisticsData::StageStatistics& stage = statistics->GetStageStatistics();
    const int fails = stage.FaileCount + stage.FaileCount1 + stage.FaileCount2 + stage.FaileCount3 + stage.FaileCount4;
    const int stageNumber = GlobalVars::CurStageNum;
    for (const GameDifficulty& row : CapsConfig::GameDifficultys)
        if (row.StartLevel <= stageNumber && stageNumber <= row.EndLevel && fails >= row.FaileCount)
            return row.DropAmplification / 100;
    return 0;
}
