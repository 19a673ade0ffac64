/*
 * Answers questions about the cells of a level and recounts what stands on them. Cell questions
 * check the board's bounds first and throw outside them. Counts come from two sources, the flag
 * words of the cells and the map of placed pieces, and each is stored in its field as well as
 * returned. The stored numbers don't follow later changes to the cells, so a count must be run
 * again after them.
 */
#include "leveldata/StageData.h"

#include "core/ConfigOperator.h"
#include "core/GlobalVars.h"
#include "engine/base/Errors.h"
#include "engine/base/Log.h"

// These are defaulted here because the header only declares ConfigOperator, and destroying the
// pointer to it needs the full class.
StageData::StageData() = default;
StageData::~StageData() = default;
StageData::StageData(StageData&&) noexcept = default;
StageData& StageData::operator=(StageData&&) noexcept = default;

// The constructor is private, which rules out make_unique. The birth list gets a slot for each
// cell key, so Births can index it directly.
std::unique_ptr<StageData> StageData::CreateStageData() {
    std::unique_ptr<StageData> level(new StageData);
    level->ExtendBirths.resize(BoardCellKeys);
    return level;
}

void StageData::ThrowOffBoard(int x, int y) {
    throw engine::Error("no cell of the board: " + std::to_string(x) + ", " + std::to_string(y));
}

// The size is checked too: after Clear the list is empty, and even a cell of the board throws
// until it is filled again.
const std::optional<std::vector<TSpecialBlock>>& StageData::Births(int x, int y) const {
    const int key = Position::ToInt(x, y);
    if (!Position(x, y).IsOnBoard() || key >= static_cast<int>(ExtendBirths.size())) ThrowOffBoard(x, y);
    return ExtendBirths[key];
}

bool StageData::HasBirth(int x, int y) const {
    const auto& births = Births(x, y);
    return births && !births->empty();
}

bool StageData::CheckBirth(int x, int y, TSpecialBlock special) const {
    const auto& births = Births(x, y);
    return births && std::find(births->begin(), births->end(), special) != births->end();
}

// A running board knows the current state. Otherwise the first number of the door's record
// decides, so a record must not be empty; a cell without one counts as closed.
bool StageData::IsDoorOpen(int x, int y) const {
    if (Board != nullptr) return Board->IsDoorOpen(x, y);
    // Nobody plays the level: its doors stand as they do at the start.
    const SharedList<int>* door = RoundDoors.TryGet(Position::ToInt(x, y));
    return door != nullptr && (**door)[0] != 0;
}

SpecialEditorDropConfig* StageData::GetSpecialDrop(TSpecialBlock special) const {
    const auto* config = SpecialDrops.TryGet(special);
    return config == nullptr ? nullptr : config->get();
}

// A cell counts once, however many flags of the mask it has.
int StageData::CountCells(GridFlag mask) const {
    int count = 0;
    for (const auto& column : GridData)
        for (int64_t cell : column) count += (cell & static_cast<int64_t>(mask)) != 0;
    return count;
}

// The member map hides the class SpecialBlock here; these are the pieces placed by cell, not the
// blocks of specialBlockData.
int StageData::CountPlaced(TSpecialBlock special) const {
    int count = 0;
    for (const auto& [cell, placed] : SpecialBlock) count += placed == special;
    return count;
}

int StageData::CalcChocoCount() {
    return SelfGrowBlockCount = CountCells(GridFlag::Chocolate);
}
int StageData::CalcChocolateMachineCount() {
    return ChocolateMachineCount = CountCells(GridFlag::ChocolateMachine);
}

// Adds up layers, not cells: a cell with two layers of stone adds 2.
int StageData::CalcStoneCount() {
    StoneCount = 0;
    for (const auto& column : GridData)
        for (const int64_t cell : column) StoneCount += LayersOf(static_cast<GridFlag>(cell) & AnyStone);
    return StoneCount;
}

int StageData::ColorBubbleCount() {
    return BubbleInitCount = CountPlaced(TSpecialBlock::ColorBubble);
}
int StageData::VirusCount() {
    return VirusInitCount = CountPlaced(TSpecialBlock::Virus);
}
int StageData::FissionVirusCount() {
    return FissionVirusInitCount = CountPlaced(TSpecialBlock::FissionVirus);
}
int StageData::SuperVirusCount() {
    return SuperVirusInitCount = CountPlaced(TSpecialBlock::SuperVirus);
}

// Ten single and five double cells make 20.
void StageData::RefreshJellyCount() {
    const int single = CountCells(GridFlag::Jelly), twofold = CountCells(GridFlag::JellyDouble);
    JellyCount = single + 2 * twofold;
    // A cell with both flags is in both counts but only once under AnyJelly: 10 and 5 with one
    // overlap give 14, not 15. Only then is the board searched to name the cells; the count stays
    // as it is.
    if (CountCells(AnyJelly) == single + twofold) return;
    for (int x = 0; x < BoardColumns; ++x)
        for (int y = 0; y < BoardRows; ++y)
            if (CheckFlag(x, y, GridFlag::Jelly) && CheckFlag(x, y, GridFlag::JellyDouble))
                engine::Log::Error("Jelly overlap on " + std::to_string(x) + " " + std::to_string(y) + " in stage" +
                                   std::to_string(GlobalVars::CurStageNum));
}

// Births can't be asked for again until ExtendBirths is refilled, since its slots go too.
void StageData::Clear() {
    ExtendBirths.clear();
    SpecialDrops.Clear();
    Ropes.Clear();
    ColorArray.Clear();
    SpecialBlock.Clear();
    SpecialBlockNum.Clear();
    PortalToMap.Clear();
    PortalFromMap.Clear();
    TransporterToMap.Clear();
    TransporterFromMap.Clear();
    BigGridsMap.Clear();
    JetBottles.Clear();
    TreasureBoxes.Clear();
    CollectBoxes.Clear();
    FishBirths.Clear();
    RoundDoors.Clear();
    DoorsData.Clear();
    Flowers.Clear();
    colorWeight.clear();
    HiddenBlocks.reset();
    specialBlockData.reset();
    RandBoxConfig.reset();
    // These become 0, not the defaults of a new level: NutMaxCount starts at 3 there, NutStep at
    // 10 and RandItemID at 5.
    for (int* count : {&Nut1Count, &Nut2Count, &NutMaxCount, &NutMinCount, &NutInitCount, &NutStep, &VirusMinCount,
                       &FissionVirusMinCount, &SuperVirusMinCount, &MinSyrupCount, &MinBeeCount, &TimeBombMinCount,
                       &TimeBombCountDown, &TimeBombCreateSpace, &TimeBombInitCount, &GenRandBoxInterval,
                       &GenRandBoxMinCount, &RandItemID})
        *count = 0;
}
