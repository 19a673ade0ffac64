// The level editor's writer: the level's own values, and the pieces and obstacles as the board shows them.
#include "core/ConfigOperator.h"
#include "core/GlobalVars.h"
#include "core/TextValues.h"
#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "leveldata/CapsConfig.h"
#include "leveldata/LevelJson.h"
#include "leveldata/StageData.h"

namespace {

// A title with so many stages still has readers of the old counts, in so many of its stages.
constexpr int StagesWithOldCounts = 480;

// Ties a key of the old form to a drop kind and, by a member pointer, to the config field that
// holds its number, so one loop in WriteLimits can serve all rows.
struct OldCount {
    const char* key;
    TSpecialBlock kind;
    int SpecialEditorDropConfig::*field;
};
constexpr std::array CountsOfKinds{
    OldCount{"WenXiangCount", TSpecialBlock::WenXiang, &SpecialEditorDropConfig::minCount},
    OldCount{"VirusMinCount", TSpecialBlock::Virus, &SpecialEditorDropConfig::minCount},
    OldCount{"FissionVirusMinCount", TSpecialBlock::FissionVirus, &SpecialEditorDropConfig::minCount},
    OldCount{"SuperVirusMinCount", TSpecialBlock::SuperVirus, &SpecialEditorDropConfig::minCount},
    OldCount{"BeeCount", TSpecialBlock::Bee, &SpecialEditorDropConfig::minCount},
    OldCount{"NutInitCount", TSpecialBlock::Nut, &SpecialEditorDropConfig::initNum},
    OldCount{"NutMaxCount", TSpecialBlock::Nut, &SpecialEditorDropConfig::maxCount},
    OldCount{"NutMinCount", TSpecialBlock::Nut, &SpecialEditorDropConfig::minCount},
    OldCount{"NutStep", TSpecialBlock::Nut, &SpecialEditorDropConfig::dropSpace},
    OldCount{"TimeBombMinCount", TSpecialBlock::TimeBomb, &SpecialEditorDropConfig::minCount},
    OldCount{"TimeBombCreateSpace", TSpecialBlock::TimeBomb, &SpecialEditorDropConfig::dropSpace},
    OldCount{"GenRandBoxInterval", TSpecialBlock::RandomBox, &SpecialEditorDropConfig::dropSpace},
    OldCount{"GenRandBoxMinCount", TSpecialBlock::RandomBox, &SpecialEditorDropConfig::minCount},
    OldCount{"TimeBombInitCount", TSpecialBlock::TimeBomb, &SpecialEditorDropConfig::initNum},
};

// A list of numbers, each followed by a comma.
class NumberList {
public:
    template <typename... Numbers>
    void Add(Numbers... numbers) {
        ((m_text += std::to_string(static_cast<int64_t>(numbers)) + ","), ...);
    }
    template <typename List>
    void AddAll(const List& numbers) {
        for (const auto& number : numbers) Add(number);
    }
    operator const std::string&() const { return m_text; }

private:
    std::string m_text;
};

// One record after another, with '|' between them.
class RecordList {
public:
    void Add(const std::string& record) {
        // A flag is used instead of a test for empty text, so that an empty first record still
        // gets its separator: "" and then "a" give "|a".
        if (!m_isFirst) m_text += "|";
        m_isFirst = false;
        m_text += record;
    }
    operator const std::string&() const { return m_text; }

private:
    std::string m_text;
    bool m_isFirst = true;
};

std::string DropRecord(TSpecialBlock kind, const SpecialEditorDropConfig& config) {
    NumberList numbers;
    numbers.Add(kind, config.initNum, config.minCount, config.maxCount, config.dropSpace, config.spaceCount);
    std::string relations;
    for (const auto& [color, relation] : config.relation) {
        // A relation of colour 1 with the counts 4 and 2 becomes 1/4/2, and a further one follows
        // after '#'.
        if (!relations.empty()) relations += "#";
        relations += std::to_string(ToNumber(color)) + "/" + std::to_string(relation.destoryCount) + "/" +
                     std::to_string(relation.leftCount);
    }
    // The numbers end with a comma, so the relations keep their place even when there are none:
    // the values 1, 2, 5, 3, 0 after the kind k give "k,1,2,5,3,0,,0,0,".
    return static_cast<const std::string&>(numbers) + relations + ",0,0,";
}

bool Contains(const std::vector<int>& cells, int cell) {
    return std::ranges::find(cells, cell) != cells.end();
}

// Goes column by column, so lists built through it are ordered by x first, whereas WriteCells and
// WritePieces go row by row. The action gets the cell's key besides its coordinates.
template <typename Action>
void ForCells(const StageData& level, GridFlag flag, const Action& action) {
    for (int x = 0; x < BoardColumns; ++x)
        for (int y = 0; y < BoardRows; ++y)
            if (level.CheckFlag(x, y, flag)) action(x, y, Position::ToInt(x, y));
}

}  // namespace

// Gathers the level's values and the board's state in a new ConfigOperator, which replaces _config
// only at the end. An exception on the way, such as the one for a flower with too few colours,
// leaves the former _config in place. WriteObstacles is the one step that also changes the level's
// own tables.
void StageData::WriteItems(const EditedBoard& board) {
    auto file = std::make_unique<ConfigOperator>(fileName);
    WriteLimits(*file);
    WriteCells(*file);
    WritePieces(*file, board);
    WriteObstacles(*file, board);
    WriteSchedules(*file);
    _config = std::move(file);
}

void StageData::SaveStageData(int levelNum, bool isRiddle, const EditedBoard& board) {
    WriteItems(board);
    // FileText reads _config, so WriteItems has to run first. The old text is read while FileText
    // builds the new one, before Save is called.
    _config->Save(FileText());
    engine::Log::Info("Level " + std::to_string(levelNum) + " Saved");
}

// The first line of a level's file tells what it is about, and stays. What is 0 without being there isn't added.
std::string StageData::FileText() const {
    std::string text;
    // A file that isn't found counts as empty text: there is then no first line to keep and no key
    // that would let a 0 through.
    const std::string old = ConfigOperator(fileName).FindText().value_or("");
    ConfigOperator before;
    before.Read(old, true);
    if (const auto lines = ConfigOperator::SplitLines(old); !lines.empty() && lines[0].starts_with("//"))
        text = std::string(lines[0]) + "\n";
    // An empty value is left out even if the old text had its key, so a list that has become empty
    // loses its line. A Seed of 0 is written only if the old text had a Seed.
    for (const auto& [key, item] : _config->Items())
        if (!item.Value.empty() && (item.Value != "0" || before.Items().Contains(key)))
            text += key + "\t" + item.Value + "\n";
    return text;
}

void StageData::WriteLimits(ConfigOperator& file) const {
    const auto write = [&](const char* key, int number) { file.Write(key, std::to_string(number)); };
    write("version", version);
    write("StepLimit", StepLimit);
    write("ColorCount", ColorCount);
    write("TimeBombCountDown", TimeBombCountDown);
    if (GlobalVars::CurStageNum <= StagesWithOldCounts && CapsConfig::TotalStageCount == StagesWithOldCounts)
        for (const OldCount& count : CountsOfKinds) {
            const SpecialEditorDropConfig* config = GetSpecialDrop(count.kind);
            // A kind without a config writes 0 instead of being skipped. If the old text had the
            // key, FileText keeps that 0, and the old count doesn't linger.
            write(count.key, config == nullptr ? 0 : config->*count.field);
        }
    // The table above may have written this key from the Bee config, so a MinBeeCount of 0 is held
    // back rather than set against it.
    if (MinBeeCount > 0) write("BeeCount", MinBeeCount);
    write("RandItemID", RandItemID);
    write("StoryStage", IsStoryStage);
    file.Write("StoryStage_Name", StoryName);
    file.Write("StoryStage_Discribe", StoryDiscribe);
    write("StoryStage_CoinToUnlock", NeedCoinsToUnlock);
    write("StoryStage_StarToUnlock", NeedStarToUnlock);
    write("UseColorArray", UseColorArray);
    write("DisableFTUE", DisableFTUE);
    write("Seed", Seed);
    write("NewFormat", 1);
    const auto writeAll = [&](const char* key, const auto& numbers) {
        NumberList list;
        list.AddAll(numbers);
        file.Write(key, list);
    };
    writeAll("StarScore", StarScore);
    writeAll("CollectColors", CollectColors);
    writeAll("CollectSpecial", CollectSpecial);
    writeAll("CollectCount", CollectCount);
}

void StageData::WriteCells(ConfigOperator& file) const {
    NumberList cells;
    // Row by row: cell (x, y) is entry y * BoardColumns + x, counted from 0. The list carries no
    // keys, so this order is its only link to the board.
    for (int y = 0; y < BoardRows; ++y)
        for (int x = 0; x < BoardColumns; ++x) cells.Add(GridData[x][y]);
    file.Write("GridDataArray", cells);

    const auto writeLinks = [&](const char* key, const CellMap<std::shared_ptr<Portal>>& links) {
        NumberList list;
        // Each link takes five numbers. The key of the table isn't written, since both ends are in
        // the record, and the table keyed by the start isn't either, as it lists the same links.
        for (const auto& [cell, link] : links) list.Add(link->from.x, link->from.y, link->to.x, link->to.y, link->flag);
        file.Write(key, list);
    };
    writeLinks("PortalArray", PortalToMap);
    writeLinks("TransporterArray", TransporterToMap);
    NumberList grids;
    for (const auto& [cell, grid] : BigGridsMap) grids.Add(cell, grid);
    file.Write("BigGridsArray", grids);
}

void StageData::WritePieces(ConfigOperator& file, const EditedBoard& board) const {
    NumberList specials;
    NumberList colors;
    NumberList numbers;
    for (int y = 0; y < BoardRows; ++y)
        for (int x = 0; x < BoardColumns; ++x) {
            const std::optional<EditedBoard::Piece> piece = board.PieceAt(x, y);
            if (!piece) continue;
            const bool isVirus =
                piece->special == TSpecialBlock::Virus || piece->special == TSpecialBlock::FissionVirus;
            // For these two kinds the saved colour is written in place of the piece's present one.
            colors.Add(x, y, isVirus ? piece->savedColor : piece->color);
            // An ordinary piece is told by its colour alone and appears in neither of the other
            // two lists.
            if (piece->special == TSpecialBlock::Normal) continue;
            numbers.Add(x, y, piece->countDown);
            // Where the drops have placed a nut, they do so in every game.
            const int cell = Position::ToInt(x, y);
            // A nut counts as dropped by chance if the level has no nut set for that cell or the
            // cell is listed in NutsByChance. It is left out of SpecialArray only; its colour and
            // number have already been added.
            const bool isChance = piece->special == TSpecialBlock::Nut &&
                                  (SpecialBlock.GetOr(cell) != TSpecialBlock::Nut || Contains(NutsByChance, cell));
            if (!isChance) specials.Add(x, y, piece->special);
        }
    file.Write("SpecialArray", specials);
    // The colours are gathered in any case but given only when the level uses them. Otherwise the
    // value is empty, and FileText drops the key.
    file.Write("ColorArray", UseColorArray > 0 ? colors : NumberList());
    file.Write("SpecialNumArray", numbers);
}

void StageData::WriteObstacles(ConfigOperator& file, const EditedBoard& board) {
    file.Write("RandBoxConfig", RandBoxConfig ? Join(*RandBoxConfig, ",") : "");

    // The new tables replace the old ones at the end, since the board may answer from the level itself.
    NumberList flowers;
    CellMap<SharedList<TBlockColor>> newFlowers;
    if (UseColorArray > 0)
        ForCells(*this, GridFlag::Flower, [&](int x, int y, int cell) {
            std::vector<TBlockColor> colors = board.CellAt(x, y).flowerColors;
            // The record takes exactly three colours, while the new table keeps the whole list.
            // Throwing here is harmless to the level's tables, as none has been replaced yet.
            if (colors.size() < 3) throw engine::Error("a flower has too few colours: " + std::to_string(cell));
            flowers.Add(cell, colors[0], colors[1], colors[2]);
            newFlowers.Add(cell, std::make_shared<std::vector<TBlockColor>>(std::move(colors)));
        });
    file.Write("Flowers", flowers);

    NumberList bottles;
    CellMap<TBlockColor> newBottles;
    // The colour goes into the new table and the text in one step, so that the two agree.
    ForCells(*this, GridFlag::JetBottle,
             [&](int x, int y, int cell) { bottles.Add(cell, newBottles.Add(cell, board.CellAt(x, y).color)); });
    file.Write("JetBottle", bottles);

    // Writes the board's hit points for the cells with the flag and returns them as a table, which
    // the caller holds back until the board is no longer asked.
    const auto writeHitPoints = [&](const char* key, GridFlag flag) {
        NumberList list;
        CellMap<int> hitPoints;
        ForCells(*this, flag,
                 [&](int x, int y, int cell) { list.Add(cell, hitPoints.Add(cell, board.CellAt(x, y).hp)); });
        file.Write(key, list);
        return hitPoints;
    };
    CellMap<int> newTreasures = writeHitPoints("TreasureBox", GridFlag::TreasureBox);
    NumberList boxes;
    // Unlike the treasure boxes, these hit points come from the level and not from the board. An
    // entry whose cell has lost its flag is left out of the text but stays in CollectBoxes.
    for (const auto& [cell, hitPoints] : CollectBoxes) {
        const Position position = Position::CreatePosition(cell);
        if (CheckFlag(position.x, position.y, GridFlag::CollectBox)) boxes.Add(cell, hitPoints);
    }
    file.Write("CollectBoxes", boxes);
    CellMap<int> newFishBirths = writeHitPoints("FishBirth", GridFlag::FishBirth);

    NumberList doors;
    NumberList turns;
    CellMap<SharedList<int>> newDoors;
    CellMap<SharedList<int>> newTurns;
    const auto list = [](std::initializer_list<int> numbers) { return std::make_shared<std::vector<int>>(numbers); };
    ForCells(*this, GridFlag::RoundDoor, [&](int x, int y, int cell) {
        const EditedBoard::Cell state = board.CellAt(x, y);
        // A door is split over two records with the same cell: its open state with the two round
        // lengths here, and its current round, filled up with two zeros, in the other.
        newDoors.Add(cell, list({state.doorOpen, state.doorOpenRound, state.doorCloseRound}));
        newTurns.Add(cell, list({state.doorRound, 0, 0}));
        doors.Add(cell, state.doorOpen, state.doorOpenRound, state.doorCloseRound);
        turns.Add(cell, state.doorRound, 0, 0);
    });
    file.Write("DoorDatas", doors);
    file.Write("DoorDatasExtra", turns);

    // Without the colour array no flowers were gathered, so the level keeps its table rather than
    // getting an empty one.
    if (UseColorArray > 0) Flowers = std::move(newFlowers);
    JetBottles = std::move(newBottles);
    TreasureBoxes = std::move(newTreasures);
    FishBirths = std::move(newFishBirths);
    // The names cross over: RoundDoors holds what is written as DoorDatas, and DoorsData what is
    // written as DoorDatasExtra.
    RoundDoors = std::move(newDoors);
    DoorsData = std::move(newTurns);
}

void StageData::WriteSchedules(ConfigOperator& file) const {
    RecordList ropes;
    // A record starts with its cell, and the sides follow. The pointer isn't tested, so an entry
    // must have its list.
    for (const auto& [cell, sides] : Ropes) ropes.Add(std::to_string(cell) + "," + Join(*sides, ","));
    file.Write("Ropes", ropes);

    RecordList births;
    // Cells without a list are passed over; the key at the head of a record tells which cell it
    // belongs to.
    for (size_t cell = 0; cell < ExtendBirths.size(); ++cell)
        if (ExtendBirths[cell]) births.Add(std::to_string(cell) + "," + Join(*ExtendBirths[cell], ","));
    file.Write("ExtendBirth", births);

    RecordList drops;
    for (const auto& [kind, config] : SpecialDrops) drops.Add(DropRecord(kind, *config));
    file.Write("SpecialDrops", drops);

    RecordList areas;
    for (const auto& [kind, config] : SpecialAreaGenTypes) {
        NumberList numbers;
        // The record has seven numbers, and the last three are fixed at 0.
        numbers.Add(kind, config->elementType, config->actionType, config->range, 0, 0, 0);
        areas.Add(numbers);
    }
    file.Write("SpecialAreaGenTypes", areas);

    // A level without hidden blocks writes an empty value, which FileText then leaves out.
    file.Write("HiddenBlocks", HiddenBlocks ? LevelJson::Write(*HiddenBlocks) : "");
    file.Write("specialBlockData",
               specialBlockData && !specialBlockData->IsEmpty() ? LevelJson::Write(*specialBlockData) : "");
    // This return skips the rest of the method, so anything that must be written without colour
    // weights has to come before it.
    if (colorWeight.empty()) return;
    NumberList weights;
    weights.AddAll(colorWeight);
    file.Write("ColorWeight", weights);
}
