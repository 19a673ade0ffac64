/*
 * Keeps the winning streak: when it runs, which level it has reached and which special pieces that
 * level puts on the board. CheckActive sets the period from the configured weekdays and drops the
 * level when a period is over. AddRewards spends the level at the start of a stage and parks it in
 * TempLevel, and RweardLevelUp returns it one higher, so a stage that isn't won leaves the streak
 * at 0. The constructor also hooks up the reminder on the map and the side board.
 */
#include "events/WinningStreak.h"

#include <algorithm>

#include "core/EnumHelper.h"
#include "core/GameEnviroment.h"
#include "core/GlobalVars.h"
#include "core/PlayerDay.h"
#include "core/TextValues.h"
#include "engine/base/Random.h"
#include "events/EventClock.h"
#include "leveldata/CapsConfig.h"
#include "leveldata/ConfigTable.h"
#include "map/MapWindows.h"
#include "play/GameLogic.h"
#include "play/StartBoosters.h"
#include "profile/LocalUser.h"
#include "ui/MapVisit.h"
#include "ui/SideBoard.h"

namespace {

using RewardData = WinningStreak::RewardData;

TSpecialBlock PieceOf(TBlockColor color) {
    switch (color) {
        case TBlockColor::Bomb:
            return TSpecialBlock::Bomb;
        case TBlockColor::LineBomb:
            // Each call draws one of the two directions, so two line bombs of one reward may
            // differ.
            return engine::Random::Range(0, 2) == 0 ? TSpecialBlock::EatLineDir0 : TSpecialBlock::EatLineDir1;
        case TBlockColor::XBomb:
            return TSpecialBlock::XBomb;
        case TBlockColor::ColorBomb:
            return TSpecialBlock::Rainbow;
        default:
            return TSpecialBlock::Normal;
    }
}

// "LineBomb:1,Bomb:1"
std::vector<RewardData> ReadRewards(const std::string& text) {
    std::vector<RewardData> rewards;
    for (const std::string_view entry : Split(text, ",", Pieces::Filled)) {
        const std::vector<std::string_view> parts = Split(entry, ":", Pieces::Filled);
        const auto color = EnumHelper::GetEnum<TBlockColor>(parts.at(0));
        // Normal stands for a color without a piece. Refusing it while loading means FillBoard
        // needs no check of its own.
        if (!color || PieceOf(*color) == TSpecialBlock::Normal)
            throw engine::Error("no kind of special piece: " + std::string(entry));
        rewards.push_back({*color, ReadInt(std::string(parts.at(1)))});
    }
    return rewards;
}

}  // namespace

WinningStreak::WinningStreak() {
    // Must come before CheckActive, which finds the streak inactive as long as there are no
    // rewards.
    LoadConfig();
    CheckActive();
    ShowBoard();
    MapVisit::Asks.Add(Tied([this] {
        if (IsActive() && m_isRaised) MapWindows::Remind("UIWinningStreak", MapWindows::OfferSlot);
    }));
}

void WinningStreak::ShowBoard() {
    SideBoard::Of("WinningBoard") = {
        .IsShown = Tied([this] { return IsActive(); }),
        .TimeLeft = Tied([this] { return GetActiveCountDown(); }),
        .OnTap = engine::Free([] { MapWindows::PopUp("UIWinningStreak"); }),
    };
}

void WinningStreak::LoadConfig() {
    ConfigTable("WinningStreakConfig").Each([this](const TableRow& row) {
        // The first row with rewards wins; later rows are skipped.
        if (!data.rewardDatas.empty()) return;
        WinningStreakData read{row.Int(0), row.Ints(1), row.Int(2), {}};
        // From field 3 on each field is one level, so a row of six fields has three levels.
        for (size_t field = 3; field < row.Size(); ++field) read.rewardDatas.push_back(ReadRewards(row.Text(field)));
        data = std::move(read);
    });
}

void WinningStreak::CheckActive() {
    // Returns before currentDate is set, so a player who reaches openLevel later in the day still
    // gets the dates worked out.
    if (!GameEnviroment::Instance().OpenWinningStreak || data.rewardDatas.empty() ||
        LocalUser::Current.StageAvailableCount < data.openLevel) {
        isActive = false;
        return;
    }
    const engine::DateTime today = EventClock::Now().Date();
    // The dates are worked out once for each day; further calls keep the result.
    if (std::exchange(currentDate, today) == today) return;
    // After a clock that was ahead it begins anew.
    if (LastActiveDate.Get() > today.AddDays(PlayerDay::MostAhead)) LastActiveDate = engine::DateTime();
    if (EndOf(LastActiveDate) > today) {
        isActive = true;
        return;
    }
    // The last period is over, so its level goes before a new beginning is looked for.
    CurrentLevel = TempLevel = 0;
    m_isRaised = isActive = false;
    if (data.activeDays.empty()) return;
    engine::DateTime begin;
    // Takes the most recent of the weekdays. On a Wednesday, with Monday and Friday configured,
    // the period began on Monday, two days ago, and not on the Friday before.
    for (const int day : data.activeDays) begin = std::max(begin, today.LatestDayOfWeek(day));
    LastActiveDate = begin;
    isActive = EndOf(begin) > today;
}

engine::TimeSpan WinningStreak::GetActiveCountDown() const {
    return EndOf(LastActiveDate) - GlobalVars::TimeNow();
}

// Each stage counts until it is won, though a gate may stand behind it. The road's last one always does.
bool WinningStreak::LevelCounts() {
    const LevelKind& level = LevelKind::Current();
    return level.IsNew() || (level.IsNewest() && level.Number() == CapsConfig::TotalStageCount);
}

void WinningStreak::AddRewards() {
    TempLevel = 0;
    // At level 0, or on a stage that doesn't count, there are no pieces and CurrentLevel stays as
    // it is.
    if (CurrentLevel < 1 || !LevelCounts()) return;
    // Reads CurrentLevel, so it has to run before the level is moved to TempLevel.
    FillBoard();
    TempLevel = CurrentLevel;
    CurrentLevel = 0;
    m_isRaised = false;
}

void WinningStreak::FillBoard() const {
    // Level 1 uses the first entry, and a level above the configured ones uses the last. The
    // caller makes sure that it is at least 1.
    const size_t level = std::min(static_cast<size_t>(CurrentLevel), data.rewardDatas.size());
    std::vector<TSpecialBlock> pieces;
    for (const RewardData& reward : data.rewardDatas[level - 1])
        for (int i = 0; i < reward.count; ++i) pieces.push_back(PieceOf(reward.color));
    GameLogic::Singleton->Boosters->AddStartPieces(pieces);
}

void WinningStreak::RweardLevelUp() {
    if (!LevelCounts()) return;
    const int highest = static_cast<int>(data.rewardDatas.size());
    // With three levels, a parked 2 becomes 3 and counts as raised. A parked 3 gives 4, is held at
    // 3 and isn't raised, as nothing new was reached.
    const int level = std::exchange(TempLevel, 0) + 1;
    CurrentLevel = std::min(level, highest);
    m_isRaised = level <= highest;
}
