/*
 * Builds a private copy of a live board and plays it out on its own clock, so a move can be judged
 * by what it collects. A copy must come before a run: it returns the old pieces, takes over host,
 * level and state, then places fresh copies of the pieces. The run then steps the board until
 * nothing drops, and collects that reach the host side of the class are counted by target slot.
 */
#include "board/AIBlockArea.h"

#include "board/GameUitil.h"
#include "leveldata/CapsConfig.h"

namespace {

bool HasBlocks(const SpecialBlockData* data) {
    return data != nullptr && !data->IsEmpty();
}

}  // namespace

void CountingHost::CopyHost(const BoardHost& live) {
    m_treasureBoxsPos = live.m_treasureBoxsPos;
    m_roundDoorPos = live.m_roundDoorPos;
    OpenPlaneBomb = live.OpenPlaneBomb;
    EditStopDroping = live.EditStopDroping;
    m_loadedLevel = live.LoadedLevel();
    m_livePlayingStage = &live.LivePlayingStage();
    m_stageFinished = live.IsStageFinish();
    AICollectCount.fill(0);
}

void CountingHost::AICollect(TBlockColor color) {
    AICollect(GameUitil::FindCollectSlot(*m_livePlayingStage, color));
}

void CountingHost::AICollect(int slot) {
    if (slot >= 0) ++AICollectCount[static_cast<size_t>(slot)];
}

AIBlockArea::AIBlockArea(const BoardView& liveView)
    : SimulationView(liveView), GameArea(BlockAreaType::AIBlock, *this, *this) {
    FillPool();
}

AIBlockArea::~AIBlockArea() = default;

LogicBlock* AIBlockArea::CreateBlock() {
    // A deque does not move its elements when it grows at the end, so pointers handed out earlier
    // stay valid.
    LogicBlock& block = m_pieces.emplace_back();
    block.m_myArea = this;
    return &block;
}

LogicBlock* AIBlockArea::GetFreeCapBlock() {
    LogicBlock* block = TakeFromPool();
    if (block == nullptr) return CreateBlock();
    block->EatDuration = CapsConfig::Instance->EatTime;
    block->SetCurState(BlockState::Normal);
    return block;
}

void AIBlockArea::AICopyArea(const GameArea& area) {
    // The loop below sets only cells that hold a piece in the source, so the pieces of the last
    // copy have to go first.
    FreeAllBlocks();
    CopyHost(area.Host());
    CopyLevel(area);
    CopyState(area);
    for (const Position cell : UsedCells()) {
        const LogicBlock* source = area.GetBlock(cell);
        if (source == nullptr) continue;
        LogicBlock* block = GetFreeCapBlock();
        block->Copy(*source);
        SetBlock(cell, block);
    }
    CopyWaitingChanges(area);
}

// Most of a level stays as it is while it plays, so that is copied once.
void AIBlockArea::CopyLevel(const GameArea& area) {
    const StageData& source = *area.PlayingStageData;
    StageData& level = *PlayingStageData;
    if (m_copiedVersion != area.LevelVersion()) {
        level.CopyStageData(source, false);
        m_copiedVersion = area.LevelVersion();
        LevelChanged();
    } else {
        level.GridData = source.GridData;
        level.StepLimit = source.StepLimit;
        level.CollectCount = source.CollectCount;
        level.JellyCount = source.JellyCount;
        level.StoneCount = source.StoneCount;
        level.SelfGrowBlockCount = source.SelfGrowBlockCount;
        if (!source.CollectBoxes.Empty()) level.CollectBoxes = source.CollectBoxes;
        level.BigGridsMap = source.BigGridsMap;
        level.HiddenBlocks = source.HiddenBlocks ? std::make_unique<HiddenBlockData>(*source.HiddenBlocks) : nullptr;
        // Either side is reason enough: when only the copy has blocks, they are left from an
        // earlier run and must be replaced.
        if (HasBlocks(source.specialBlockData.get()) || HasBlocks(level.specialBlockData.get()))
            level.CopySpecialBlocks(source);
    }
    if (level.specialBlockData != nullptr && source.specialBlockData != nullptr)
        level.specialBlockData->grassCollectCount = source.specialBlockData->grassCollectCount;
}

bool AIBlockArea::RunToRest(double startTime) {
    constexpr float Step = 0.03f;
    constexpr double Longest = 10;
    Wake();  // where a board effect would settle the board, nothing else asks for it
    for (int step = 0; Dropping; ++step) {
        // Multiplying avoids summing up rounding errors. Step 333 is at 9.99 s and still runs;
        // step 334 would be at 10.02 s and gives up.
        const double passed = step * double{Step};
        if (passed > Longest) return false;
        CurTime = startTime + passed;
        ProcessDelayProcessGrid();
        ProcessEatUpdate();
        ProcessDropDownMove();
        ProcessDropDown();
    }
    return true;
}
