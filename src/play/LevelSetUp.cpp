#include "play/LevelSetUp.h"

#include "board/GameUitil.h"
#include "board/MatchSearch.h"
#include "board/PieceBirths.h"
#include "engine/base/Log.h"
#include "engine/base/Time.h"
#include "leveldata/CapsConfig.h"
#include "leveldata/WeightPlus.h"
#include "play/LevelKind.h"
#include "play/ObstacleSetUp.h"

namespace {

constexpr int MaxFillRetries = 500;
// From this stage on, nut levels name the cells where nuts are born.
constexpr int LastStageWithPlainNutBirths = 200;

}  // namespace

LevelSetUp::LevelSetUp(StageData& loaded, GameArea& board, LevelView& view)
    : m_loaded(loaded), m_board(board), m_view(view), m_playing(*board.PlayingStageData) {}

// Every draw of the board's random stream happens in the order written here, which is what makes a seed give the same
// board again.
void LevelSetUp::MakeBoard(int seed) {
    m_board.Clear();
    m_board.ResetGameCounters();
    CopyLevel();
    SeedBoard(seed);
    FillBoard();
    ObstacleSetUp(m_loaded, m_board, m_view).PlaceObstacles();
}

// The board plays on a copy; the loaded level keeps the limits and the required counts.
void LevelSetUp::CopyLevel() {
    m_loaded.StepLimit = m_loaded.ConstStepLimit - LevelKind::Current().FewerMoves();
    m_playing.CopyStageData(m_loaded, false);
    // A file that names no colours asks for seven, and the seventh has no picture.
    m_playing.ColorCount = std::min(m_playing.ColorCount, TotalColorCount);
    if (WeightPlus::Instance().CanChangeWeight(m_playing) && LevelKind::Current().IsNewest())
        m_playing.colorWeight = WeightPlus::Instance().GetEasyWeight(m_playing);
    engine::Log::Info("WeightCount:" + std::to_string(m_playing.colorWeight.size()));
    m_playing.CollectCount.fill(0);
}

void LevelSetUp::SeedBoard(int seed) {
    if (seed < 0)
        seed = m_playing.Seed;
    else
        m_playing.Seed = seed;
    // Without a seed every start gives another board.
    m_board.SetSeed(seed != 0 ? seed : static_cast<int>(engine::Time::SinceStart()) * 1000);
}

void LevelSetUp::FillBoard() {
    // What stands in an open door can match, so the fill has to know which ones are open.
    for (const auto& [cell, schedule] : m_playing.RoundDoors)
        m_board.Grid(Position::CreatePosition(cell)).doorOpen = schedule->at(0) == 1;
    if (m_playing.IsNutStage()) m_playing.Nut1Count = m_playing.Nut2Count = 0;
    if (m_playing.IsDrawn) return PlaceDrawnPieces();
    const int firstColumn = ChooseFirstColumn();
    if (m_playing.UseColorArray != 0 && !m_playing.ColorArray.Empty())
        FillDesignedColors();
    else
        FillRandomly(firstColumn);
    PlacePresetSpecials();
    PlaceInitialDrops();
}

// The column in which the fill begins. On a nut level it is one where nuts can come from.
int LevelSetUp::ChooseFirstColumn() {
    const int draw = m_board.m_gameSeed.Next();
    if (m_playing.IsNutStage()) {
        const TSpecialBlock born =
            m_playing.LoadedStageNum > LastStageWithPlainNutBirths ? TSpecialBlock::Nut : TSpecialBlock::Normal;
        constexpr GridFlag Taken = GridFlag::Cage | GridFlag::Flower | GridFlag::JetBottle;
        PositionList births;
        for (const Position cell : UsedCells())
            if (m_playing.CheckBirth(cell.x, cell.y, born) && !m_playing.CheckFlag(cell.x, cell.y, Taken))
                births.Add(cell);
        if (!births.Empty()) return births[draw % births.Count()].x;
        engine::Log::Error("收集目标是果酱,但没有配置果酱生成点!");
    }
    return BlockXStart + draw % BlockAreaWidth;
}

void LevelSetUp::FillDesignedColors() {
    for (const Position cell : UsedCells()) {
        const TBlockColor* designed = m_playing.ColorArray.TryGet(cell.ToInt());
        if (designed == nullptr || m_playing.GridData[cell.x][cell.y] == 0) continue;
        m_board.CreateBlock(cell.x, cell.y, -1, true);
        LogicBlock* block = m_board.GetBlock(cell);
        // A nut with a colour could be turned into a bomb, and its target never be met.
        if (block == nullptr || block->special == TSpecialBlock::Nut) continue;
        if (block->m_color <= TBlockColor::Cyan && *designed <= TBlockColor::Cyan) {
            block->m_color = *designed;
            block->RefreshBlockSprite();
        }
    }
}

void LevelSetUp::PlaceDrawnPieces() {
    for (const Position cell : AllCells())
        if (const TBlockColor* color = m_playing.ColorArray.TryGet(cell.ToInt()))
            m_board.Births->PlaceBlock(cell, GameUitil::IsPlainColor(*color) ? *color : TBlockColor::None);
    PlacePresetSpecials();
}

// Fills the board until it has no line and at least one move.
void LevelSetUp::FillRandomly(int firstColumn) {
    for (int retries = 0;; ++retries) {
        const bool filled = TryFill(firstColumn);
        if (filled && !HasMatch() && m_board.Search->FindMoves({}) > 0) return;
        if (retries == MaxFillRetries) {
            engine::Log::Error("找了500次也没找到可用开局!策划请检查掉落配置!");
            return;
        }
        m_board.FreeAllBlocks();
        m_board.ResetGameCounters();
    }
}

// The fill avoids lines, but not the squares that make flying bombs.
bool LevelSetUp::HasMatch() const {
    MatchCells cells;
    MatchResult match;
    for (const Position cell : UsedCells())
        if (m_board.CheckEatLine(cell, cells, match)) return true;
    return false;
}

// False, with an empty board, when some cell can't be filled without a line.
bool LevelSetUp::TryFill(int firstColumn) {
    for (int i = 0; i < BlockAreaWidth; ++i) {
        const int x = BlockXStart + (firstColumn + i) % BlockAreaWidth;
        for (int y = BlockYStart; y <= BlockYEnd; ++y) {
            if (!m_playing.CheckFlag(x, y, GridFlag::GenerateCap)) continue;
            if (!m_board.CreateBlock(x, y, -1, true)) {
                m_board.FreeAllBlocks();
                return false;
            }
        }
    }
    return true;
}

void LevelSetUp::PlacePresetSpecials() {
    for (const auto& [key, kind] : m_playing.SpecialBlock) {
        const Position cell = Position::CreatePosition(key);
        LogicBlock* block = m_board.GetBlock(cell);
        if (block == nullptr) continue;

        if (block->special != TSpecialBlock::Normal) {
            m_board.CountOff(*block);
            block->nutIndex = 0;
        }
        // A piece that takes the place of a nut brings its own colour.
        if (block->m_color == TBlockColor::None) block->m_color = m_board.GetRandomColor();
        if (kind == TSpecialBlock::Flame) block->SetCurState(BlockState::Locked);
        m_board.GetSpecialCounter(kind).lastDropStep = m_playing.StepLimit;
        if (kind == TSpecialBlock::Nut) ChooseNut(*block, m_loaded.SpecialBlockNum.GetOr(key));
        MakeSpecial(cell, kind, m_loaded.SpecialBlockNum.GetOr(key, m_loaded.TimeBombCountDown));
    }
}

// Where the level doesn't say which one, it is one that it asks for.
void LevelSetUp::ChooseNut(LogicBlock& block, int given) {
    SpecialCounter& counter = m_board.GetSpecialCounter(TSpecialBlock::Nut);
    const bool isGiven = given == 1 || given == 2;
    block.nutIndex = isGiven ? given : GameUitil::FindCollectSlot(m_playing, TBlockColor::Nut1) >= 0 ? 1 : 2;
    ++(block.nutIndex == 1 ? counter.nut1 : counter.nut2);
}

// Turns plain pieces into the specials that the level's drop schedules want from the start.
void LevelSetUp::PlaceInitialDrops() {
    for (const TSpecialBlock kind : GameUitil::SpecialDropPrioritylevel) {
        const SpecialEditorDropConfig* schedule = m_playing.GetSpecialDrop(kind);
        if (schedule == nullptr) continue;
        const SpecialCounter& counter = m_board.GetSpecialCounter(kind);
        while (counter.currentCount() < schedule->initNum) {
            engine::Log::Info(std::string(NameOf(kind)) + " Generated!");
            const Position cell = m_board.FindRandomPos();
            if (!cell.IsAvailable()) break;
            MakeSpecial(cell, kind, m_loaded.TimeBombCountDown);
        }
    }
}

void LevelSetUp::MakeSpecial(Position cell, TSpecialBlock kind, int timeBombMoves) {
    SpecialCounter& counter = m_board.GetSpecialCounter(kind);
    counter.AddScheduled(1);

    const SepcialDropConfig& rules = counter.Config();
    LogicBlock& block = *m_board.GetBlock(cell);
    block.saveSpecial = TSpecialBlock::Normal;
    block.saveColor = block.m_color;
    block.special = kind;
    if (!rules.hasColor) block.m_color = TBlockColor::None;
    block.IndirectionEat = rules.needIndirectionEat;
    block.specialHitCount = rules.hitCount;
    if (kind == TSpecialBlock::TimeBomb) block.TimeBombCountDown = timeBombMoves;
    block.RefreshBlockSprite();
    block.InitLockState(static_cast<GridFlag>(m_playing.GridData[cell.x][cell.y]));
}
