/*
 * Turns one table row into a tutorial step. The columns up to the raised cells are read directly,
 * while the later ones may be "None" or absent and then keep a default. Cells are checked against
 * the board here, so a bad one throws at loading.
 */
#include "tutorial/FTUEData.h"

#include "engine/base/Errors.h"
#include "leveldata/ConfigTable.h"

namespace {

constexpr const char* Nothing = "None";

// Counts on from 1, since column 0 holds the step, up to 10 for WaitFor. The order is that of the
// table's columns.
enum Column : size_t { Name = 1, Words, From, To, Raised, Picture, HighLightCode, Places, PointTo, WaitFor };

bool IsGiven(const TableRow& row, size_t column) {
    return column < row.Size() && row.Text(column) != Nothing;
}

std::string TextOf(const TableRow& row, size_t column, const char* otherwise) {
    return IsGiven(row, column) ? row.Text(column) : otherwise;
}

// The numbers in pairs; a last one without its partner doesn't count.
std::vector<Position> CellsOf(const TableRow& row, size_t column) {
    std::vector<Position> cells;
    if (row.Text(column) == Nothing) return cells;
    const std::vector<int> numbers = row.Ints(column);
    // Written as i + 1 so that an empty list ends at once; 3, 4, 5 gives just the cell (3, 4).
    for (size_t i = 0; i + 1 < numbers.size(); i += 2) {
        cells.emplace_back(numbers[i], numbers[i + 1]);
        if (!cells.back().IsOnBoard()) throw engine::Error("a cell lies beside the board");
    }
    return cells;
}

Position CellOf(const TableRow& row, size_t column) {
    if (row.Text(column) == Nothing) return Position::UnAvailablePos;
    const std::vector<Position> cells = CellsOf(row, column);
    // "None" means no swap, but a field with a single number is an error. Numbers after the first
    // pair are ignored.
    if (cells.empty()) throw engine::Error("a cell needs two numbers");
    return cells.front();
}

}  // namespace

FTUEData::FTUEData(const TableRow& row)
    : headImage("dog"),
      FTUEName(row.Text(Name)),
      dialog(row.Words(Words) + " "),
      pic(TextOf(row, Picture, Nothing)),
      from(CellOf(row, From)),
      to(CellOf(row, To)),
      highLightPosList(CellsOf(row, Raised)),
      pointToObject(TextOf(row, PointTo, "")),
      waitForWindow(TextOf(row, WaitFor, "")) {
    if (IsGiven(row, HighLightCode)) hightLightUI = row.Int(HighLightCode);
    // Cells sets both flags. Code 1 raises backgrounds, 0 or no code raises blocks, and 3 and 4
    // set neither.
    bHighLightBackground = hightLightUI == Backgrounds || hightLightUI == Cells;
    bHighLightBlock = hightLightUI == Blocks || hightLightUI == Cells;
    if (!IsGiven(row, Places)) return;
    const std::vector<int> places = row.Ints(Places);
    // A single number places the words only, and the picture keeps place 9.
    if (!places.empty()) dialogPos = places[0];
    if (places.size() > 1) picturePos = places[1];
}
