// play-level FILE: prints a level file as a grid, with its limits, targets and schedules.
#include <fstream>
#include <iostream>
#include <iterator>
#include <set>

#include "leveldata/CapsConfig.h"
#include "leveldata/StageData.h"

namespace {

// One entry of the table below. Where the meaning is null the letter is still printed in the grid,
// but the list beneath it leaves it out.
struct Symbol {
    GridFlag flag;
    char letter;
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

// The letter of what stands on a cell; `used` collects the symbols that need explaining.
char LetterOf(const StageData& level, int x, int y, std::set<const Symbol*>& used) {
    // The order of the table decides: a cell with both a cage and a flower prints 'c'. The set
    // holds pointers into that one array, so walking it later gives the symbols in the table's
    // order.
    for (const Symbol& symbol : Symbols)
        if (level.CheckFlag(x, y, symbol.flag)) {
            used.insert(&symbol);
            return symbol.letter;
        }
    // Tested after the flags but before special blocks and belts, so a cell whose data is 0 stays
    // blank even if one of those is recorded there.
    if (level.GridData[x][y] == 0) return ' ';
    // S, G, E or P; the list below the grid names them.
    if (const SpecialBlock* block = level.specialBlockData->GetSpecialBlock({x, y}))
        return SpecialBlockFactory::ClassName(block->GetSpecialType())[0];
    // A belt shows only where nothing else does; PrintCells lists the belts in full.
    return level.TransporterFromMap.Contains(Position::ToInt(x, y)) ? '~' : '.';
}

std::string Describe(TSpecialBlock kind) {
    return std::string(NameOf(kind));
}

// Turns a cell's number back into column and row, both counted from 0 like the figures along the
// top and the side of the grid.
std::string Describe(int cell) {
    const Position position = Position::CreatePosition(cell);
    return "(" + std::to_string(position.x) + ", " + std::to_string(position.y) + ")";
}

void PrintLimits(const StageData& level) {
    std::cout << level.StepLimit << " moves, " << level.ColorCount << " colours, seed " << level.Seed << ", stars at "
              << level.StarScore[0] << ", " << level.StarScore[1] << " and " << level.StarScore[2] << "\n";
    if (level.version == 0) std::cout << "Converted from the old form\n";
    std::cout << "Targets:";
    // Count and colour of a target share a slot; slots with a count of 0 are unused and skipped.
    for (int slot = 0; slot < StageData::CollectSlots; ++slot)
        if (level.CollectCount[slot] > 0)
            std::cout << "  " << level.CollectCount[slot] << " " << NameOf(level.CollectColors[slot]);
    std::cout << "\n";
}

// Each cell takes two characters, its letter and its jelly mark, which is why the column figures
// are two apart and start after four characters, the width of the row's own heading. The heading
// is fixed text for nine columns and has to be changed together with BoardColumns.
void PrintGrid(const StageData& level) {
    std::set<const Symbol*> used;
    std::cout << "\n    0 1 2 3 4 5 6 7 8\n";
    for (int y = 0; y < BoardRows; ++y) {
        std::cout << "  " << y << " ";
        for (int x = 0; x < BoardColumns; ++x) {
            // Tested before the plain jelly, so a cell that carries both flags gets the double
            // mark.
            const bool isDouble = level.CheckFlag(x, y, GridFlag::JellyDouble);
            std::cout << LetterOf(level, x, y, used)
                      << (isDouble                                 ? '"'
                          : level.CheckFlag(x, y, GridFlag::Jelly) ? '\''
                                                                   : ' ');
        }
        std::cout << "\n";
    }
    // Jelly and belt are explained every time; the other symbols only if LetterOf met them while
    // the rows were printed, so this has to come after the loop.
    std::cout << "\n  ' jelly  \" double jelly  ~ belt";
    for (const Symbol* symbol : used)
        if (symbol->meaning != nullptr) std::cout << "  " << symbol->letter << " " << symbol->meaning;
    std::cout << "\n\n";
}

// One line a table that has entries: its name, and each cell with what stands there.
template <typename Map, typename Print>
void PrintTable(const char* name, const Map& table, const Print& print) {
    // A level without such entries gets no line at all, not even the name.
    if (table.Empty()) return;
    std::cout << name << ":";
    for (const auto& [cell, value] : table) std::cout << "  " << Describe(cell) << " " << print(value);
    std::cout << "\n";
}

// Prints what the grid can't show: the value behind a cell. The small functions turn each table's
// kind of value into text for PrintTable.
void PrintCells(const StageData& level) {
    const auto number = [](int value) { return std::to_string(value); };
    const auto color = [](TBlockColor value) { return std::string(NameOf(value)); };
    // The table's own cell is printed first and the portal's start after it, as in "(3, 0) from
    // (3, 8)". Belts are stored as portals too and share this.
    const auto link = [](const std::shared_ptr<Portal>& portal) { return "from " + Describe(portal->from.ToInt()); };
    // Takes a pointer to a list and joins its entries with slashes: 2, 0, 1 becomes "2/0/1". The
    // cast prints flags and enum values as plain numbers too.
    const auto numbers = [](const auto& list) {
        std::string text;
        for (const auto& entry : *list) text += (text.empty() ? "" : "/") + std::to_string(static_cast<int>(entry));
        return text;
    };
    PrintTable("Pieces", level.SpecialBlock, [](TSpecialBlock kind) { return Describe(kind); });
    PrintTable("Colours", level.ColorArray, color);
    PrintTable("Portals", level.PortalToMap, link);
    PrintTable("Belts", level.TransporterToMap, link);
    PrintTable("Big grids", level.BigGridsMap, number);
    PrintTable("Flowers", level.Flowers, numbers);
    PrintTable("Jet bottles", level.JetBottles, color);
    PrintTable("Treasure boxes", level.TreasureBoxes, number);
    PrintTable("Collect boxes", level.CollectBoxes, number);
    PrintTable("Fish births", level.FishBirths, number);
    PrintTable("Doors (open, turns open, turns closed)", level.RoundDoors, numbers);
    PrintTable("Ropes (0 up, 1 right, 2 down, 3 left)", level.Ropes, numbers);
    // May be null, when a level has no hidden blocks.
    if (level.HiddenBlocks)
        for (const HiddenBlock& block : level.HiddenBlocks->hiddenBlocks)
            std::cout << "Hidden block of " << block.size.x << " x " << block.size.y << " somewhere in "
                      << block.range.x << " x " << block.range.y << " from " << Describe(block.point.ToInt()) << "\n";
    // Columns, then cells, then the blocks of a cell: a cell can hold several, and all are listed
    // here while the grid has room for one letter. Hits are named only when above 0.
    for (const auto& column : level.specialBlockData->specialBlocks)
        for (const SpecialBlockData::CellList& cell : column)
            for (const std::unique_ptr<SpecialBlock>& block : cell)
                std::cout << SpecialBlockFactory::ClassName(block->GetSpecialType()) << " at "
                          << Describe(block->position.ToInt()) << (block->hp > 0 ? ", hits " : "")
                          << (block->hp > 0 ? std::to_string(block->hp) : "") << "\n";
}

// Prints what happens over time: births, drops, what special blocks make, and the colours drawn.
// Parts without entries print nothing.
void PrintSchedules(const StageData& level) {
    // Cells where the same kinds are born share a line.
    engine::OrderedMap<std::string, std::string> births;
    for (int cell = 0; cell < static_cast<int>(level.ExtendBirths.size()); ++cell) {
        // The vector is indexed by cell number, with a null entry where nothing is born.
        if (!level.ExtendBirths[cell]) continue;
        std::string kinds;
        // The joined names serve as the key, so two cells share a line only if they list the same
        // kinds in the same order.
        for (TSpecialBlock kind : *level.ExtendBirths[cell]) kinds += " " + Describe(kind);
        // The first cell with a given key creates an empty text, and later ones add to it.
        births[kinds] += " " + Describe(cell);
    }
    for (const auto& [kinds, cells] : births) std::cout << "Born:" << kinds << "  at" << cells << "\n";
    for (const auto& [kind, drop] : level.SpecialDrops) {
        // The count is shown as at least 1, so a stored 0 with a space of 5 reads "1 every 5
        // moves".
        std::cout << Describe(kind) << " drops: " << drop->initNum << " at first, never fewer than " << drop->minCount
                  << ", at most " << drop->maxCount << ", " << std::max(drop->spaceCount, 1) << " every "
                  << drop->dropSpace << " moves";
        for (const auto& [color, relation] : drop->relation)
            std::cout << "; " << NameOf(color) << ": after " << relation.destoryCount << " destroyed, below "
                      << relation.leftCount << " left";
        std::cout << "\n";
    }
    for (const auto& [kind, area] : level.SpecialAreaGenTypes)
        std::cout << Describe(kind) << " makes element " << area->elementType << ", action " << area->actionType
                  << ", range " << area->range << "\n";
    // Leaves the function, so anything printed for every level has to go above this.
    if (level.colorWeight.empty()) return;
    std::cout << "Colours are drawn from:";
    // A colour that stands in the list several times is printed as often, which shows its weight.
    for (TBlockColor color : level.colorWeight) std::cout << " " << NameOf(color);
    std::cout << "\n";
}

}  // namespace

// Returns 2 for wrong arguments and 1 for a file that can't be opened or read as a level. Printing
// starts only after the whole text has been read, so a bad file leaves nothing on the standard
// output.
int main(int argc, char** argv) {
    if (argc != 2) {
        std::cerr << "play-level FILE: prints a level file as a grid, with its limits, targets and schedules\n";
        return 2;
    }
    std::ifstream file(argv[1]);
    if (!file) {
        std::cerr << argv[1] << ": can't be opened\n";
        return 1;
    }
    // The empty braces make the iterator that marks the end of the stream; spaces and line breaks
    // are kept.
    const std::string text(std::istreambuf_iterator<char>(file), {});
    const std::unique_ptr<StageData> level = StageData::CreateStageData();
    try {
        level->ReadText(text);
    } catch (const std::exception& error) {
        std::cerr << argv[1] << ": " << error.what() << "\n";
        return 1;
    }
    PrintLimits(*level);
    PrintGrid(*level);
    PrintCells(*level);
    PrintSchedules(*level);
    return 0;
}
