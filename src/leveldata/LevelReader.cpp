/*
 * Parses the text items of a level file into StageData, one group of keys per step. Small helpers
 * split an item into numbers, groups or records; the steps then check cells and enum numbers
 * before storing them. Later steps lean on earlier ones through the level itself: the version and
 * colour switch come from the limits, and births and special blocks need the finished grid. An
 * exception that leaves Read ends it midway, with the level only partly filled.
 */
#include "leveldata/LevelReader.h"

#include "core/ConfigOperator.h"
#include "core/PurchasedItem.h"
#include "core/TextValues.h"
#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "leveldata/LevelJson.h"

namespace {

// Pairs a key with a pointer to the field it fills, so that one loop can read a whole table. A new
// plain number needs only a new row.
struct NumberKey {
    const char* key;
    int StageData::*field;
};

// Read for files of every version. Key and field names may differ, as with BeeCount, which fills
// MinBeeCount.
constexpr std::array Limits{
    NumberKey{"version", &StageData::version},         NumberKey{"StepLimit", &StageData::StepLimit},
    NumberKey{"ColorCount", &StageData::ColorCount},   NumberKey{"TimeBombCountDown", &StageData::TimeBombCountDown},
    NumberKey{"RandItemID", &StageData::RandItemID},   NumberKey{"UseColorArray", &StageData::UseColorArray},
    NumberKey{"DisableFTUE", &StageData::DisableFTUE}, NumberKey{"Seed", &StageData::Seed},
    NumberKey{"BeeCount", &StageData::MinBeeCount},
};

// Only files of the old form have these.
constexpr std::array OldCounts{
    NumberKey{"WenXiangCount", &StageData::WenXiangCount},
    NumberKey{"VirusMinCount", &StageData::VirusMinCount},
    NumberKey{"FissionVirusMinCount", &StageData::FissionVirusMinCount},
    NumberKey{"SuperVirusMinCount", &StageData::SuperVirusMinCount},
    NumberKey{"NutInitCount", &StageData::NutInitCount},
    NumberKey{"NutMaxCount", &StageData::NutMaxCount},
    NumberKey{"NutMinCount", &StageData::NutMinCount},
    NumberKey{"NutStep", &StageData::NutStep},
    NumberKey{"StoryStage", &StageData::IsStoryStage},
    NumberKey{"TimeBombMinCount", &StageData::TimeBombMinCount},
    NumberKey{"TimeBombCreateSpace", &StageData::TimeBombCreateSpace},
    NumberKey{"TimeBombInitCount", &StageData::TimeBombInitCount},
    NumberKey{"GenRandBoxInterval", &StageData::GenRandBoxInterval},
    NumberKey{"GenRandBoxMinCount", &StageData::GenRandBoxMinCount},
};

// The numbers of a file index tables, so a number that is no member must not pass.
template <typename Enum>
bool IsMember(int number) {
    // Count is the first number that is too high. The two block enums end in a marker that is no
    // member itself, while EDir_LeftUp is a real direction, hence the + 1. Any further enum would
    // fall into the direction case, so it needs a branch of its own here.
    constexpr int Count = std::is_same_v<Enum, TBlockColor>     ? ToNumber(TBlockColor::MaxCount)
                          : std::is_same_v<Enum, TSpecialBlock> ? ToNumber(TSpecialBlock::Max)
                                                                : ToNumber(TDirection::EDir_LeftUp) + 1;
    return number >= 0 && number < Count;
}

// For numbers that must be right: a bad one ends the read. ReadDrops and ReadAreaGenTypes call
// IsMember directly instead, to pass over a record of an unknown kind.
template <typename Enum>
Enum ToMember(const char* key, int number) {
    if (!IsMember<Enum>(number))
        throw engine::Error(std::string(key) + " has no meaning for " + std::to_string(number));
    return static_cast<Enum>(number);
}

// `first` skips leading numbers that are not members. For the entry 34, 1, 2 a `first` of 1 leaves
// out the cell 34 and converts 1 and 2.
template <typename Enum>
std::vector<Enum> ToMembers(const char* key, const std::vector<int>& numbers, size_t first) {
    std::vector<Enum> members;
    for (size_t i = first; i < numbers.size(); ++i) members.push_back(ToMember<Enum>(key, numbers[i]));
    return members;
}

}  // namespace

LevelReader::LevelReader(StageData& level, const ConfigOperator& file, int levelNum)
    : m_level(level), m_file(file), m_levelNum(levelNum) {}

// The order is fixed by what the steps read from the level. ReadLimits sets UseColorArray, which
// ReadPieces and ReadObstacles test; ReadCells fills GridData, which ReadRopesAndBirths and
// ReadBlocks look into. The two calls at the end work on the level once all its tables are filled.
void LevelReader::Read() {
    ReadLimits();
    ReadTargets();
    ReadCells();
    ReadPieces();
    ReadObstacles();
    ReadRopesAndBirths();
    ReadDrops();
    ReadAreaGenTypes();
    ReadBlocks();
    m_level.RefreshJellyCount();
    m_level.CompatibleOldStage();
}

void LevelReader::ReadLimits() {
    for (const NumberKey& limit : Limits) m_level.*limit.field = Number(limit.key);
    // Works only after the loop above, which has just read the version. In files of other versions
    // these fields keep the values the level was made with.
    if (m_level.version == 0)
        for (const NumberKey& count : OldCounts) m_level.*count.field = Number(count.key);
    // Must follow the old counts, since IsStoryStage is one of them.
    ReadStory();
    // Replaced before the range test, so 0 is a valid way to ask for the default. Both ends of the
    // range below are allowed.
    if (m_level.ColorCount == 0) m_level.ColorCount = StageData::DefaultColorCount;
    if (m_level.ColorCount < StageData::FewestColors || m_level.ColorCount > StageData::DefaultColorCount)
        throw engine::Error("a level can't have " + std::to_string(m_level.ColorCount) + " colours");
    if (m_level.RandItemID < 0 || m_level.RandItemID > PurchasedItemCount)
        throw engine::Error("no item has the number " + std::to_string(m_level.RandItemID));
}

void LevelReader::ReadStory() {
    if (m_level.IsStoryStage == 1) {
        m_level.NeedStarToUnlock = Number("StoryStage_StarToUnlock");
        m_level.NeedCoinsToUnlock = Number("StoryStage_CoinToUnlock");
    }
    // Level 1 gets its name and description even if it is no story stage, but then without the
    // star and coin numbers.
    if (m_level.IsStoryStage == 1 || m_levelNum == 1) {
        m_level.StoryName = Text("StoryStage_Name");
        m_level.StoryDiscribe = Text("StoryStage_Discribe");
    }
}

void LevelReader::ReadTargets() {
    // Throws if there are fewer scores than the level has slots, so the copy fills all of them.
    const std::vector<int> stars = FirstNumbers("StarScore", m_level.StarScore.size());
    std::copy(stars.begin(), stars.end(), m_level.StarScore.begin());

    // Fills a fixed array from one key. A blank item leaves the slots as they are; otherwise there
    // must be a number for each slot, and surplus ones are ignored. The slot type decides at
    // compile time whether numbers are checked as enum members or stored as they are.
    const auto read = [this](const char* key, auto& slots) {
        using Slot = typename std::decay_t<decltype(slots)>::value_type;
        if (Text(key).empty()) return;
        const std::vector<int> numbers = FirstNumbers(key, slots.size());
        for (size_t slot = 0; slot < slots.size(); ++slot) {
            if constexpr (std::is_enum_v<Slot>)
                slots[slot] = ToMember<Slot>(key, numbers[slot]);
            else
                slots[slot] = numbers[slot];
        }
    };
    read("CollectCount", m_level.CollectCount);
    read("CollectColors", m_level.CollectColors);
    read("CollectSpecial", m_level.CollectSpecial);
    // Comes after the three collect lists, so that it finds them filled.
    m_level.CountNutTargets();
}

void LevelReader::ReadCells() {
    // Kept in a local because the pieces from Split are views into this string; splitting a
    // temporary would leave them dangling. The same holds wherever the text is split below.
    const std::string text = Text("GridDataArray");
    const std::vector<std::string_view> cells = Split(text, ",", Pieces::All);
    // 9 x 9 makes 81 pieces; further ones are ignored.
    if (cells.size() < BoardColumns * BoardRows) throw engine::Error("the level has too few cells");
    bool hasCell = false;
    for (int y = 0; y < BoardRows; ++y)
        for (int x = 0; x < BoardColumns; ++x) {
            // The file runs row by row, so cell (2, 1) is piece 2 + 9 * 1 = 11. This is not the
            // packed key of Position, which is 12 for the same cell, and GridData itself is
            // indexed by column first.
            m_level.GridData[x][y] = ReadInt64(cells[x + BoardColumns * y]);
            hasCell = hasCell || m_level.GridData[x][y] != 0;
        }
    // ReadBlocks depends on this: its search for the last row used would run off the grid if every
    // cell were 0.
    if (!hasCell) throw engine::Error("the level has no cells");
    m_level.CalcChocoCount();
    m_level.CalcStoneCount();

    ReadLinks("PortalArray", m_level.PortalToMap, m_level.PortalFromMap);
    ReadLinks("TransporterArray", m_level.TransporterToMap, m_level.TransporterFromMap);
    for (const std::vector<int>& grid : Groups("BigGridsArray", 2))
        if (IsCell("BigGridsArray", grid[0])) m_level.BigGridsMap.Add(grid[0], grid[1]);
}

void LevelReader::ReadLinks(const char* key, StageData::CellMap<std::shared_ptr<Portal>>& to,
                            StageData::CellMap<std::shared_ptr<Portal>>& from) {
    // Each group is from x, from y, to x, to y and the flag. Both maps hold the same Portal
    // object, so a change made through one shows in the other. A link is dropped whole if either
    // end is off the board.
    for (const std::vector<int>& link : Groups(key, 5)) {
        auto portal = std::make_shared<Portal>(Position(link[0], link[1]), Position(link[2], link[3]), link[4]);
        if (!IsCell(key, portal->from) || !IsCell(key, portal->to)) continue;
        to.Add(portal->to.ToInt(), portal);
        from.Add(portal->from.ToInt(), portal);
    }
}

void LevelReader::ReadPieces() {
    for (const std::vector<int>& piece : Groups("SpecialArray", 3)) {
        const Position cell(piece[0], piece[1]);
        // Checked before the cell, so an unknown kind throws even where its entry would have been
        // left out for lying off the board.
        const auto special = ToMember<TSpecialBlock>("SpecialArray", piece[2]);
        if (!IsCell("SpecialArray", cell)) continue;
        m_level.SpecialBlock.Add(cell.ToInt(), special);
        // Counts only boxes on the board, since the others were passed over above.
        if (special == TSpecialBlock::RandomBox) ++m_level.RandBoxCount;
    }
    for (const std::vector<int>& piece : Groups("SpecialNumArray", 3)) {
        const Position cell(piece[0], piece[1]);
        if (IsCell("SpecialNumArray", cell)) m_level.SpecialBlockNum.Add(cell.ToInt(), piece[2]);
    }
    // Without this switch the colours of single cells are not read at all; the same switch guards
    // Flowers in ReadObstacles.
    if (m_level.UseColorArray < 1) return;
    for (const std::vector<int>& piece : Groups("ColorArray", 3)) {
        const Position cell(piece[0], piece[1]);
        const auto color = ToMember<TBlockColor>("ColorArray", piece[2]);
        if (IsCell("ColorArray", cell)) m_level.ColorArray.Add(cell.ToInt(), color);
    }
}

void LevelReader::ReadObstacles() {
    if (const std::string boxes = Text("RandBoxConfig"); !boxes.empty())
        m_level.RandBoxConfig = ReadInts(boxes, ",", Pieces::All);
    // A group is a packed cell and three colours: 34, 1, 2, 3 puts the colours 1, 2 and 3 on cell
    // (4, 3).
    if (m_level.UseColorArray >= 1)
        for (const std::vector<int>& flower : WholeGroups("Flowers", 4))
            if (IsCell("Flowers", flower[0]))
                m_level.Flowers.Add(flower[0], std::make_shared<std::vector<TBlockColor>>(
                                                   ToMembers<TBlockColor>("Flowers", flower, 1)));
    for (const std::vector<int>& bottle : WholeGroups("JetBottle", 2))
        if (IsCell("JetBottle", bottle[0]))
            m_level.JetBottles.Add(bottle[0], ToMember<TBlockColor>("JetBottle", bottle[1]));
    ReadCellNumbers("TreasureBox", m_level.TreasureBoxes);
    ReadCellNumbers("CollectBoxes", m_level.CollectBoxes);
    ReadCellNumbers("FishBirth", m_level.FishBirths);
    ReadDoors("DoorDatas", m_level.RoundDoors);
    ReadDoors("DoorDatasExtra", m_level.DoorsData);
}

void LevelReader::ReadCellNumbers(const char* key, StageData::CellMap<int>& numbers) {
    for (const std::vector<int>& entry : WholeGroups(key, 2))
        if (IsCell(key, entry[0])) numbers.Add(entry[0], entry[1]);
}

void LevelReader::ReadDoors(const char* key, StageData::CellMap<StageData::SharedList<int>>& doors) {
    // The first number is the cell; the other three are stored unchecked, in the file's order.
    for (const std::vector<int>& door : WholeGroups(key, 4))
        if (IsCell(key, door[0])) doors.Add(door[0], std::make_shared<std::vector<int>>(door.begin() + 1, door.end()));
}

void LevelReader::ReadRopesAndBirths() {
    // A record is a packed cell and then as many directions as it likes. Records gives no empty
    // ones, so `rope[0]` is there without a test.
    for (const std::vector<int>& rope : Records("Ropes")) {
        if (!IsCell("Ropes", rope[0])) continue;
        // The first rope of a cell stands, and later ones are logged and dropped before their
        // directions are looked at.
        if (m_level.Ropes.Contains(rope[0])) {
            LogLeftOut("Ropes", Position::CreatePosition(rope[0]), "a cell twice");
            continue;
        }
        m_level.Ropes.Add(rope[0], std::make_shared<std::vector<TDirection>>(ToMembers<TDirection>("Ropes", rope, 1)));
    }
    for (const std::vector<int>& birth : Records("ExtendBirth")) {
        if (!IsCell("ExtendBirth", birth[0])) continue;
        const Position cell = Position::CreatePosition(birth[0]);
        // IsCell must have passed by now, because the cell is used as an index into the grid.
        if (m_level.GridData[cell.x][cell.y] == 0) {
            LogLeftOut("ExtendBirth", cell, "a hole");
            continue;
        }
        // Unlike ropes, a later record for the same cell replaces the earlier one. The entry is
        // made even if the record names only the cell; it then holds no list, which is not the
        // same as an empty list.
        auto& kinds = m_level.ExtendBirths[birth[0]];
        kinds.reset();
        if (birth.size() > 1) kinds = ToMembers<TSpecialBlock>("ExtendBirth", birth, 1);
    }
}

void LevelReader::ReadDrops() {
    const std::string text = Text("SpecialDrops");
    for (std::string_view record : Split(text, "|", Pieces::Filled)) {
        const std::vector<std::string_view> fields = Split(record, ",", Pieces::Filled);
        if (fields.size() < 7) throw engine::Error("a record of SpecialDrops is too short");
        const int kind = ReadInt(fields[0]);
        // A record of an unknown kind is skipped before its other fields are parsed, so errors in
        // them don't matter.
        if (!IsMember<TSpecialBlock>(kind)) continue;

        auto config = std::make_shared<SpecialEditorDropConfig>();
        // The file's order is initial, minimum, maximum, drop space, space count. The struct
        // declares its fields in another order, so they are set by name and not by an initializer
        // list.
        config->initNum = ReadInt(fields[1]);
        config->minCount = ReadInt(fields[2]);
        config->maxCount = ReadInt(fields[3]);
        config->dropSpace = ReadInt(fields[4]);
        config->spaceCount = ReadInt(fields[5]);
        // A single character stands for no relations.
        if (fields[6].size() >= 2)
            for (std::string_view relation : Split(fields[6], "#", Pieces::Filled)) {
                // A relation is colour/destroyed/left: "2/10/5#3/0/4" gives colour 2 the counts 10
                // and 5, and colour 3 the counts 0 and 4. Numbers after the third are ignored.
                const std::vector<int> numbers = ReadInts(relation, "/", Pieces::Filled);
                if (numbers.size() < 3) throw engine::Error("a relation of SpecialDrops is too short");
                config->relation.Add(ToMember<TBlockColor>("SpecialDrops", numbers[0]), {numbers[1], numbers[2]});
            }
        // The first record of a kind wins. As the test comes last, a broken duplicate still throws
        // while it is parsed.
        if (!m_level.SpecialDrops.Contains(static_cast<TSpecialBlock>(kind)))
            m_level.SpecialDrops.Add(static_cast<TSpecialBlock>(kind), std::move(config));
    }
}

void LevelReader::ReadAreaGenTypes() {
    for (const std::vector<int>& record : Records("SpecialAreaGenTypes")) {
        if (record.size() < 4) throw engine::Error("a record of SpecialAreaGenTypes is too short");
        const auto kind = static_cast<TSpecialBlock>(record[0]);
        // The cast above is unchecked, but `kind` is looked up only after its number has passed
        // IsMember. Unknown kinds and repeats are skipped without a log line.
        if (!IsMember<TSpecialBlock>(record[0]) || m_level.SpecialAreaGenTypes.Contains(kind)) continue;
        m_level.SpecialAreaGenTypes.Add(
            kind, std::make_shared<AreaGenConfig>(AreaGenConfig{record[1], record[2], record[3]}));
    }
}

void LevelReader::ReadBlocks() {
    // An error in the hidden blocks is not caught here and ends the read, unlike one in the
    // special blocks below.
    if (const std::string hidden = Text("HiddenBlocks"); !hidden.empty())
        m_level.HiddenBlocks = std::make_unique<HiddenBlockData>(LevelJson::ReadHiddenBlocks(hidden));

    // Set first, so the level has an empty set of special blocks when the item is blank or can't
    // be read. The assignment in the try block happens only once the read has succeeded, so an
    // exception leaves this one in place.
    m_level.specialBlockData = std::make_unique<SpecialBlockData>();
    if (const std::string special = Text("specialBlockData"); !special.empty()) {
        int lastRow = BoardRows - 1;
        // Moves up from the bottom while every column has 0 in that row. If rows 7 and 8 are all
        // 0, `lastRow` becomes 6, and scroll papers are cut there. It stops in time because
        // ReadCells refuses a grid without cells.
        const auto isHole = [&](const auto& column) { return column[lastRow] == 0; };
        while (std::all_of(m_level.GridData.begin(), m_level.GridData.end(), isHole)) --lastRow;
        try {
            m_level.specialBlockData = LevelJson::ReadSpecialBlocks(special, lastRow);
        } catch (const std::exception& error) {
            // The message says that reading the special block data failed. The level goes on
            // without those blocks.
            engine::Log::Error(std::string("读取特殊块数据失败：") + error.what());
        }
    }

    ReadColorWeight();
}

void LevelReader::ReadColorWeight() {
    m_level.colorWeight = ToMembers<TBlockColor>("ColorWeight", ReadInts(Text("ColorWeight"), ",", Pieces::Filled), 0);
    // The vector keeps order and repeats; the set is there to count distinct colours. The list 1,
    // 1, 2 has three entries but only two colours. An empty list is accepted.
    const std::set<TBlockColor> colors(m_level.colorWeight.begin(), m_level.colorWeight.end());
    if (!colors.empty() && colors.size() < StageData::FewestColors)
        throw engine::Error("ColorWeight has too few colours");
}

int LevelReader::Number(const char* key) const {
    return m_file.GetIntValue(key);
}
std::string LevelReader::Text(const char* key) const {
    return m_file.GetStringValue(key);
}

std::vector<int> LevelReader::FirstNumbers(const char* key, size_t count) const {
    const std::string text = Text(key);
    const std::vector<std::string_view> pieces = Split(text, ",", Pieces::All);
    if (pieces.size() < count) throw engine::Error(std::string(key) + " has too few numbers");
    std::vector<int> numbers;
    // Only the first `count` pieces are parsed, so whatever follows them is not checked.
    for (size_t i = 0; i < count; ++i) numbers.push_back(ReadInt(pieces[i]));
    return numbers;
}

std::vector<std::vector<int>> LevelReader::Groups(const char* key, size_t size) const {
    const std::string text = Text(key);
    const std::vector<std::string_view> pieces = Split(text, ",", Pieces::All);
    std::vector<std::vector<int>> groups;
    // Seven pieces in groups of 3 give two groups, and the seventh piece is never parsed. `size`
    // must not be 0, or the loop would not end.
    for (size_t first = 0; first + size <= pieces.size(); first += size) {
        std::vector<int>& group = groups.emplace_back();
        for (size_t i = first; i < first + size; ++i) group.push_back(ReadInt(pieces[i]));
    }
    return groups;
}

std::vector<std::vector<int>> LevelReader::WholeGroups(const char* key, size_t size) const {
    const std::vector<int> numbers = ReadInts(Text(key), ",", Pieces::Filled);
    // Seven numbers in groups of 3 throw here, where Groups would drop the last. An empty list
    // passes and gives no groups. `size` is a divisor and must not be 0.
    if (numbers.size() % size != 0) throw engine::Error(std::string(key) + " ends in the midst of an entry");
    std::vector<std::vector<int>> groups;
    for (size_t first = 0; first < numbers.size(); first += size)
        groups.emplace_back(numbers.begin() + first, numbers.begin() + first + size);
    return groups;
}

std::vector<std::vector<int>> LevelReader::Records(const char* key) const {
    const std::string text = Text(key);
    std::vector<std::vector<int>> records;
    for (std::string_view record : Split(text, "|", Pieces::Filled)) {
        std::vector<int> numbers = ReadInts(record, ",", Pieces::Filled);
        // Dropping records without numbers lets callers use the first element unchecked.
        if (!numbers.empty()) records.push_back(std::move(numbers));
    }
    return records;
}

bool LevelReader::IsCell(const char* key, Position cell) const {
    if (cell.IsOnBoard()) return true;
    LogLeftOut(key, cell, "a cell off the board");
    return false;
}

void LevelReader::LogLeftOut(const char* key, Position cell, const char* what) {
    engine::Log::Error(std::string(key) + " names " + what + ": " + std::to_string(cell.x) + ", " +
                       std::to_string(cell.y));
}

// Packed keys that name no cell fail as well: 9 unpacks to (9, 0) and 100 to (0, 10), both off the
// board, and a negative key gives a negative x or y.
bool LevelReader::IsCell(const char* key, int cell) const {
    return IsCell(key, Position::CreatePosition(cell));
}
