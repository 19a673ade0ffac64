/*
 * Decides how far each riddle is and what the map, the side board and the windows may show of it.
 * Nearly everything rests on GetLevelState, which derives the state anew from the table,
 * LocalUser's progress and the clock, so no state has to be kept in step. A tap on a riddle sets
 * CurStageNum and opens its window; a won board comes back through PassCurrentSubLevel, which
 * raises the stored bests and sums the stars that boxes ask for. Newly reached riddles are noted
 * by Announce and offered later, on a visit to the map.
 */
#include "modes/RiddleManager.h"

#include <algorithm>

#include "core/BackEnd.h"
#include "engine/base/Errors.h"
#include "engine/scene/Localization.h"
#include "map/MapWindows.h"
#include "modes/UIRiddle.h"
#include "modes/UIRiddleRetry.h"
#include "modes/UIUnlockRiddle.h"
#include "profile/LocalUser.h"
#include "rewards/ArchivementManager.h"
#include "social/LevelBoards.h"
#include "ui/InGameNoticeManager.h"
#include "ui/MapPopManager.h"
#include "ui/MapVisit.h"
#include "ui/SideBoard.h"
#include "ui/UIWindowManager.h"

namespace {

constexpr int NoStage = 10000;

bool IsFinished(int stage) {
    return LocalUser::Current.FinishedStageCount >= stage;
}

// Riddle and board both count from 1 into one flat list: the first board of riddle 1 is place 0,
// that of riddle 2 is place LEVEL_NUM. A board above LEVEL_NUM would land in the next riddle.
size_t PlaceOf(int riddle, int board) {
    return static_cast<size_t>((riddle - 1) * RiddleManager::LEVEL_NUM + board - 1);
}

}  // namespace

RiddleManager::RiddleManager() : m_datas(RiddleTables::Riddles()), m_rules(RiddleTables::Rules()) {
    RiddleFacts::Take();
    MapRiddles::Take();
    RiddleHelp::Take();
    // Summed before the side board gets its callbacks, since HasAvailableBox compares the total of
    // stars with what the boxes ask for.
    LocalUser::Current.SumStars();
    MapVisit::Asks.Add(Tied([this] { OfferNew(); }));
    SideBoard::Of("RiddleBoard") = {
        .IsShown = Tied([this] { return !m_datas.empty() && IsFinished(OpenStage()); }),
        .IsCollectable = Tied([this] { return HasAvailableBox(); }),
        .OnTap = Tied([] { UIWindowManager::Singleton->GetUIWindow<UIRiddleRetry>()->PopUp(false); }),
    };
}

// The pointer leads into m_datas, so it holds only while the table is unchanged. Null where no row
// has this riddle.
const RiddleData* RiddleManager::Row(int riddle) const {
    const auto row = std::ranges::find(m_datas, riddle, &RiddleData::level);
    return row == m_datas.end() ? nullptr : &*row;
}

// The checks build on each other: the row must exist before its stage is read, and the box must be
// within unlockStars before its stars are. With unlockStars of 10 and 30 and one box taken, 29
// stars give CAN_NOT_OPEN and 30 give CAN_OPEN; once both are taken it is EMPTY.
RiddleManager::LevelState RiddleManager::GetLevelState(int riddle) const {
    const RiddleData* row = Row(riddle);
    if (row == nullptr || !IsFinished(row->unlockStage)) return LevelState::NOT_ARRIVED;
    if (BoardsSolved(riddle) < LEVEL_NUM) return LevelState::LOCKED;
    const auto box = static_cast<size_t>(GetCurrentRewardProgress(riddle));
    if (box >= row->unlockStars.size()) return LevelState::EMPTY;
    if (LocalUser::Current.TotalStar < row->unlockStars[box]) return LevelState::CAN_NOT_OPEN;
    // Must be asked before the time left, which is 0 for a box that isn't opening, too; otherwise
    // an untouched box would count as ready.
    if (!IsOpening(riddle)) return LevelState::CAN_OPEN;
    return GetCountDownLeftTime(riddle) < 1 ? LevelState::CAN_GET : LevelState::OPENING;
}

int RiddleManager::GetOpenStage(int riddle) const {
    const RiddleData* row = Row(riddle);
    return row == nullptr ? NoStage : row->unlockStage;
}

int RiddleManager::GetStar(int riddle, int board) const {
    return LocalUser::Current.RiddleStars[PlaceOf(riddle, board)];
}

int RiddleManager::GetStars(int riddle) const {
    int stars = 0;
    for (int board = 1; board <= LEVEL_NUM; ++board) stars += GetStar(riddle, board);
    return stars;
}

// Counts from the first board up to the first without a star: stars of 3, 0 and 2 give 1, not 2.
int RiddleManager::BoardsSolved(int riddle) const {
    int solved = 0;
    while (solved < LEVEL_NUM && GetStar(riddle, solved + 1) > 0) ++solved;
    return solved;
}

int RiddleManager::GetTotalStar(int riddle) const {
    const RiddleData* row = Row(riddle);
    if (row == nullptr) return 0;
    const int last = static_cast<int>(row->unlockStars.size()) - 1;
    // After the last box its demand stays: with 10 and 30 and both boxes taken, this is still 30.
    return row->unlockStars[static_cast<size_t>(std::min(GetCurrentRewardProgress(riddle), last))];
}

int RiddleManager::GetStageBoxCount(int riddle) const {
    const RiddleData* row = Row(riddle);
    return row == nullptr ? 0 : row->endBox;
}

bool RiddleManager::HasAvailableBox() const {
    return std::ranges::any_of(m_datas, [this](const RiddleData& riddle) {
        const LevelState state = GetLevelState(riddle.level);
        return state == LevelState::CAN_OPEN || state == LevelState::CAN_GET;
    });
}

// Searches from the end, so the latest riddle in the table with unsolved boards wins; -1 where
// there is none.
int RiddleManager::GetFTUEStage() const {
    for (auto row = m_datas.rbegin(); row != m_datas.rend(); ++row)
        if (GetLevelState(row->level) == LevelState::LOCKED) return row->level;
    return -1;
}

bool RiddleManager::OnRiddleStageClick(int riddle) {
    // A riddle without a row counts as not arrived as well, and the notice then names NoStage.
    if (GetLevelState(riddle) == LevelState::NOT_ARRIVED) {
        constexpr float NoticeTime = 1.5f;
        InGameNoticeManager::Current().AddNotice(
            engine::Localization::Get("RiddleStageNotOpen", {std::to_string(GetOpenStage(riddle))}), NoticeTime);
        return false;
    }
    // Set before the window opens, since the chosen riddle is shared through it.
    CurStageNum = riddle;
    NoteKnown(riddle);
    UIWindowManager::Singleton->GetUIWindow<UIRiddle>()->ShowWindow();
    return true;
}

void RiddleManager::PassCurrentSubLevel(int star, int score) {
    LocalUser& user = LocalUser::Current;
    const size_t place = PlaceOf(CurStageNum, CurSubLevel), riddle = static_cast<size_t>(CurStageNum - 1);
    // Compared before the score is stored; an equal score is no new best and isn't uploaded. Score
    // and stars are kept apart: after 900 points with 3 stars, a game of 1000 with 2 leaves 1000
    // and 3.
    const bool isBest = score > user.RiddleScores[place];
    if (isBest) user.RiddleScores.Set(place, score);
    user.RiddleStars.Set(place, std::max(star, user.RiddleStars[place]));
    user.RiddleProgress.Set(riddle, std::max(CurSubLevel, user.RiddleProgress[riddle]));
    // Has to follow the new stars, or the total would lack them when boxes are judged.
    user.SumStars();
    ArchivementManager::RefreshArchivement();
    if (isBest && BackEnd::Current().CurrLoginState() == KiiLoginState::LoginSuccess)
        engine::Guard("board of a riddle", [&] {
            // Sends the best stars of the board, which may come from another game than the score.
            LevelBoards::Instance->UploadLevelData(GetCurrentRiddleId(), score, user.RiddleStars[place], "Riddle", {});
        });
}

int RiddleManager::Count() const {
    return static_cast<int>(m_datas.size());
}

int RiddleManager::OpenStage() const {
    return m_datas.empty() ? 0 : m_datas.front().unlockStage;
}

std::vector<int> RiddleManager::LevelsIn(int area) const {
    std::vector<int> riddles;
    for (const RiddleData& riddle : m_datas)
        if (riddle.mapIndex == area) riddles.push_back(riddle.level);
    return riddles;
}

void RiddleManager::Announce(int finishedStage) {
    // Looks for a riddle opened by exactly this stage, so it has to be told of each finished
    // stage; a skipped one is not made up for.
    const auto opened = std::ranges::find(m_datas, finishedStage, &RiddleData::unlockStage);
    if (opened != m_datas.end()) m_new.Add(opened->level);
}

// The new riddles are told one after the other, since they share a window.
void RiddleManager::OfferNew() const {
    // A noted riddle that has no row is passed over, so that it can't block those behind it.
    const auto next = std::ranges::find_if(m_new.Get(), [this](int riddle) { return Row(riddle); });
    if (next == m_new->end()) return;
    auto* window = UIWindowManager::Singleton->GetUIWindow<UIUnlockRiddle>();
    // The window is told its riddle before it is queued. The note in m_new isn't removed here.
    window->SetRiddle(*next);
    MapPopManager::SetPopWindowInMap(window, MapWindows::OfferSlot);
}

int RiddleManager::MostStars() const {
    constexpr int StarsOfBoard = 3;
    const auto open =
        std::ranges::count_if(m_datas, [](const RiddleData& riddle) { return IsFinished(riddle.unlockStage); });
    // Counts riddles whose stage is finished, solved or not: two open ones give 6 times LEVEL_NUM.
    return static_cast<int>(open) * LEVEL_NUM * StarsOfBoard;
}

RiddleSign RiddleManager::SignOf(int riddle) const {
    const LevelState state = GetLevelState(riddle);
    RiddleSign sign{.Stage = GetOpenStage(riddle),
                    .Stars = GetStars(riddle),
                    .IsOpen = state != LevelState::NOT_ARRIVED,
                    .SecondsLeft = GetCountDownLeftTime(riddle)};
    sign.IsReady = state == LevelState::CAN_OPEN || state == LevelState::CAN_GET;
    // Before its boards are solved the sign shows how many are, as in "MapPuzzleMark2". Whatever
    // else remains, from too few stars to ready, shows the next box: with one taken, "PuzzleBox2".
    if (state == LevelState::NOT_ARRIVED)
        sign.Picture = "BoxLocked";
    else if (state == LevelState::LOCKED)
        sign.Picture = "MapPuzzleMark" + std::to_string(BoardsSolved(riddle));
    else if (state == LevelState::EMPTY)
        sign.Picture = "EmptyBox";
    else
        sign.Picture = "PuzzleBox" + std::to_string(GetCurrentRewardProgress(riddle) + 1);
    return sign;
}
