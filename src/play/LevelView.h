// What the level controller and the obstacle turns tell the screen, beyond what the board's own rules tell it. As
// there, nothing here changes the board, and the level never waits for the screen: it asks how long things last.
#pragma once

#include <span>

#include "board/BoardView.h"
#include "core/PurchasedItem.h"
#include "engine/base/Math.h"
#include "leveldata/HiddenBlockData.h"

// One piece of the shuffle: the picture flies from where the piece stood to where it stands now.
struct ShuffleFlight {
    GameBlock* block = nullptr;
    Position to;
};

// A collected piece on its way to the level's head.
struct CollectFlight {
    std::string_view animation;
    std::string_view picture;
    Position from;
    int slot = 0;
    float delay = 0;
};

class LevelView : public BoardView {
public:
    // The cells of a new level are known: their place on the screen is set, touches may be wired.
    virtual void OnLevelLoaded() {}
    // The opening board stands: draws every cell, border, portal and belt, and hides what the intro brings in.
    virtual void DrawLevel() {}
    // A rope on the right or lower side of the cell, unless it is drawn already.
    virtual void DrawRope(Position cell, TDirection side) {}
    // Where the cell is in the world, for what flies from there or to it.
    virtual engine::Vector3 WorldOf(Position cell) const { return {}; }
    // Shows the pieces and layers one after the other; play starts by itself.
    virtual void PlayIntro() {}
    // Play starts: what has not come in yet begins to do so within so many seconds.
    virtual void HurryIntro(float seconds) {}
    // In place of the intro: everything is there at once.
    virtual void ShowBoard() {}
    // Once a frame: puts every piece where it belongs.
    virtual void DrawGraphics() {}
    // What is wrong with the picture of a piece that rests, which must be seen on its cell, whole and with its own
    // looks; null when nothing is. For tests.
    virtual const char* FaultOf(const GameBlock& block) const { return nullptr; }
    // The music of the mode that is played.
    virtual void PlayMusic() {}
    // Removes everything that was made for the level.
    virtual void OnLevelLeft() {}

    // What stands on the cell can't be moved, or hit, and says so.
    virtual void Refuse(Position cell) {}
    // A finger holds the piece, or no more.
    virtual void SetPressed(GameBlock& piece, bool pressed) {}
    // For tutorials: lifts a cell above their mask, with all that stands on it, or its piece alone; or puts them back.
    virtual void SetHighLight(bool on, Position cell, bool lightBackground, bool lightBlock) {}
    // The same for the exits of fruit.
    virtual void HighLightBaskets(bool on) {}
    // The frame around the piece chosen by a tap; none for the unavailable cell.
    virtual void SelectFrame(Position cell) {}
    virtual void PlayExchangeEffect(Position first, Position second) {}
    // The exchange item: the first piece is marked; then a hand carries it to its new place. None: the hand lets go.
    virtual void MarkExchange(Position cell, bool marked) {}
    virtual void ShowExchangeHand(GameBlock* carried) {}

    // Pulses the pieces of a possible move.
    virtual void ShowHelp(std::span<const Position> cells) {}
    virtual void ClearHelp(std::span<const Position> cells) {}

    // The icon of a booster flies to the piece that it has changed, which shows its new kind on arrival.
    virtual void PlayPreGameItem(GameBlock& block, std::string_view picture, float delay) {}
    // A move counter's worth of moves flies to the head: 3 from a booster, 2 from a pet, else bought ones.
    virtual void PlayAddStep(int steps) {}
    // The eaten piece flies to a target, which PlayCollect shows, and doesn't burst.
    virtual void LiftOff(GameBlock& block) {}
    virtual void PlayCollect(const CollectFlight& flight) {}
    virtual void PlayPetPower(Position from, TBlockColor color) {}
    // An item won from a box flies to the booster bar.
    virtual void PlayGetItem(Position from, PurchasedItem item) {}
    // The colour-bomb item throws a piece of the same look at this one, which is eaten when it arrives.
    virtual void PlayItemAColor(GameBlock& block) {}

    // A left-over move flies from the head to the piece that it turns into a special.
    virtual void PlayStepReward(Position to) {}
    // The board leaves the screen, after `delay` seconds, within `duration` seconds.
    virtual void SlideBoardOut(float delay, float duration) {}
    // Makes room below the board, or takes it back.
    virtual void LiftBoard(bool up, float duration) {}

    virtual void PlayShuffle(std::span<const ShuffleFlight> flights) {}

    // The bubble has its new colour already.
    virtual void PlayBubbleChange(GameBlock& bubble, TBlockColor oldColor, float delay) {}
    // A belt carries the piece to the next cell, over a gap where the belt has one.
    virtual void PlayBeltMove(GameBlock& block, Position to, bool gap) {}
    // The bottle shoots; its jets land together.
    virtual void PlayJets(Position bottle, TBlockColor color, std::span<const Position> targets) {}
    // The piece that the virus gave back appears, and the one it has taken turns into it.
    virtual void PlayVirusMove(Position from, Position to, TSpecialBlock kind) {}
    // `to` is unavailable where the virus found no neighbour.
    virtual void PlayVirusFission(Position from, Position to) {}
    virtual void PlayChocolateGrow(Position from, Position to, bool fromMachine) {}

    virtual void DrawHiddenBlock(const HiddenBlock& block) {}
    // The hidden block flies to the icon of its target, or just goes where the slot is -1.
    virtual void TakeHiddenBlock(const HiddenBlock& block, int slot) {}
};

// A level without a screen: it only knows how long things last.
class SilentLevelView : public LevelView {
public:
    SilentLevelView() = default;
    explicit SilentLevelView(AnimationLengths lengths) : m_durations(std::move(lengths)) {}

    float GetDuration(std::string_view name) const override { return m_durations.GetDuration(name); }

private:
    SilentBoardView m_durations;
};
