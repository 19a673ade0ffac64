// What the rules tell the screen. Nothing here changes the board, and the rules never wait for the screen: where the
// end of an animation has consequences, they ask for its length and make the call themselves.
// Every telling is optional; a view overrides what it shows.
#pragma once

#include <optional>
#include <span>
#include <string>
#include <string_view>

#include "anim/AnimationLengths.h"
#include "core/PuzzleEnums.h"
#include "leveldata/Position.h"

class GameBlock;
class SpecialBlock;
struct DelyGen;

// A stored animation that the rules start.
struct BoardAnimation {
    enum class Target {
        Piece,      // the piece on the cell itself
        PieceCopy,  // a copy of it
        Cell,       // a flying sprite that starts at the cell
        Layer2,     // a flying sprite in place of the cell's obstacle layer, which is hidden when it starts
        BigGrid,    // the big grid with its origin at the cell
        Bottle,     // the jet bottle on the cell
    };

    std::string_view name;
    Target target = Target::Piece;
    Position cell;
    std::string_view picture = {};
    std::string_view sound = {};
    Position to = Position::UnAvailablePos;  // where it flies, if it flies to a cell
    float delay = 0;
};

class BoardView {
public:
    virtual ~BoardView() = default;

    // Seconds that a stored animation or a pooled effect plays, its delay not counted. Throws for an unknown name.
    virtual float GetDuration(std::string_view name) const = 0;

    // The piece's kind, colour or state has changed.
    virtual void RefreshBlockSprite(GameBlock& block) {}
    virtual void ResetBlock(GameBlock& block) {}
    virtual void EnableAndPlayAnim(GameBlock& block, std::string_view animName) {}
    virtual void StopAnim(GameBlock& block) {}
    virtual void EmitAttachedParticle(GameBlock& block) {}
    virtual void SetDepth(GameBlock& block, int depth) {}
    virtual void SetVisible(GameBlock& block, bool visible) {}
    virtual void SetTransPos(GameBlock& block, float x, float y, float z) {}
    virtual void SetTransScale(GameBlock& block, float x, float y, float z) {}
    virtual void SetTransRotations(GameBlock& block, float x, float y, float z) {}
    // Shows or hides the picture alone; the piece's other parts stay as they are.
    virtual void ShowBlockSprite(GameBlock& block, bool visible) {}
    // Pushes the piece's picture out and lets it swing back.
    virtual void AddImpact(GameBlock& block, float speedX, float speedY, float delay) {}
    virtual void Wink(GameBlock& block) {}
    // The piece starts to fall out of a portal; its upper part still shows at the entrance.
    virtual void EnterPortal(GameBlock& block) {}
    // Something else takes the piece's cell; the piece is about to leave the board.
    virtual void CoverPiece(GameBlock& block) {}

    // Draws the cell's layers from its flags and state; `show` decides on its jelly only.
    virtual void ProcessGridSprites(int x, int y, bool show) {}
    virtual void AddGridFlash(Position pos, TBlockColor color, float delay) {}
    virtual void AddRainbowGridFlash(Position pos, TBlockColor color, float delay) {}
    virtual void AddGridParticleEffect(std::string_view effectName, std::string_view audioName, Position pos,
                                       float delay = 0, TBlockColor color = TBlockColor::None) {}
    virtual void AddFlyParticleEffect(std::string_view effectName, Position startPos, Position endPos,
                                      float startDelay) {}
    virtual void AddBlockFlash(Position start, float interval) {}
    // The petals of a flower have changed; without its flag the flower is gone.
    virtual void RefreshFlowers(int x, int y) {}
    // A jet bottle was hit and is now filled so far, 3 for full.
    virtual void FillBottle(Position pos, int filled) {}
    // What a piece left behind in its surroundings appears, after its time.
    virtual void ShowGenerated(const DelyGen& generated) {}
    // A flame has risen from the first of these cells to the last; what it passed falls into its old ones.
    virtual void RaiseFlame(std::span<const Position> path) {}
    // A flame has reached the torch on the cell.
    virtual void LightTorch(Position pos) {}
    // One hit point of a big grid is gone; `life` are left.
    virtual void HitBigGrid(Position origin, int id, int life) {}
    virtual void RemoveBigGrid(Position origin) {}
    virtual void ShowSpecialBlock(const SpecialBlock& block) {}
    virtual void RefreshSpecialBlock(const SpecialBlock& block) {}
    virtual void PlaySpecialBlockHit(const SpecialBlock& block) {}
    virtual void RemoveSpecialBlock(const SpecialBlock& block) {}

    virtual void PlayAnimation(const BoardAnimation& animation) {}
    // The colour bomb on the cell opens, with a sound that lasts until its beams have faded; its picture is hidden
    // meanwhile. Speed 0 is the effect's own.
    virtual void PlayRainbowEffect(Position pos, std::string_view sound, float speed, float delay) {}
    // A beam carries the picture of the cell's piece if that is being eaten, or of its obstacle where no piece stands.
    virtual void PlayRainbowTarget(Position pos, TBlockColor tint, float speed, float delay) {}
    // The piece that will send three rays up and down, and three to the sides, swells until it is eaten.
    virtual void PlayBigCross(Position pos) {}
    // The flight of a flying bomb, which may carry another special.
    virtual void PlayFlyBomb(Position from, Position to, TBlockColor color, TSpecialBlock carried, float delay) {}

    virtual void AddForcusEffect(Position pos, float startDuration, float endDuration, float intensity, float delay) {}
    virtual void AddShockWavesEffect(Position pos) {}
    virtual void AddShakeCameraEffect(float xShake, float yShake, float speed, float time, float delay = 0) {}
    virtual void PlaySound(std::string_view name) {}
};

// A view without a screen: it only knows how long things last. Tests, simulations and the terminal play with it.
class SilentBoardView : public BoardView {
public:
    // Every animation has length 0.
    SilentBoardView() = default;
    explicit SilentBoardView(AnimationLengths lengths) : m_lengths(std::move(lengths)) {}

    float GetDuration(std::string_view name) const override { return m_lengths ? m_lengths->Of(name) : 0; }

private:
    std::optional<AnimationLengths> m_lengths;
};
