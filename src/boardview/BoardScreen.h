// The board of a running level on the screen: draws what the rules tell it. It never changes the board, and the rules
// never wait for it; how long things last comes from one table that games without a screen read too.
//
// The frame pass is in BoardScreen.cpp, what happens to pieces and cells in PieceScreen.cpp, flights and board effects
// in EffectScreen.cpp, the intro in IntroScreen.cpp.
#pragma once

#include <deque>

#include "boardview/BlockView.h"
#include "boardview/BoardEffects.h"
#include "boardview/BoardStage.h"
#include "boardview/GridView.h"
#include "play/LevelView.h"

class BoardScreen : public LevelView {
public:
    // Makes the scene; the table holds the lengths of animations.
    explicit BoardScreen(const std::filesystem::path& lengths);

    float GetDuration(std::string_view name) const override { return m_lengths.GetDuration(name); }

    // --- The level as a whole ---
    void OnLevelLoaded() override;
    void DrawLevel() override;
    void DrawRope(Position cell, TDirection side) override { m_grid.DrawRope(cell, side); }
    void PlayIntro() override;
    void DrawGraphics() override;
    void PlayMusic() override;
    void OnLevelLeft() override;

    // --- Pieces ---
    void RefreshBlockSprite(GameBlock& block) override { ViewOf(block).Refresh(block); }
    void ResetBlock(GameBlock& block) override { ViewOf(block).Reset(); }
    void EnableAndPlayAnim(GameBlock& block, std::string_view name) override { ViewOf(block).PlayAnim(name); }
    void StopAnim(GameBlock& block) override;
    void SetDepth(GameBlock& block, int depth) override { ViewOf(block).SetDepth(depth); }
    void SetVisible(GameBlock& block, bool visible) override { ViewOf(block).Root.SetActive(visible); }
    void SetTransPos(GameBlock& block, float x, float y, float z) override;
    void SetTransScale(GameBlock& block, float x, float y, float z) override;
    void SetTransRotations(GameBlock& block, float x, float y, float z) override;
    void ShowBlockSprite(GameBlock& block, bool visible) override { ViewOf(block).Picture->SetEnabled(visible); }
    void AddImpact(GameBlock& block, float speedX, float speedY, float delay) override;
    void Wink(GameBlock& block) override { ViewOf(block).Wink(block); }

    // --- Cells ---
    void ProcessGridSprites(int x, int y, bool show) override;
    void RefreshFlowers(int x, int y) override { m_grid.RefreshFlowers(x, y); }
    void FillBottle(Position pos, int filled) override { m_grid.FillBottle(pos, filled); }
    void LightTorch(Position pos) override { m_grid.LightTorch(pos); }
    void HitBigGrid(Position origin, int id, int life) override;
    void RemoveBigGrid(Position origin) override { m_grid.RemoveBigGrid(origin); }
    void AddGridFlash(Position pos, TBlockColor color, float delay) override;
    void AddRainbowGridFlash(Position pos, TBlockColor color, float delay) override;
    void AddGridParticleEffect(std::string_view effectName, std::string_view audioName, Position pos, float delay,
                               TBlockColor color) override;
    void AddFlyParticleEffect(std::string_view effectName, Position startPos, Position endPos,
                              float startDelay) override;
    void AddBlockFlash(Position start, float interval) override;

    // --- Touches and hints ---
    void SetHighLight(bool on, Position cell) override;
    void SelectFrame(Position cell) override;
    void PlayExchangeEffect(Position first, Position second) override;

    // --- Flights and animations ---
    void PlayAnimation(const BoardAnimation& animation) override;
    void PlayCollect(const CollectFlight& flight) override;
    void PlaySound(std::string_view name) override;

    const BoardStage& Stage() const { return m_stage; }

private:
    BlockView& ViewOf(const GameBlock& block);
    BlockView* ViewAt(Position cell);

    // Where something of the level's head or bar is, in the space that effects fly in.
    engine::Vector3 FromWorld(engine::Vector3 world) const { return m_stage.CapsPool.ToLocal(world); }

    void DrawBlock(GameBlock& block, Position cell);
    void ClipEntering(const GameBlock& block, BlockView& view, Position cell);
    void DrawFlashWave();
    void PulseLastJellies();

    SilentBoardView m_lengths;
    BoardStage m_stage;
    GridView m_grid;
    BoardEffects m_effects;
    engine::Object m_blockTemplate, m_colorBombTemplate;
    std::deque<BlockView> m_blocks;  // by the piece's ID

    // The wave of light over resting pieces. Times are on the level's clock.
    double m_flashStart = 0;  // 0 for none
    Position m_flashFrom;
    float m_flashInterval = 0;

    double m_jellyPulseStart = 0;  // of the engine's time; 0 for none
};
