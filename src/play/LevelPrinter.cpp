/*
 * Writes levels and running boards as plain text to a stream. A level comes out in four parts, in
 * a fixed order: limits and targets, a grid of letters, tables of cells, and schedules. A running
 * board takes two characters for what stands on a cell and one for its jelly, and has a legend of
 * its own. One table of symbols gives the obstacle letters to the grid, the board and both keys,
 * so a new obstacle is added there. The level and the board are read through const references.
 */
#include "play/LevelPrinter.h"

#include <set>

#include "leveldata/StageData.h"
#include "play/LevelRunner.h"

namespace {

struct Symbol {
    GridFlag flag;
    char letter;
    // Null keeps the letter out of the printed keys. The digits 2 to 6 have none, because the
    // entry of '1' explains the layers for them too.
    const char* meaning;
};

// What stands on a cell; the first that fits is printed.
constexpr std::array Symbols{
    Symbol{GridFlag::Stone, '1', "stone (by layers, up to 6)"},
    Symbol{GridFlag::Stone2, '2', nullptr},
    Symbol{GridFlag::Stone3, '3', nullptr},
    Symbol{GridFlag::Stone4, '4', nullptr},
    Symbol{GridFlag::Stone5, '5', nullptr},
    Symbol{GridFlag::Stone6, '6', nullptr},
    Symbol{GridFlag::Cage, 'c', "cage"},
    Symbol{GridFlag::Chocolate, 'h', "chocolate"},
    Symbol{GridFlag::ChocolateMachine, 'M', "chocolate machine"},
    Symbol{GridFlag::Flower, 'f', "flower"},
    Symbol{GridFlag::JetBottle, 'b', "jet bottle"},
    Symbol{GridFlag::TreasureBox, 'T', "treasure box"},
    Symbol{GridFlag::CollectBox, 'B', "collect box"},
    Symbol{GridFlag::FishBirth, 'F', "fish birth"},
    Symbol{GridFlag::RoundDoor, 'D', "round door"},
    Symbol{GridFlag::FruitExit, 'x', "exit for nuts"},
    Symbol{GridFlag::Torch, 't', "torch"},
    Symbol{GridFlag::PortalStart, '>', "portal, entry"},
    Symbol{GridFlag::PortalEnd, '<', "portal, exit"},
};
// Big grids are listed below the board.
static_assert((AnyObstacle & ~GridFlag::BigBlock & ~FlagsOf(Symbols)) == GridFlag::None, "an obstacle has no letter");

// The letter of what stands on a cell; `used` collects the symbols that need explaining.
char LetterOf(const StageData& level, int x, int y, std::set<const Symbol*>& used) {
    // A cell can carry several flags, and the order of the table decides: with both Cage and
    // Flower set it prints 'c'. An entry that must win has to stand further up.
    for (const Symbol& symbol : Symbols)
        if (level.CheckFlag(x, y, symbol.flag)) {
            used.insert(&symbol);
            return symbol.letter;
        }
    // A grid value of 0 prints a blank before special blocks and belts are looked at, so these
    // show up only on cells with some flag set.
    if (level.GridData[x][y] == 0) return ' ';
    // S, G, E or P; the list below the grid names them.
    const SpecialBlockData* blocks = level.specialBlockData.get();
    if (const SpecialBlock* block = blocks != nullptr ? blocks->GetSpecialBlock({x, y}) : nullptr)
        return SpecialBlockFactory::ClassName(block->GetSpecialType())[0];
    return level.TransporterFromMap.Contains(Position::ToInt(x, y)) ? '~' : '.';
}

char JellyOf(const StageData& level, int x, int y) {
    if (level.CheckFlag(x, y, GridFlag::JellyDouble)) return '"';
    return level.CheckFlag(x, y, GridFlag::Jelly) ? '\'' : ' ';
}

std::string Describe(TSpecialBlock kind) {
    return std::string(NameOf(kind));
}

// The tables key their entries by a cell packed into one number; this unpacks it to column and
// row, as in "(3, 5)".
std::string Describe(int cell) {
    const Position position = Position::CreatePosition(cell);
    return "(" + std::to_string(position.x) + ", " + std::to_string(position.y) + ")";
}

void PrintLimits(std::ostream& out, const StageData& level) {
    out << level.StepLimit << " moves, " << level.ColorCount << " colours, seed " << level.Seed << ", stars at "
        << level.StarScore[0] << ", " << level.StarScore[1] << " and " << level.StarScore[2] << "\n";
    if (level.version == 0) out << "Converted from the old form\n";
    out << "Targets:";
    for (int slot = 0; slot < StageData::CollectSlots; ++slot)
        if (level.CollectCount[slot] > 0)
            out << "  " << level.CollectCount[slot] << " " << NameOf(level.CollectColors[slot]);
    out << "\n";
}

void PrintGrid(std::ostream& out, const StageData& level) {
    // The pointers lead into one array, so the set sorts them in the order of the table, and the
    // key below the grid comes out in that order, whichever cell was met first.
    std::set<const Symbol*> used;
    // Written out for nine columns, two characters apart as in the rows below; it has to agree
    // with BoardColumns.
    out << "\n    0 1 2 3 4 5 6 7 8\n";
    for (int y = 0; y < BoardRows; ++y) {
        out << "  " << y << " ";
        for (int x = 0; x < BoardColumns; ++x) out << LetterOf(level, x, y, used) << JellyOf(level, x, y);
        out << "\n";
    }
    out << "\n  ' jelly  \" double jelly  ~ belt";
    for (const Symbol* symbol : used)
        if (symbol->meaning != nullptr) out << "  " << symbol->letter << " " << symbol->meaning;
    out << "\n\n";
}

// One line a table that has entries: its name, and each cell with what stands there.
template <typename Map, typename Print>
void PrintTable(std::ostream& out, const char* name, const Map& table, const Print& print) {
    if (table.Empty()) return;
    out << name << ":";
    for (const auto& [cell, value] : table) out << "  " << Describe(cell) << " " << print(value);
    out << "\n";
}

void PrintCells(std::ostream& out, const StageData& level) {
    const auto number = [](int value) { return std::to_string(value); };
    const auto color = [](TBlockColor value) { return std::string(NameOf(value)); };
    const auto link = [](const std::shared_ptr<Portal>& portal) { return "from " + Describe(portal->from.ToInt()); };
    // Joins a list with slashes; entries 1, 3 and 2 give "1/3/2". The cast lets enum entries print
    // as numbers. An entry of such a table must have a list, as it is dereferenced at once.
    const auto numbers = [](const auto& list) {
        std::string text;
        for (const auto& entry : *list) text += (text.empty() ? "" : "/") + std::to_string(static_cast<int>(entry));
        return text;
    };
    PrintTable(out, "Pieces", level.SpecialBlock, [](TSpecialBlock kind) { return Describe(kind); });
    PrintTable(out, "Colours", level.ColorArray, color);
    PrintTable(out, "Portals", level.PortalToMap, link);
    PrintTable(out, "Belts", level.TransporterToMap, link);
    PrintTable(out, "Big grids", level.BigGridsMap, number);
    PrintTable(out, "Flowers", level.Flowers, numbers);
    PrintTable(out, "Jet bottles", level.JetBottles, color);
    PrintTable(out, "Treasure boxes", level.TreasureBoxes, number);
    PrintTable(out, "Collect boxes", level.CollectBoxes, number);
    PrintTable(out, "Fish births", level.FishBirths, number);
    PrintTable(out, "Doors (open, turns open, turns closed)", level.RoundDoors, numbers);
    PrintTable(out, "Ropes (0 up, 1 right, 2 down, 3 left)", level.Ropes, numbers);
    if (level.HiddenBlocks)
        for (const HiddenBlock& block : level.HiddenBlocks->hiddenBlocks)
            out << "Hidden block of " << block.size.x << " x " << block.size.y << " somewhere in " << block.range.x
                << " x " << block.range.y << " from " << Describe(block.point.ToInt()) << "\n";
    // Leaves the function for a level without special blocks, so a new section belongs above this
    // line.
    if (level.specialBlockData == nullptr) return;
    // A cell holds a list of blocks, and each block gets its line, while the grid shows a single
    // letter. Hits are left out where hp is 0.
    for (const auto& column : level.specialBlockData->specialBlocks)
        for (const SpecialBlockData::CellList& cell : column)
            for (const std::unique_ptr<SpecialBlock>& block : cell)
                out << SpecialBlockFactory::ClassName(block->GetSpecialType()) << " at "
                    << Describe(block->position.ToInt()) << (block->hp > 0 ? ", hits " : "")
                    << (block->hp > 0 ? std::to_string(block->hp) : "") << "\n";
}

void PrintSchedules(std::ostream& out, const StageData& level) {
    // Cells where the same kinds are born share a line.
    engine::OrderedMap<std::string, std::string> births;
    // The joined names are the key of the map, so two cells whose lists give the same text end up
    // behind one "Born:".
    for (int cell = 0; cell < static_cast<int>(level.ExtendBirths.size()); ++cell) {
        if (!level.ExtendBirths[cell]) continue;
        std::string kinds;
        for (TSpecialBlock kind : *level.ExtendBirths[cell]) kinds += " " + Describe(kind);
        births[kinds] += " " + Describe(cell);
    }
    for (const auto& [kinds, cells] : births) out << "Born:" << kinds << "  at" << cells << "\n";
    for (const auto& [kind, drop] : level.SpecialDrops) {
        // A spaceCount below 1 is shown as 1: with spaceCount 0 and dropSpace 4 the line says "1
        // every 4 moves".
        out << Describe(kind) << " drops: " << drop->initNum << " at first, never fewer than " << drop->minCount
            << ", at most " << drop->maxCount << ", " << std::max(drop->spaceCount, 1) << " every " << drop->dropSpace
            << " moves";
        for (const auto& [color, relation] : drop->relation)
            out << "; " << NameOf(color) << ": after " << relation.destoryCount << " destroyed, below "
                << relation.leftCount << " left";
        out << "\n";
    }
    for (const auto& [kind, area] : level.SpecialAreaGenTypes)
        out << Describe(kind) << " makes element " << area->elementType << ", action " << area->actionType << ", range "
            << area->range << "\n";
    if (level.colorWeight.empty()) return;
    out << "Colours are drawn from:";
    for (TBlockColor color : level.colorWeight) out << " " << NameOf(color);
    out << "\n";
}

// How the kinds of pieces are marked: those with a colour behind its letter, the others by a letter of their own.
struct PieceMark {
    TSpecialBlock special;
    char mark;
    const char* meaning;
};
// These marks take the second place, behind a colour letter, so "Rx" is a red X bomb and cannot be
// taken for the 'x' of an exit, which stands in the first place.
constexpr PieceMark ColoredPieces[] = {
    {TSpecialBlock::EatLineDir0, '|', "line bomb of its column"},
    {TSpecialBlock::EatLineDir1, '-', "line bomb of its row"},
    {TSpecialBlock::Bomb, '*', "bomb"},
    {TSpecialBlock::XBomb, 'x', "X bomb"},
    {TSpecialBlock::FlyBomb, 'f', "flying bomb"},
    {TSpecialBlock::ColorBubble, 'o', "colour bubble"},
    {TSpecialBlock::TimeBomb, 't', "time bomb"},
    {TSpecialBlock::Key, 'k', "key"},
    {TSpecialBlock::RandomBox, '?', "random box"},
    {TSpecialBlock::RandomItemBox, '!', "item box"},
};
// PieceText looks here first, so a kind in this table prints no colour, even where its piece has
// one.
constexpr PieceMark PlainPieces[] = {
    {TSpecialBlock::Rainbow, 'W', "colour bomb"},
    {TSpecialBlock::WenXiang, 'w', "ray stopper"},
    {TSpecialBlock::Bee, 'b', "bee"},
    {TSpecialBlock::Virus, 'v', "virus"},
    {TSpecialBlock::FissionVirus, 'V', "splitting virus"},
    {TSpecialBlock::SuperVirus, 'S', "super virus"},
    {TSpecialBlock::Syrup, 's', "syrup"},
    {TSpecialBlock::Nut, 'n', "nut"},
    {TSpecialBlock::Flame, 'F', "flame"},
    {TSpecialBlock::InBoxCollect, 'i', "piece from a box"},
};
// Indexed by the number of the colour: 1 is P, 3 is B, 6 is C. The order must follow TBlockColor,
// and the letters in PrintLegend must follow this.
constexpr std::string_view ColorLetters = "?PGBYRC?";

// Numbers past the end are held at the last '?': 9 becomes min(9, 7) = 7. So a colour without a
// letter does not read beyond the text.
char LetterOf(TBlockColor color) {
    return ColorLetters[std::min<size_t>(ToNumber(color), ColorLetters.size() - 1)];
}

template <size_t Count>
const PieceMark* MarkOf(const PieceMark (&marks)[Count], TSpecialBlock special) {
    const auto* mark = std::ranges::find(marks, special, &PieceMark::special);
    return mark == std::end(marks) ? nullptr : mark;
}

// What stands on the cell, or over its piece; none for grass, which lies below.
const SpecialBlock* CoverOf(const GameArea& board, Position cell) {
    const SpecialBlockData* blocks = board.PlayingStageData->specialBlockData.get();
    const SpecialBlock* block = blocks != nullptr ? blocks->GetSpecialBlock(cell) : nullptr;
    // A block that can move is not counted as a cover: the result is null and the cell shows its
    // piece.
    return block != nullptr && !block->CanMove() ? block : nullptr;
}

// A piece as two letters; a cell without one shows its obstacle.
std::string PieceText(const GameArea& board, Position cell) {
    // The cover is asked first, since it hides what lies below: '#' and, for a coloured one, its
    // letter, as in "#R".
    const SpecialBlock* cover = CoverOf(board, cell);
    if (cover != nullptr) return {'#', cover->color != TBlockColor::None ? LetterOf(cover->color) : ' '};
    const LogicBlock* block = board.GetBlock(cell);
    if (block == nullptr) {
        std::set<const Symbol*> used;
        return {LetterOf(*board.PlayingStageData, cell.x, cell.y, used), ' '};
    }
    if (board.IsCovered(cell)) return "# ";
    if (const PieceMark* mark = MarkOf(PlainPieces, block->special)) return {mark->mark, ' '};
    const PieceMark* mark = MarkOf(ColoredPieces, block->special);
    return {LetterOf(block->m_color), mark != nullptr ? mark->mark : ' '};
}

// The name leads the first count that is not 0, a comma the later ones: counts 0, 3, 0, 2 print
// the name, 3 of kind 1, a comma, and 2 of kind 3. With nothing but zeros not even the name
// appears.
void PrintCounts(std::ostream& out, const char* name, std::span<const int> counts) {
    bool first = true;
    for (size_t kind = 0; kind < counts.size(); ++kind) {
        if (counts[kind] == 0) continue;
        out << (first ? name : ", ") << counts[kind] << " " << NameOf(static_cast<TBlockColor>(kind));
        first = false;
    }
}

}  // namespace

void LevelPrinter::PrintLevel(std::ostream& out, const StageData& level) {
    PrintLimits(out, level);
    PrintGrid(out, level);
    PrintCells(out, level);
    PrintSchedules(out, level);
}

// A column takes four characters: two for the piece, one for the jelly, one blank. The heading
// matches this with a digit and three blanks. Just the part of the board between the start and end
// indices is drawn.
void LevelPrinter::PrintBoard(std::ostream& out, const GameArea& board) {
    out << "    ";
    for (int x = board.BlockXStart; x <= board.BlockXEnd; ++x) out << x << "   ";
    out << "\n";
    for (int y = board.BlockYStart; y <= board.BlockYEnd; ++y) {
        out << "  " << y << " ";
        for (int x = board.BlockXStart; x <= board.BlockXEnd; ++x)
            out << PieceText(board, {x, y}) << JellyOf(*board.PlayingStageData, x, y) << ' ';
        out << "\n";
    }
}

void LevelPrinter::PrintLegend(std::ostream& out) {
    out << "  Pieces: P purple  G green  B blue  Y yellow  R red  C cyan;  behind a colour:";
    for (const PieceMark& piece : ColoredPieces) out << "  " << piece.mark << " " << piece.meaning;
    out << "\n  Without a colour:";
    for (const PieceMark& piece : PlainPieces) out << "  " << piece.mark << " " << piece.meaning;
    out << "\n  Cells:  ' jelly  \" double jelly  # covered, or an explosive or a bucket with its colour";
    for (const Symbol& symbol : Symbols)
        if (symbol.meaning != nullptr) out << "  " << symbol.letter << " " << symbol.meaning;
    out << "\n";
}

void LevelPrinter::PrintState(std::ostream& out, const LevelRunner& game) {
    const LevelRunner::Events& events = game.LastEvents();
    PrintCounts(out, "  Eaten: ", events.Eaten);
    PrintCounts(out, "  Cleared: ", events.Cleared);
    if (events.SpecialsMade > 0) out << "  Specials made: " << events.SpecialsMade;
    if (events.Shuffled) out << "  Shuffled";
    if (events.Points > 0) out << "  +" << events.Points;
    out << "\n  " << game.MovesLeft() << " moves left, score " << game.Logic.GetProgress();
    // The loaded level says which slots are targets and how much was asked; the playing one says
    // where they stand now. Testing the loaded count keeps a target in the line when its current
    // count is 0. A level must have been loaded before.
    const StageData& loaded = *game.Logic.LoadedLevel();
    for (int slot = 0; slot < StageData::CollectSlots; ++slot)
        if (loaded.CollectCount[slot] > 0)
            out << ", " << game.Logic.PlayingStageData.CollectCount[slot] << " of " << loaded.CollectCount[slot] << " "
                << NameOf(loaded.CollectColors[slot]);
    out << "\n";
}
