// Gives each obstacle of a level its state on the board. The level editor repeats these steps after an edit.
#include "core/PlayerFacts.h"
#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "play/GameLogic.h"

namespace {

// Sets each entry up on its own: a broken one is logged by its cell, and the others still count.
template <typename Map, typename Action>
void SetUpEach(const Map& entries, Action&& action) {
    for (const auto& [key, value] : entries) {
        const Position cell = Position::CreatePosition(key);
        try {
            if (!cell.IsOnBoard()) throw engine::Error("off the board");
            action(cell, value);
        } catch (const std::exception&) {
            engine::Log::Error(std::to_string(cell.x) + "," + std::to_string(cell.y));
        }
    }
}

}  // namespace

void GameLogic::InitIndirectionEatGrid() {
    for (const Position cell : UsedCells()) m_blockArea.RefreshGridData(cell.x, cell.y);
}

void GameLogic::InitTreasureBox() {
    m_treasureBoxsPos.Clear();
    SetUpEach(PlayingStageData.TreasureBoxes, [this](Position cell, int keys) {
        if (!PlayingStageData.CheckFlag(cell.x, cell.y, GridFlag::TreasureBox)) throw engine::Error("no box there");
        m_blockArea.Grid(cell).hp = keys;
        m_treasureBoxsPos.Add(cell);
    });
}

void GameLogic::InitFishBirth() {
    SetUpEach(PlayingStageData.FishBirths, [this](Position cell, int bombs) { m_blockArea.Grid(cell).hp = bombs; });
}

void GameLogic::InitJetBottle() {
    SetUpEach(PlayingStageData.JetBottles, [this](Position cell, TBlockColor color) {
        m_blockArea.Grid(cell).hp = GridData::EmptyBottleHits;
        m_blockArea.Grid(cell).gridColor = color;
    });
}

void GameLogic::InitRoundDoor() {
    m_roundDoorPos.Clear();
    SetUpEach(PlayingStageData.RoundDoors, [this](Position cell, const auto& schedule) {
        GridData& grid = m_blockArea.Grid(cell);
        grid.doorOpenRound = schedule->at(1);
        grid.doorCloseRound = schedule->at(2);
        if (const auto* rounds = PlayingStageData.DoorsData.TryGet(cell.ToInt())) grid.doorRound = (*rounds)->at(0);
        m_roundDoorPos.Add(cell);
        if (LogicBlock* block = m_blockArea.GetBlock(cell)) {
            block->SetCurState(grid.doorOpen ? BlockState::Normal : BlockState::Locked);
            block->RefreshBlockSprite();
        }
    });
}

// Ropes need no state of their own; each is drawn once, by the cell above or to the left of it.
void GameLogic::InitRopes() {
    for (const auto& [key, sides] : PlayingStageData.Ropes) {
        const Position cell = Position::CreatePosition(key);
        if (!cell.IsOnBoard() || PlayingStageData.GridData[cell.x][cell.y] == 0) {
            engine::Log::Error(std::to_string(PlayerFacts::Current().StageAvailableCount()) + "关(" +
                               std::to_string(cell.x) + "," + std::to_string(cell.y) + ")的绳子配置错误!");
            continue;
        }
        for (const TDirection side : *sides)
            if (side == TDirection::EDir_Right || side == TDirection::EDir_Down) m_view.DrawRope(cell, side);
    }
}

void GameLogic::AddBigGrid(BigGridData data, Position origin) {
    for (const Position offset : data.PositionArray) {
        const Position cell(origin.x + offset.x, origin.y + offset.y);
        if (!cell.IsOnBoard() || PlayingStageData.GridData[cell.x][cell.y] == 0) return;
        if (m_blockArea.Grid(cell).bigGridData != nullptr) return;  // another lies there
    }
    constexpr GridFlag Replaced = GridFlag::GenerateCap | GridFlag::Cage | TakesCell;
    const BigGridData* kept = m_blockArea.KeepBigGridData(std::move(data));
    for (const Position offset : kept->PositionArray) {
        const Position cell(origin.x + offset.x, origin.y + offset.y);
        PlayingStageData.ClearFlag(cell.x, cell.y, Replaced);
        PlayingStageData.AddFlag(cell.x, cell.y, GridFlag::NotGenerateCap | GridFlag::BigBlock);
        m_blockArea.Grid(cell).bigGridData = kept;
        m_blockArea.Grid(cell).bigGridAttachTo = origin;
        m_blockArea.RefreshGridData(cell.x, cell.y);
        m_blockArea.DisplaceBlock(cell);
        m_view.ProcessGridSprites(cell.x, cell.y, true);
    }
    m_blockArea.Grid(origin).hp = kept->Strenth;
}

void GameLogic::InitSpecialBlocks() {
    SpecialBlockData* blocks = m_blockArea.SpecialBlocks();
    if (blocks == nullptr) return;
    int cells = 0;
    for (const Position cell : AllCells()) cells += PlayingStageData.GridData[cell.x][cell.y] != 0;
    blocks->InitBlocks(cells);
}

// Some targets ask for as much as there is, whatever the level file says.
void GameLogic::InitSpecialCollects() {
    StageData& loaded = CurStageData();
    for (int slot = 0; slot < StageData::CollectSlots; ++slot) {
        if (loaded.CollectColors[slot] == TBlockColor::SelfGrowBlock)
            loaded.CollectCount[slot] = PlayingStageData.CalcChocoCount();
        else if (loaded.CollectColors[slot] == TBlockColor::Grass && PlayingStageData.specialBlockData != nullptr)
            loaded.CollectCount[slot] = PlayingStageData.specialBlockData->GetGrassCollectCount();
    }
}
