// The search for riddles: openings of a small board that are won by looking first. One sequence of moves wins, whatever
// falls meanwhile, and hardly any other does. A riddle has one move more than its answer needs, and can still be solved
// when that was spent on what the game hints at.
#pragma once

#include <memory>
#include <vector>

#include "board/AIBlockArea.h"
#include "play/LevelRunner.h"

class AnswerSearch {
public:
    using Moves = std::vector<BoardMove>;

    // With more of them the board is no riddle. The same moves in another order count anew.
    static constexpr size_t MostAnswers = 12;

    explicit AnswerSearch(LevelRunner& game) : m_game(game), m_board(game.Logic.View()) {}

    // Gives the level's pieces other colours, as the game would deal them with this seed.
    void DrawOpening(const std::shared_ptr<StageData>& level, int seed);
    // What wins the level with one move to spare, first an answer that never fails; nothing where it is no riddle.
    std::vector<Moves> FindAnswers(const std::shared_ptr<StageData>& level);
    // Plays the moves from the start of a level; the seed decides what falls.
    LevelRunner::Outcome Play(const std::shared_ptr<StageData>& level, const Moves& moves, int seed);

private:
    // Adds the ways to win with so many moves after those. False when they are too many, or one is shorter.
    bool AddAnswers(const Moves& made, size_t movesLeft, std::vector<Moves>& answers);
    bool WouldWin(const BoardMove& move);
    bool NeverFails(const Moves& moves);
    bool CanBeSolvedAfterHint(size_t length);

    LevelRunner& m_game;
    AIBlockArea m_board;
    std::shared_ptr<StageData> m_level;
};
