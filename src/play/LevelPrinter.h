// Levels and boards as text, for the terminal.
#pragma once

#include <ostream>

class GameArea;
class LevelRunner;
class StageData;

namespace LevelPrinter {

// The level as it is in its file: limits, targets, cells and schedules.
void PrintLevel(std::ostream& out, const StageData& level);
// The pieces and obstacles that stand on the board now.
void PrintBoard(std::ostream& out, const GameArea& board);
// What the letters of a board mean.
void PrintLegend(std::ostream& out);
// Moves left, score and targets, and what the last swap did.
void PrintState(std::ostream& out, const LevelRunner& game);

}  // namespace LevelPrinter
