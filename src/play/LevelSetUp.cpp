// From a loaded level to its opening board. Every draw of the board's random stream happens in the order written here,
// which is what makes a seed give the same board again.
#include "board/GameUitil.h"
#include "core/GameEnviroment.h"
#include "core/GlobalVars.h"
#include "core/PlayerFacts.h"
#include "core/PurchaseFacts.h"
#include "core/Timer.h"
#include "engine/base/Log.h"
#include "engine/base/Time.h"
#include "leveldata/CapsConfig.h"
#include "leveldata/WeightPlus.h"
#include "play/GameLogic.h"

namespace {

constexpr int MaxFillRetries = 500;
// From this stage on, nut levels name the cells where nuts are born.
constexpr int LastStageWithPlainNutBirths = 200;

}  // namespace

void GameLogic::InitLogic(int seed) {
    m_view.PlayMusic();
    ResetBoard();
    CopyLevel();
    InitIndirectionEatGrid();
    SeedBoard(seed);
    Tell(&LevelListener::OnLevelSetUp);
    FillBoard();
    PlaceObstacles();

    Head().Reset();
    m_gate->Reset();
    // The boosters keep to the cells that these leave free.
    for (const auto& [key, id] : CurStageData().BigGridsMap)
        if (const std::optional<BigGridData> data = CapsConfig::GetBigGridData(id))
            AddBigGrid(*data, Position::CreatePosition(key));
    if (!bHaveFtue) AddPreGameItems();
    // What was placed since the fill may have taken its moves away.
    Hints.Help();

    CapsConfig::Instance->GameSpeed = 1;
    m_windows->ResetItemBar();
    m_blockArea.CalcPowerDownAndGridElements();
    InitSpecialCollects();
    RuntimeStatistics().startStep = PlayingStageData.StepLimit;
    m_view.DrawLevel();
}

void GameLogic::ResetBoard() {
    m_blockArea.Clear();
    m_blockArea.ResetGameCounters();
    OpenPlaneBomb = GameEnviroment::Instance().OpenPlaneBomb;
    m_lastFlashBlockTime = 0;

    GameRuntimeStatistics& run = RuntimeStatistics();
    run.dropEndTime = Now();
    run.startCoins = PlayerFacts::Current().Coins();
    run.startPayments = PurchaseFacts::Current().InTotal();
    run.startPaymentCount = PurchaseFacts::Current().Count();
    run.startPlayTime = Timer::GetSysTimeSinceStartUp();
}

// The board plays on a copy; the loaded level keeps the limits and the required counts.
void GameLogic::CopyLevel() {
    StageData& loaded = CurStageData();
    loaded.StepLimit = loaded.ConstStepLimit - LevelKind::Current().FewerMoves();
    PlayingStageData.CopyStageData(loaded, false);
    // A file that names no colours asks for seven, and the seventh has no picture.
    PlayingStageData.ColorCount = std::min(PlayingStageData.ColorCount, TotalColorCount);
    if (LevelKind::Current().IsStage() && WeightPlus::Instance().CanChangeWeight(PlayingStageData))
        PlayingStageData.colorWeight = WeightPlus::Instance().GetEasyWeight(PlayingStageData);
    engine::Log::Info("WeightCount:" + std::to_string(PlayingStageData.colorWeight.size()));

    PlayingStageData.CollectCount.fill(0);
    m_canUseColorList.Clear();
    for (int color = 1; color <= PlayingStageData.ColorCount; ++color)
        m_canUseColorList.Add(static_cast<TBlockColor>(color));
}

void GameLogic::SeedBoard(int seed) {
    if (seed < 0)
        seed = PlayingStageData.Seed;
    else
        PlayingStageData.Seed = seed;
    // Without a seed every start gives another board.
    m_blockArea.SetSeed(seed != 0 ? seed : static_cast<int>(engine::Time::SinceStart()) * 1000);
}

void GameLogic::FillBoard() {
    // What stands in an open door can match, so the fill has to know which ones are open.
    for (const auto& [cell, schedule] : PlayingStageData.RoundDoors)
        m_blockArea.Grid(Position::CreatePosition(cell)).doorOpen = schedule->at(0) == 1;
    if (PlayingStageData.IsNutStage()) PlayingStageData.Nut1Count = PlayingStageData.Nut2Count = 0;
    if (PlayingStageData.IsDrawn) return PlaceDrawnPieces();
    const int firstColumn = ChooseFirstColumn();
    if (PlayingStageData.UseColorArray != 0 && !PlayingStageData.ColorArray.Empty())
        FillDesignedColors();
    else
        FillRandomly(firstColumn);
    PlacePresetSpecials();
    PlaceInitialDrops();
}

// The column in which the fill begins. On a nut level it is one where nuts can come from.
int GameLogic::ChooseFirstColumn() {
    const int draw = m_blockArea.m_gameSeed.Next();
    if (PlayingStageData.IsNutStage()) {
        const TSpecialBlock born =
            PlayingStageData.LoadedStageNum > LastStageWithPlainNutBirths ? TSpecialBlock::Nut : TSpecialBlock::Normal;
        constexpr GridFlag Taken = GridFlag::Cage | GridFlag::Flower | GridFlag::JetBottle;
        PositionList births;
        for (const Position cell : UsedCells())
            if (PlayingStageData.CheckBirth(cell.x, cell.y, born) && !PlayingStageData.CheckFlag(cell.x, cell.y, Taken))
                births.Add(cell);
        if (!births.Empty()) return births[draw % births.Count()].x;
        engine::Log::Error("收集目标是果酱,但没有配置果酱生成点!");
    }
    return BlockXStart + draw % BlockAreaWidth;
}

void GameLogic::FillDesignedColors() {
    for (const Position cell : UsedCells()) {
        const TBlockColor* designed = PlayingStageData.ColorArray.TryGet(cell.ToInt());
        if (designed == nullptr || PlayingStageData.GridData[cell.x][cell.y] == 0) continue;
        m_blockArea.CreateBlock(cell.x, cell.y, -1, true);
        LogicBlock* block = m_blockArea.GetBlock(cell);
        // A nut with a colour could be turned into a bomb, and its target never be met.
        if (block == nullptr || block->special == TSpecialBlock::Nut) continue;
        if (block->m_color <= TBlockColor::Cyan && *designed <= TBlockColor::Cyan) {
            block->m_color = *designed;
            block->RefreshBlockSprite();
        }
    }
}

void GameLogic::PlaceDrawnPieces() {
    for (const Position cell : AllCells())
        if (const TBlockColor* color = PlayingStageData.ColorArray.TryGet(cell.ToInt()))
            m_blockArea.PlaceBlock(cell, GameUitil::IsPlainColor(*color) ? *color : TBlockColor::None);
    PlacePresetSpecials();
}

// Fills the board until it has no line and at least one move.
void GameLogic::FillRandomly(int firstColumn) {
    for (int retries = 0;; ++retries) {
        const bool filled = TryFill(firstColumn);
        if (Hints.Help() && filled && !HasMatch()) return;
        if (retries == MaxFillRetries) {
            engine::Log::Error("找了500次也没找到可用开局!策划请检查掉落配置!");
            return;
        }
        FreeAllBlocks();
        m_blockArea.ResetGameCounters();
    }
}

// The fill avoids lines, but not the squares that make flying bombs.
bool GameLogic::HasMatch() const {
    GameArea::MatchCells cells;
    MatchResult match;
    for (const Position cell : UsedCells())
        if (m_blockArea.CheckEatLine(cell, cells, match)) return true;
    return false;
}

// False, with an empty board, when some cell can't be filled without a line.
bool GameLogic::TryFill(int firstColumn) {
    for (int i = 0; i < BlockAreaWidth; ++i) {
        const int x = BlockXStart + (firstColumn + i) % BlockAreaWidth;
        for (int y = BlockYStart; y <= BlockYEnd; ++y) {
            if (!PlayingStageData.CheckFlag(x, y, GridFlag::GenerateCap)) continue;
            if (!m_blockArea.CreateBlock(x, y, -1, true)) {
                FreeAllBlocks();
                return false;
            }
        }
    }
    return true;
}

void GameLogic::PlacePresetSpecials() {
    const StageData& loaded = CurStageData();
    for (const auto& [key, kind] : PlayingStageData.SpecialBlock) {
        const Position cell = Position::CreatePosition(key);
        LogicBlock* block = m_blockArea.GetBlock(cell);
        if (block == nullptr) continue;

        if (block->special != TSpecialBlock::Normal) {
            m_blockArea.CountOff(*block);
            block->nutIndex = 0;
        }
        // A piece that takes the place of a nut brings its own colour.
        if (block->m_color == TBlockColor::None) block->m_color = m_blockArea.GetRandomColor();
        if (kind == TSpecialBlock::Flame) block->SetCurState(BlockState::Locked);
        m_blockArea.GetSpecialCounter(kind).lastDropStep = PlayingStageData.StepLimit;
        if (kind == TSpecialBlock::Nut) ChooseNut(*block, loaded.SpecialBlockNum.GetOr(key));
        MakeSpecial(cell, kind, loaded.SpecialBlockNum.GetOr(key, loaded.TimeBombCountDown));
    }
}

// Where the level doesn't say which one, it is one that it asks for.
void GameLogic::ChooseNut(LogicBlock& block, int given) {
    SpecialCounter& counter = m_blockArea.GetSpecialCounter(TSpecialBlock::Nut);
    const bool isGiven = given == 1 || given == 2;
    block.nutIndex = isGiven ? given : FindColorCollectIndex(TBlockColor::Nut1) >= 0 ? 1 : 2;
    ++(block.nutIndex == 1 ? counter.nut1 : counter.nut2);
}

// Turns plain pieces into the specials that the level's drop schedules want from the start.
void GameLogic::PlaceInitialDrops() {
    for (const TSpecialBlock kind : GameUitil::SpecialDropPrioritylevel) {
        const SpecialEditorDropConfig* schedule = PlayingStageData.GetSpecialDrop(kind);
        if (schedule == nullptr) continue;
        const SpecialCounter& counter = m_blockArea.GetSpecialCounter(kind);
        while (counter.currentCount() < schedule->initNum) {
            engine::Log::Info(std::string(NameOf(kind)) + " Generated!");
            const Position cell = FindRandomPos();
            if (!cell.IsAvailable()) break;
            MakeSpecial(cell, kind, CurStageData().TimeBombCountDown);
        }
    }
}

void GameLogic::MakeSpecial(Position cell, TSpecialBlock kind, int timeBombMoves) {
    SpecialCounter& counter = m_blockArea.GetSpecialCounter(kind);
    counter.AddScheduled(1);

    const SepcialDropConfig& rules = counter.Config();
    LogicBlock& block = *m_blockArea.GetBlock(cell);
    block.saveSpecial = TSpecialBlock::Normal;
    block.saveColor = block.m_color;
    block.special = kind;
    if (!rules.hasColor) block.m_color = TBlockColor::None;
    block.IndirectionEat = rules.needIndirectionEat;
    block.specialHitCount = rules.hitCount;
    if (kind == TSpecialBlock::TimeBomb) block.TimeBombCountDown = timeBombMoves;
    block.RefreshBlockSprite();
    block.InitLockState(static_cast<GridFlag>(PlayingStageData.GridData[cell.x][cell.y]));
}

void GameLogic::PlaceObstacles() {
    for (const auto& [from, link] : PlayingStageData.TransporterFromMap)
        if (link->flag >= Portal::ConveyorBelt) m_blockArea.m_hasAutoPortal = true;
    m_blockArea.InitFlowers();
    InitJetBottle();
    InitTreasureBox();
    InitFishBirth();
    InitRoundDoor();
    InitRopes();
    InitHiddenBlocks();
    InitSpecialBlocks();
}
