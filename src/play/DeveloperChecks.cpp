/*
 * Plays the live board's situation out on a private simulated board and logs the outcome. Each
 * check first copies the live board, then lets the copy run to rest, so nothing carries over from
 * one check to the next. The forecast is the exception: AITest leaves a result code behind, which
 * CompareWithForecast uses up when the real cascade has ended. The search for a winning swap does
 * touch the live board for a moment, and puts each swap back before it goes on.
 */
#include "play/DeveloperChecks.h"

#include "board/GameUitil.h"
#include "core/GameEnviroment.h"
#include "core/Timer.h"
#include "engine/base/Log.h"
#include "engine/base/Time.h"
#include "play/LevelClock.h"

namespace {

// What the simulated board's ratings mean.
constexpr int PerfectRating = 999;
// A seed has to rate above this before the live board takes it; exactly 100 is not enough.
constexpr int GoodRating = 100;

constexpr int TriedSeeds = 100;
// In seconds, over all seeds together. It is looked at after each try, so one try is made in any
// case.
constexpr double SeedSearchTime = 0.2;

}  // namespace

DeveloperChecks::DeveloperChecks(GameArea& board, const LevelClock& clock)
    : m_blockArea(board), m_clock(clock), m_aiBlockArea(board.View()) {}

// False means that the simulation did not come to rest, and its board must not be read as a final
// one.
bool DeveloperChecks::Settles() {
    const bool settled = m_aiBlockArea.RunToRest(m_clock.Now());
    if (!settled) engine::Log::Error("AI time out");
    return settled;
}

void DeveloperChecks::AICheckFUUU() {
    const auto takesPart = [this](Position cell) { return cell.IsOnBoard() && m_blockArea.IsPickable(cell); };
    for (const Position cell : BoardGeometry::UsedCells()) {
        if (!takesPart(cell) || m_blockArea.GetBlock(cell)->m_color > TBlockColor::NotInUse) continue;
        for (const TDirection direction : StraightDirections) {
            const Position next = BoardGeometry::GoTo(cell, direction);
            if (!takesPart(next) || m_blockArea.HasRopes(cell.x, cell.y, direction)) continue;
            const TSpecialBlock kind = m_blockArea.GetBlock(cell)->special;
            const TSpecialBlock nextKind = m_blockArea.GetBlock(next)->special;
            const SepcialDropConfig& rules = SepcialDropConfig::Of(kind);
            const SepcialDropConfig& nextRules = SepcialDropConfig::Of(nextKind);
            if (!rules.exchange || !nextRules.exchange || !rules.hasColor || !nextRules.hasColor) continue;

            // Taken before the swap, while both pieces are still in their own cells.
            const bool differ = m_blockArea.GetBlockColor(cell) != m_blockArea.GetBlockColor(next);
            m_blockArea.ExchangeBlock(cell, next);
            MatchCells cells;
            MatchResult match;
            // The cheap tests come first, so that a simulation runs only for two bombs or for a
            // swap that makes a match. The piece from cell now lies in next, hence the order of
            // the arguments.
            const bool wins =
                (GameUitil::IsBomb(kind) && GameUitil::IsBomb(nextKind) && AICheckFUUU(next, cell)) ||
                (differ &&
                 (m_blockArea.CheckEatLine(next, cells, match) || m_blockArea.CheckEatLine(cell, cells, match)) &&
                 AICheckFUUU(next, cell));
            // Has to come before the return, or the live board would keep a swap that the player
            // never made.
            m_blockArea.ExchangeBlock(cell, next);
            if (wins) return;
        }
    }
}

bool DeveloperChecks::AICheckFUUU(Position curPos, Position targetPos) {
    m_aiBlockArea.AICopyArea(m_blockArea);
    m_aiBlockArea.ProcessExchange(curPos, targetPos);
    if (!Settles()) return false;
    const StageData& loaded = *m_blockArea.Host().LoadedLevel();
    const StageData& playing = *m_blockArea.PlayingStageData;
    for (int slot = 0; slot < StageData::CollectSlots; ++slot)
        if (playing.CollectCount[slot] + m_aiBlockArea.AICollected()[slot] < loaded.CollectCount[slot]) return false;
    engine::Log::Info("Get FUUU in " + std::to_string(curPos.x) + "," + std::to_string(curPos.y) + "  " +
                      std::to_string(targetPos.x) + "," + std::to_string(targetPos.y));
    return true;
}

void DeveloperChecks::AITest() {
    constexpr int Ticker = 99;
    engine::Log::Info("AI Trying");
    Timer::StartTicker(Ticker);
    m_aiBlockArea.AICopyArea(m_blockArea);
    AIResultCode = 0;
    const bool settled = Settles();
    AIResultCode = m_aiBlockArea.CalcAICode();
    if (settled) Timer::LogTick(Ticker, "AI work");
}

void DeveloperChecks::CompareWithForecast() {
    // Taking the code out lets each forecast be compared only once; a cascade without one ends at
    // the next line.
    const int forecast = std::exchange(AIResultCode, 0);
    if (forecast == 0) return;
    if (forecast == m_blockArea.CalcAICode())
        engine::Log::Info("AI works perfect!!");
    else
        engine::Log::Error("AI Wrong result!");
}

void DeveloperChecks::AICalc() {
    if (!GameEnviroment::Instance().OpenAITest) return;
    engine::Log::Info("AI Trying");
    AIResultCode = 0;
    const int firstSeed = m_blockArea.m_gameSeed.GetSeed();
    const double startTime = engine::Time::RealTime();
    int best = 0;
    int bestSeed = firstSeed;
    bool settled = false;
    for (int i = 0; i < TriedSeeds; ++i) {
        m_aiBlockArea.AICopyArea(m_blockArea);
        // The first try uses the live board's own seed, the following ones count up from it.
        m_aiBlockArea.SetSeed(firstSeed + i);
        settled = Settles();
        const int rating = settled ? m_aiBlockArea.EstimateAIScore() : 0;
        // Only a better rating replaces the best, so among equals the earliest seed stays.
        if (rating > best) {
            best = rating;
            bestSeed = firstSeed + i;
        }
        if (best == PerfectRating) break;
        if (engine::Time::RealTime() - startTime > SeedSearchTime) {
            engine::Log::Info("AI Timeout");
            break;
        }
    }
    if (settled && best > GoodRating) {
        engine::Log::Info("AI works!!!!");
        m_blockArea.SetSeed(bestSeed);
    }
}
