// A live board written as text, and a host that runs it as the level controller does, without its effects.
//
// Each cell is a word: a colour (P G B Y R C) with the mark of its kind, or a piece without colour.
//   R plain   R| R- line bombs (column, row)   R* bomb   Rx X bomb   Rf flying bomb   Ro bubble   Rt time bomb   Rk key
//   R? random box   W colour bomb   w WenXiang   b bee   v V S viruses   s syrup   F flame   n m nuts   _ empty   .
//   hole
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "board/AIBlockArea.h"
#include "board/GameBlockArea.h"

class TestBoard : public BoardHost {
public:
    explicit TestBoard(std::string_view rows, int seed = 1);
    ~TestBoard() override;

    std::unique_ptr<StageData> loaded;  // change it before Start, or both levels after
    struct View : SilentBoardView {
        using SilentBoardView::SilentBoardView;
        void AddForcusEffect(Position, float, float, float, float) override { ++cameraMoves; }
        void AddShakeCameraEffect(float, float, float, float, float) override { ++cameraMoves; }
        void AddShockWavesEffect(Position) override { ++cameraMoves; }
        int cameraMoves = 0;
    } view;
    std::unique_ptr<GameBlockArea> area;
    std::vector<TBlockColor> collected;  // in the order in which the board reported them
    std::vector<TSpecialEffect> effects;
    int score = 0;
    int combos = 0;
    int movesClosed = 0;
    int refused = 0;
    int piecesHeard = 0;  // that landed
    int nutsHeard = 0;
    bool finished = false;
    bool swapMoving = false;

    StageData& Level() { return *area->PlayingStageData; }
    // Sets a cell flag in the loaded level and in the one being played.
    void Flag(int x, int y, GridFlag flag);
    void Target(int slot, TBlockColor kind, int count);
    // Lets plain pieces drop into every column from its top cell.
    void OpenTop();
    // Puts a piece of the text's kind on a cell.
    void Put(int x, int y, std::string_view word);

    // Exchanges two pieces and lets the board resolve it.
    bool Swap(Position a, Position b);
    // One frame of 1/60 s.
    void Step();
    // Runs until nothing moves and no turn is due; fails after a minute of game time.
    void Settle();
    // The board as text, in the form it is written in.
    std::string Text() const;

    const StageData* LoadedLevel() const override { return loaded.get(); }
    const StageData& LivePlayingStage() const override { return *area->PlayingStageData; }
    bool IsStageFinish() const override { return finished; }
    bool IsSwapMoving() const override { return swapMoving; }
    void ChangeBackSelected(Position, Position) override { ++refused; }
    void OnGameDropFinish(bool) override { ++movesClosed; }
    void SetSpecialEffectState(TSpecialEffect special, float duration) override;
    void HoldEffect(float seconds) override;
    void AddCombo(int, Position, int) override { ++combos; }
    void AddProgress(int progress, Position) override { score += progress; }
    void AddCollect(Position, int slot, std::string_view) override;
    void TriggerCollect(TBlockColor color, std::string_view, Position) override;
    void PlayEatEffect(GameBlock& block, int x, int y) override;
    void PlayDropSound() override { ++piecesHeard; }
    void PlayNutDropSound() override { ++nutsHeard; }
    void AddDelayFunc(float seconds, LevelCall call) override;

private:
    void RunEffect();

    double m_time = 0;
    double m_effectStart = 0;
    float m_effectDuration = 0;
    bool m_effectHasActed = false;
    struct Later {
        double time;
        LevelCall call;
    };
    std::vector<Later> m_later;
};

// The text with one blank between words and no blanks around lines.
std::string Tidy(std::string_view rows);
