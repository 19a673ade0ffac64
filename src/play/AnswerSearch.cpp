#include "play/AnswerSearch.h"

#include <algorithm>

#include "board/MatchSearch.h"
#include "play/BoardWorth.h"

namespace {

constexpr int OtherFalls = 12;  // seeds with which an answer is tried

}  // namespace

void AnswerSearch::DrawOpening(const std::shared_ptr<StageData>& level, int seed) {
    level->UseColorArray = 0;
    m_game.Start(level, seed);
    level->UseColorArray = 1;
    level->ColorArray.Clear();
    for (const Position cell : BoardGeometry::UsedCells())
        if (const LogicBlock* block = m_game.Logic.m_blockArea.GetBlock(cell))
            // What has no colour needs one here all the same, or its cell stays empty.
            level->ColorArray.Add(cell.ToInt(),
                                  block->m_color != TBlockColor::None ? block->m_color : TBlockColor::Purple);
}

std::vector<AnswerSearch::Moves> AnswerSearch::FindAnswers(const std::shared_ptr<StageData>& level) {
    m_level = level;
    const auto length = static_cast<size_t>(level->ConstStepLimit - 1);
    std::vector<Moves> answers;
    if (!AddAnswers({}, length, answers)) return {};
    const auto certain = std::ranges::find_if(answers, [this](const Moves& moves) { return NeverFails(moves); });
    if (certain == answers.end() || !CanBeSolvedAfterHint(length)) return {};
    std::iter_swap(answers.begin(), certain);
    return answers;
}

LevelRunner::Outcome AnswerSearch::Play(const std::shared_ptr<StageData>& level, const Moves& moves, int seed) {
    m_game.Start(level, seed);
    for (const BoardMove& move : moves)
        if (!m_game.Swap(move.from, move.to)) break;
    return m_game.LevelOutcome();
}

bool AnswerSearch::AddAnswers(const Moves& made, size_t movesLeft, std::vector<Moves>& answers) {
    if (Play(m_level, made, m_level->Seed) != LevelRunner::Outcome::Running) return true;
    std::array<BoardMove, 2 * BoardCellCount> found;
    const int count = m_game.Logic.m_blockArea.Search->FindMoves(found);
    std::vector<BoardMove> winning, others;
    for (const BoardMove& move : std::span(found.data(), static_cast<size_t>(count)))
        (WouldWin(move) ? winning : others).push_back(move);

    const auto with = [&made](const BoardMove& move) {
        Moves moves = made;
        moves.push_back(move);
        return moves;
    };
    for (const BoardMove& move : winning) {
        if (Play(m_level, with(move), m_level->Seed) != LevelRunner::Outcome::Won) continue;
        answers.push_back(with(move));
        if (movesLeft > 1 || answers.size() > MostAnswers) return false;
    }
    return movesLeft == 1 || std::ranges::all_of(others, [&](const BoardMove& move) {
               return AddAnswers(with(move), movesLeft - 1, answers);
           });
}

// As the bot tries it.
bool AnswerSearch::WouldWin(const BoardMove& move) {
    const GameLogic& level = m_game.Logic;
    m_board.AICopyArea(level.m_blockArea);
    m_board.ExchangeBlock(move.from, move.to);
    m_board.ProcessExchange(move.from, move.to);
    m_board.RunToRest(level.Now());
    return BoardWorth::MeetsTargets(level, m_board);
}

bool AnswerSearch::NeverFails(const Moves& moves) {
    for (int seed = 1; seed <= OtherFalls; ++seed)
        if (Play(m_level, moves, seed) != LevelRunner::Outcome::Won) return false;
    return true;
}

bool AnswerSearch::CanBeSolvedAfterHint(size_t length) {
    Play(m_level, {}, m_level->Seed);
    std::vector<Moves> answers;
    AddAnswers({m_game.Logic.HelpMove().value()}, length, answers);
    return std::ranges::any_of(answers, [this](const Moves& moves) { return NeverFails(moves); });
}
