// The board of a running level on the screen: draws what the rules tell it. It never changes the board, and the rules
// never wait for it; how long things last comes from the stored animations, which games without a screen read too.
//
// The frame pass is in BoardScreen.cpp, what happens to pieces and cells in PieceScreen.cpp, flights in
// EffectScreen.cpp, the turns of obstacles in ObstacleScreen.cpp, how a level comes and goes in IntroScreen.cpp.
#pragma once

#include <deque>

#include "anim/AgileManager.h"
#include "anim/EffectManager.h"
#include "board/LevelCall.h"
#include "boardview/BlockView.h"
#include "boardview/BoardOverlays.h"
#include "boardview/BoardStage.h"
#include "boardview/GameTransporter.h"
#include "boardview/GridView.h"
#include "boardview/LevelPictures.h"
#include "boardview/SpecialBlockView.h"
#include "engine/scene/Motion.h"
#include "engine/scene/Templates.h"
#include "play/LevelView.h"

class GameLogic;

class BoardScreen : public LevelView {
public:
    // Makes the components that the board's templates use known. Before the first of them is loaded.
    static void RegisterComponents();
    // Makes the scene. The managers of animations and effects are there already.
    BoardScreen();

    const BoardStage& Stage() const { return m_stage; }

    float GetDuration(std::string_view name) const override { return m_lengths.Of(name); }

    // Whether the pictures are there of all that the level may show. Asking keeps them there.
    bool HasItsPictures() const { return m_pictures.AreThere(); }

    void OnLevelLoaded() override;
    void DrawLevel() override;
    engine::Vector3 WorldOf(Position cell) const override { return m_stage.WorldOf(cell); }
    void DrawRope(Position cell, TDirection side) override { m_grid.DrawRope(cell, side); }
    void PlayIntro() override;
    void HurryIntro(float seconds) override;
    void ShowBoard() override;
    void DrawGraphics() override;
    const char* FaultOf(const GameBlock& block) const override;
    // Draws the cell's layers anew, and answers what has changed with that: nothing where they were right. For tests.
    std::string Redraw(Position cell);
    void PlayMusic() override;
    void OnLevelLeft() override;
    void SlideBoardOut(float delay, float duration) override;
    void LiftBoard(bool up, float duration) override;

    void RefreshBlockSprite(GameBlock& block) override { ViewOf(block).Refresh(block); }
    void ResetBlock(GameBlock& block) override { ViewOf(block).Reset(); }
    void EnableAndPlayAnim(GameBlock& block, std::string_view name) override;
    void StopAnim(GameBlock& block) override;
    void EmitAttachedParticle(GameBlock& block) override;
    void SetDepth(GameBlock& block, int depth) override { ViewOf(block).SetDepth(depth); }
    void SetVisible(GameBlock& block, bool visible) override { ViewOf(block).Root.SetActive(visible); }
    void SetTransPos(GameBlock& block, float x, float y, float z) override;
    void SetTransScale(GameBlock& block, float x, float y, float z) override;
    void SetTransRotations(GameBlock& block, float x, float y, float z) override;
    void ShowBlockSprite(GameBlock& block, bool visible) override { ViewOf(block).SetHidden(!visible); }
    void AddImpact(GameBlock& block, float speedX, float speedY, float delay) override;
    void Wink(GameBlock& block) override { ViewOf(block).Wink(block); }
    void EnterPortal(GameBlock& block) override;
    void CoverPiece(GameBlock& block) override;

    void ProcessGridSprites(int x, int y, bool show) override { m_grid.ProcessGridSprites(x, y, show); }
    void RefreshFlowers(int x, int y) override;
    void FillBottle(Position pos, int filled) override;
    void ShowGenerated(const DelyGen& generated) override;
    void RaiseFlame(std::span<const Position> path) override;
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

    void Refuse(Position cell) override;
    void SetPressed(GameBlock& piece, bool pressed) override { ViewOf(piece).SetPressed(pressed); }
    void SetHighLight(bool on, Position cell, bool lightBackground, bool lightBlock) override;
    void HighLightBaskets(bool on) override { m_grid.HighLightBaskets(on); }
    void SelectFrame(Position cell) override;
    void PlayExchangeEffect(Position first, Position second) override;
    void MarkExchange(Position cell, bool marked) override;
    void ShowExchangeHand(GameBlock* carried) override;
    void ShowHelp(std::span<const Position> cells) override;
    void ClearHelp(std::span<const Position> cells) override;

    void PlayAnimation(const BoardAnimation& animation) override;
    void PlayRainbowEffect(Position pos, std::string_view sound, float speed, float delay) override;
    void PlayRainbowTarget(Position pos, TBlockColor tint, float speed, float delay) override;
    void PlayBigCross(Position pos) override;
    void PlayFlyBomb(Position from, Position to, TBlockColor color, TSpecialBlock carried, float delay) override;
    void LiftOff(GameBlock& block) override { ViewOf(block).LiftOff(); }
    void PlayCollect(const CollectFlight& flight) override;
    void PlayPreGameItem(GameBlock& block, std::string_view picture, float delay) override;
    void PlayAddStep(int steps) override;
    void PlayPetPower(Position from, TBlockColor color) override;
    void PlayGetItem(Position from, PurchasedItem item) override;
    void PlayItemAColor(GameBlock& block) override;
    void PlayStepReward(Position to) override;
    void PlayShuffle(std::span<const ShuffleFlight> flights) override;
    void PlaySound(std::string_view name) override;
    void AddForcusEffect(Position pos, float startDuration, float endDuration, float intensity, float delay) override;
    void AddShockWavesEffect(Position pos) override;
    void AddShakeCameraEffect(float xShake, float yShake, float speed, float time, float delay) override;

    void PlayBubbleChange(GameBlock& bubble, TBlockColor oldColor, float delay) override;
    void PlayBeltMove(GameBlock& block, Position to, bool gap) override;
    void PlayJets(Position bottle, TBlockColor color, std::span<const Position> targets) override;
    void PlayVirusMove(Position from, Position to, TSpecialBlock kind) override;
    void PlayVirusFission(Position from, Position to) override;
    void PlayChocolateGrow(Position from, Position to, bool fromMachine) override;
    void DrawHiddenBlock(const HiddenBlock& block) override;
    void TakeHiddenBlock(const HiddenBlock& block, int slot) override;
    void ShowSpecialBlock(const SpecialBlock& block) override { m_specialBlocks.Show(block); }
    void RefreshSpecialBlock(const SpecialBlock& block) override { m_specialBlocks.Refresh(block); }
    void PlaySpecialBlockHit(const SpecialBlock& block) override;
    void RemoveSpecialBlock(const SpecialBlock& block) override { m_specialBlocks.Remove(block); }

private:
    static constexpr int FlightDepth = 60, ItemDepth = 80;

    struct Waiting {
        float seconds = 0;
        LevelCall call;
    };

    // The running level.
    static GameLogic& Logic();
    BlockView& ViewOf(const GameBlock& block);
    BlockView* ViewAt(Position cell);
    // Where something of the level's head or bar is, in the space that effects fly in.
    engine::Vector3 FromWorld(engine::Vector3 world) const { return m_stage.CapsPool.ToLocal(world); }
    engine::Vector3 ScreenCenter() const { return FromWorld({}); }
    // Plays a clip on a piece after a while, unless the piece has been put to another use by then.
    void PlayLater(BlockView& view, std::string_view clip, float delay);
    // Plays a stored animation on any other object.
    static void PlayClip(engine::Object object, std::string_view name);

    // An effect that will play at a place of the board; Play starts it.
    std::shared_ptr<EffectBase> Effect(std::string_view name, engine::Vector3 place, float delay = 0) const;
    std::shared_ptr<EffectBase> Effect(std::string_view name, Position cell, float delay = 0) const {
        return Effect(name, BoardStage::PlaceOf(cell), delay);
    }
    // A picture that will fly between two places of the board along a stored animation; Play starts it.
    using Flying = std::shared_ptr<AgileManager::Mode1Agile>;
    Flying Flight(std::string_view animation, std::string_view picture, engine::Vector3 from, engine::Vector3 to,
                  int depth = FlightDepth) const;
    Flying Flight(std::string_view animation, std::string_view picture, Position from, Position to,
                  int depth = FlightDepth) const {
        return Flight(animation, picture, BoardStage::PlaceOf(from), BoardStage::PlaceOf(to), depth);
    }
    // A picture that lies on another one that flies, and moves along a stored animation of its own.
    static Flying Part(std::string_view animation, std::string_view picture, float size, int depth = FlightDepth + 1);
    Flying VirusFlight(std::string_view animation, std::string_view eyes, TSpecialBlock kind, Position from,
                       Position to) const;
    // The piece is hidden while something flies in its place, unless it is put to another use meanwhile.
    static const Flying& InPlaceOf(BlockView& view, const Flying& flight);

    static bool FliesToTarget(const BlockView& virus, std::string_view leaving);
    void HoverBefore(const Flying& flying, const CollectFlight& flight) const;
    void PlayCollectTick();

    // The effect's name in the colour that fits the cell.
    PieceName EffectAt(Position pos, std::string_view effect, TBlockColor color) const;
    // How many bombs are going off at this moment; and the same with a new one.
    int BlastsNow() const;
    int CountBlast();

    // Makes the call in so many seconds, unless the level is left before.
    void After(float seconds, const LevelCall& call) { m_calls.push_back({seconds, call}); }
    void RunCalls();

    void ShowNewLayer(Position cell);

    // Makes what the level will play before it begins.
    static void PreloadEffects();
    void DrawBlock(GameBlock& block, Position cell);
    void ClipEntering(const GameBlock& block, BlockView& view, Position cell);
    void ShowAtEntrance(const GameBlock& block, engine::Sprite& mirror, Position cell, float left);
    void DrawFlashWave();
    void PulseLastCells();
    // Answers how long the flame takes for that step.
    float RaiseFlameByOne(Position from, Position to, float delay, bool isLast);
    void BringInBlock(GameBlock& block, Position cell, float delay);
    // Behind a door, stones wait until it is there.
    void BringInLayers(Position cell, float delay, float doorDelay);

    AnimationLengths m_lengths{engine::Templates::Folder().parent_path()};
    BoardStage m_stage;
    LevelPictures m_pictures;
    GridView m_grid;
    GameTransporter m_gameTransporter;
    SpecialBlockView m_specialBlocks;
    BoardOverlays m_overlays;
    std::vector<Waiting> m_calls;
    engine::Object m_blockTemplate;
    ColorBombs m_colorBombs{engine::Templates::Get("Effects/Rainbow"), m_stage.CapsPool};
    std::deque<BlockView> m_blocks;  // by the piece's ID

    // The wave of light over resting pieces. Times are on the level's clock.
    double m_flashStart = 0;  // 0 for none
    Position m_flashFrom;
    float m_flashInterval = 0;

    // Of the engine's time, and how many came close together.
    double m_lastBlast = 0, m_lastCollect = 0;
    int m_blasts = 0, m_collectTicks = 0;

    double m_pulseStart = 0;         // of the engine's time; 0 for none
    Position m_rainbowFrom;          // the colour bomb that opened last; its beams start there
    GameBlock* m_carried = nullptr;  // by the hand of the exchange item
    engine::Object m_exchangeMark;
    engine::Motion m_slide;  // of the whole board, out of the screen
};
