// The board on which moves are tried: a copy of the live one without pictures, effects and score. Nothing of a
// simulation flows back into the live board, its host or its listeners.
#pragma once

#include "board/GameArea.h"

// Runs the level for a simulated board: always playing, and counting what is collected.
class CountingHost : public BoardHost {
public:
    // Collected on the simulated board, by target slot.
    std::array<int, StageData::CollectSlots> AICollectCount{};

    CountingHost() { m_gameFlow = TGameFlow::EGameState_Playing; }
    // Takes over what the live board's host knows.
    void CopyHost(const BoardHost& live);

    void AICollect(TBlockColor color);
    void AICollect(int slot);

    const StageData* LoadedLevel() const override { return m_loadedLevel; }
    const StageData& LivePlayingStage() const override { return *m_livePlayingStage; }
    bool IsStageFinish() const override { return m_stageFinished; }
    void AddCollect(Position, int slot, std::string_view) override { AICollect(slot); }
    void TriggerCollect(TBlockColor color, std::string_view, Position) override { AICollect(color); }

private:
    const StageData* m_loadedLevel = nullptr;
    const StageData* m_livePlayingStage = nullptr;
    bool m_stageFinished = false;
};

// Draws nothing, and knows the lengths of animations from the live board's view.
class SimulationView : public BoardView {
public:
    explicit SimulationView(const BoardView& live) : m_live(live) {}
    float GetDuration(std::string_view name) const override { return m_live.GetDuration(name); }

private:
    const BoardView& m_live;
};

class AIBlockArea : private CountingHost, private SimulationView, public GameArea {
public:
    explicit AIBlockArea(const BoardView& liveView);
    ~AIBlockArea() override;

    // Copies the live board into this one. What was collected here starts at zero.
    void AICopyArea(const GameArea& area);
    // Runs the board until it is at rest, in steps of 0.03 s from the given time. An obstacle turn ends the run too.
    // False when 10 simulated seconds were not enough.
    bool RunToRest(double startTime);
    // Pieces collected since the copy, by target slot.
    std::array<int, StageData::CollectSlots>& AICollected() { return AICollectCount; }

    using GameArea::CreateBlock;
    LogicBlock* CreateBlock() override;
    LogicBlock* GetFreeCapBlock() override;

private:
    void CopyLevel(const GameArea& area);

    std::deque<LogicBlock> m_pieces;
    int m_copiedVersion = -1;
};
