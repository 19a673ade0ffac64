// One level of the puzzle: its limits, targets, colours and seed, the flags of its 9 x 9 cells and everything that
// stands on them. The level as loaded, the copy that a board plays on and the editor's snapshots are all of this type.
//
// Every map keyed by a number is keyed by the packed cell (Position::ToInt) and enumerates its entries in the order of
// the level file. The order is part of the level: set-up walks the maps while it draws from the level's random stream.
// Copies of a level share the records that its maps point to.
#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "core/PuzzleEnums.h"
#include "engine/base/OrderedMap.h"
#include "leveldata/GridFlag.h"
#include "leveldata/HiddenBlockData.h"
#include "leveldata/LevelBoard.h"
#include "leveldata/LevelRecords.h"
#include "leveldata/Position.h"
#include "leveldata/SpecialBlockData.h"

class ConfigOperator;

// What the board shows while a level is edited; the level's writer reads it.
class EditedBoard {
public:
    struct Piece {
        TSpecialBlock special = TSpecialBlock::Normal;
        TBlockColor color = TBlockColor::None;
        TBlockColor savedColor = TBlockColor::None;  // the colour under a virus
        int countDown = 0;                           // of a time bomb; 1 or 2 for the kind of a nut
    };
    struct Cell {
        int hp = 0;
        std::vector<TBlockColor> flowerColors;
        TBlockColor color = TBlockColor::None;
        bool doorOpen = false;
        int doorOpenRound = 0;
        int doorCloseRound = 0;
        int doorRound = 0;
    };

    virtual ~EditedBoard() = default;
    // The piece on the cell, if there is one.
    virtual std::optional<Piece> PieceAt(int x, int y) const = 0;
    virtual Cell CellAt(int x, int y) const = 0;
};

// Everything of a level that a copy takes over as it is.
struct LevelValues {
    template <typename Value>
    using CellMap = engine::OrderedMap<int, Value>;
    template <typename Value>
    using SharedList = std::shared_ptr<std::vector<Value>>;

    static constexpr int DefaultColorCount = 7;  // of a level that names none
    static constexpr int FewestColors = 3;       // with two, the board would match for ever
    static constexpr int CollectSlots = 4;

    int version = 1;  // 0 is the old form, converted on load
    std::string fileName;
    int LoadedStageNum = -1;
    int StepLimit = 0;       // in a playing copy the moves left
    int ConstStepLimit = 0;  // the limit as loaded, for this player
    int ColorCount = DefaultColorCount;
    int Seed = 0;
    std::array<int, 3> StarScore{};
    int UseColorArray = 0;
    int DisableFTUE = 0;
    int TimeBombCountDown = 0;
    int TimeBombSingleCountDown = 0;
    int RandItemID = 5;
    std::optional<std::vector<int>> RandBoxConfig;  // pairs of an outcome and its weight

    int IsStoryStage = 0;
    int NeedStarToUnlock = 0;
    int NeedCoinsToUnlock = 0;
    std::string StoryName;
    std::string StoryDiscribe;

    // What drops, in the old form.
    int NutMaxCount = 3;
    int NutMinCount = 0;
    int NutInitCount = 1;
    int NutStep = 10;
    int WenXiangCount = 0;
    int VirusMinCount = 0;
    int FissionVirusMinCount = 0;
    int SuperVirusMinCount = 0;
    int MinSyrupCount = 0;
    int MinBeeCount = 0;  // above 0 the level's jelly is honey
    int TimeBombMinCount = 0;
    int TimeBombCreateSpace = 0;
    int TimeBombInitCount = 0;
    int GenRandBoxInterval = 0;
    int GenRandBoxMinCount = 0;

    // What was counted on the board.
    int JellyCount = 0;
    int StoneCount = 0;
    int SelfGrowBlockCount = 0;
    int ChocolateMachineCount = 0;
    int RandBoxCount = 0;
    int BubbleInitCount = 0;
    int VirusInitCount = 0;
    int FissionVirusInitCount = 0;
    int SuperVirusInitCount = 0;

    // The targets. A slot that asks for 0 is none.
    std::array<TSpecialBlock, CollectSlots> CollectSpecial{};
    std::array<TBlockColor, CollectSlots> CollectColors{};
    std::array<int, CollectSlots> CollectCount{};  // required; in a playing copy collected so far
    int Nut1Count = 0;
    int Nut2Count = 0;
    int CollectNutCount = 0;
    bool HasSpecialCollect = false;  // some target is more than a plain colour

    // The cells, and what stands on them.
    std::array<std::array<int64_t, BoardRows>, BoardColumns> GridData{};  // GridFlag words, indexed [x][y]
    CellMap<SharedList<TBlockColor>> Flowers;
    CellMap<TBlockColor> JetBottles;
    CellMap<int> TreasureBoxes;
    CellMap<int> CollectBoxes;
    CellMap<int> FishBirths;
    CellMap<SharedList<int>> RoundDoors;  // starts open, turns open, turns closed
    CellMap<SharedList<int>> DoorsData;   // starting turn count, 0, 0
    // The kinds that may be born at each cell, by cell key; an absent or empty list is no birth cell.
    std::vector<std::optional<std::vector<TSpecialBlock>>> ExtendBirths;
    CellMap<int> BigGridsMap;
    CellMap<std::shared_ptr<Portal>> PortalToMap;
    CellMap<std::shared_ptr<Portal>> PortalFromMap;
    CellMap<std::shared_ptr<Portal>> TransporterToMap;
    CellMap<std::shared_ptr<Portal>> TransporterFromMap;
    CellMap<TSpecialBlock> SpecialBlock;
    CellMap<int> SpecialBlockNum;
    CellMap<TBlockColor> ColorArray;
    CellMap<SharedList<TDirection>> Ropes;

    // What drops, and what is made of it.
    engine::OrderedMap<TSpecialBlock, std::shared_ptr<SpecialEditorDropConfig>> SpecialDrops;
    engine::OrderedMap<TSpecialBlock, std::shared_ptr<AreaGenConfig>> SpecialAreaGenTypes;
    std::vector<TBlockColor> colorWeight;  // when not empty, new pieces draw their colour from it

    // The level is being edited: its tables name every piece of the opening board, and none comes by chance. Nuts that
    // the drops had placed are listed, since a file leaves them to chance.
    bool IsDrawn = false;
    std::vector<int> NutsByChance;
};

class StageData : public LevelValues {
public:
    // An empty level whose every cell is a hole and has no births. Every level is made by this.
    static std::unique_ptr<StageData> CreateStageData();

    ~StageData();
    StageData(const StageData&) = delete;
    StageData& operator=(const StageData&) = delete;

    std::unique_ptr<HiddenBlockData> HiddenBlocks;
    std::unique_ptr<SpecialBlockData> specialBlockData;
    std::unique_ptr<ConfigOperator> _config;

    // None for a level that nobody plays. It stays when the level is refilled.
    LevelBoard* Board = nullptr;

    // Questions about a cell; one off the board is a caller's error and throws.

    // Whether the cell has any flag of the mask.
    bool CheckFlag(int x, int y, GridFlag mask) const { return (Cell(x, y) & static_cast<int64_t>(mask)) > 0; }
    // How many layers it has of the obstacles in the mask.
    int LayersAt(int x, int y, GridFlag mask) const { return LayersOf(static_cast<GridFlag>(Cell(x, y)) & mask); }
    void AddFlag(int x, int y, GridFlag mask) { Cell(x, y) |= static_cast<int64_t>(mask); }
    void ClearFlag(int x, int y, GridFlag mask) { Cell(x, y) &= ~static_cast<int64_t>(mask); }

    bool HasBirth(int x, int y) const;
    bool CheckBirth(int x, int y, TSpecialBlock special) const;
    bool CheckSpecialExtendBirth(int x, int y, TSpecialBlock special) const { return CheckBirth(x, y, special); }
    // Whether a piece may fall into the cell.
    bool CheckDropAble(int x, int y) const {
        return !CheckFlag(x, y, AnyObstacle) && (!specialBlockData || specialBlockData->CanDrop({x, y})) &&
               (!CheckFlag(x, y, GridFlag::RoundDoor) || IsDoorOpen(x, y));
    }
    // The kind's drop schedule, or null.
    SpecialEditorDropConfig* GetSpecialDrop(TSpecialBlock special) const;

    // Whether the level has any cells. One whose file could not be read has none, and must not be started.
    bool IsPlayable() const { return CountCells(~GridFlag::None) > 0; }
    bool IsNutStage() const { return CollectNutCount > 0; }
    bool IsChocolateMachineStage() const { return ChocolateMachineCount > 0; }
    int GetJellyCount() const { return JellyCount; }

    // Each of these counts anew, keeps the count in its field and answers it.
    int CalcChocoCount();
    int CalcChocolateMachineCount();
    int CalcStoneCount();
    int ColorBubbleCount();
    int VirusCount();
    int FissionVirusCount();
    int SuperVirusCount();
    // A double jelly counts 2.
    void RefreshJellyCount();

    // Empties what stands on the cells; limits, targets, stars and cell flags stay.
    void Clear();

    // Makes this level a playable copy of another. A snapshot of the editor takes the required counts of its targets
    // from the loaded level, since the copy it is made from holds the collected ones.
    void CopyStageData(const StageData& data, bool isAutoSave);
    // Of that copy, the special blocks alone.
    void CopySpecialBlocks(const StageData& data);
    // A copy that shares nothing with this level.
    std::unique_ptr<StageData> CopyWhole() const;

    // Each of the readers replaces the whole level. A file that can't be read throws and leaves an empty level, which
    // knows its number and file name only.

    // Reads the file of a level, chosen for this player.
    void LoadStageData(int levelNum, bool isRiddle);
    // Reads a level file by its name, without any choice or change for the player.
    void ReadFile(const std::string& name);
    // Reads a level from the text of its file.
    void ReadText(const std::string& text);
    // These read the level that the player is about to play. A failure is logged and answered with false.
    bool LoadCurrentStage();
    bool LoadCurrentRiddleStage();
    bool LoadCurrentFestivalStage();

    // Puts the level, as the board shows it, into the items of its file.
    void WriteItems(const EditedBoard& board);
    // The same, and writes them to the file it was read from.
    void SaveStageData(int levelNum, bool isRiddle, const EditedBoard& board);

    // Counts what the targets ask for of each kind of nut.
    void CountNutTargets();
    // Gives a level of the old form its drop schedules and birth lists.
    void CompatibleOldStage();

private:
    StageData();
    StageData(StageData&&) noexcept;
    StageData& operator=(StageData&&) noexcept;

    int64_t& Cell(int x, int y) {
        if (!Position(x, y).IsOnBoard()) ThrowOffBoard(x, y);
        return GridData[x][y];
    }
    int64_t Cell(int x, int y) const { return const_cast<StageData*>(this)->Cell(x, y); }
    [[noreturn]] static void ThrowOffBoard(int x, int y);
    bool IsDoorOpen(int x, int y) const;
    const std::optional<std::vector<TSpecialBlock>>& Births(int x, int y) const;
    int CountPlaced(TSpecialBlock special) const;
    int CountCells(GridFlag mask) const;
    void ConvertOldDrops();
    void ConvertOldBirths();
    // Takes everything from another level, except who knows its doors.
    void Renew(StageData&& level);
    void ReadItems(std::unique_ptr<ConfigOperator> file, int levelNum);
    std::string FileText() const;
    void WriteLimits(ConfigOperator& file) const;
    void WriteCells(ConfigOperator& file) const;
    void WritePieces(ConfigOperator& file, const EditedBoard& board) const;
    void WriteObstacles(ConfigOperator& file, const EditedBoard& board);
    void WriteSchedules(ConfigOperator& file) const;
    template <typename Number>
    bool LoadCurrent(const char* what, const Number& number, bool isRiddle);
};
