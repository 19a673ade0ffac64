// The windows around a running level besides its head: banners, the booster bar, the skip button, the story. Each
// closes by itself. Where the level waits for one, it goes on at once when there is none.
#pragma once

#include "board/LevelCall.h"
#include "core/PurchasedItem.h"
#include "engine/base/Math.h"
#include "leveldata/Position.h"

// What the target banner shows.
enum class TargetMode : int {
    StageTarget,
    AutoResort,  // no swap is possible, the board will be shuffled
    GameFailed,
    SugarDevir,
};

class LevelWindows {
public:
    virtual ~LevelWindows() = default;

    // Everything that stands around the board while it is played, except the head; and the way back.
    virtual void ShowUI() {}
    virtual void HideUI() {}

    virtual void ShowTargetBanner(TargetMode mode) {}
    virtual void HideTargetBanner() {}
    // Covers the screen while a level with a tutorial comes in.
    virtual void ShowTutorialMask(bool visible) {}

    // Five moves are left; a long cascade is over.
    virtual void ShowHurryUp(float seconds) {}
    virtual void ShowBlooming(float seconds) {}
    // The level is won and has a bonus to play: the banner, and the skip button in place of the booster bar.
    virtual void ShowEndBonus(float bannerSeconds) {}
    // Plays the story that ends a stage, then makes the call.
    virtual void ShowStageEndStory(int stage, const LevelCall& whenOver) { whenOver(); }

    // The booster bar.
    virtual void ResetItemBar() {}
    // The player aims a booster and has tapped a cell that it may be used on.
    virtual void SelectTarget(Position cell) {}
    // The piece that was chosen first for an exchange is gone: another can be chosen.
    virtual void OnExchangeChoiceLost() {}
    // A booster that was won on the board flies from there to its button.
    virtual void AddGetItemParticle(PurchasedItem item, const engine::Vector3& from) {}
    // Where moves that were bought after a loss fly from.
    virtual engine::Vector3 OfferPlace() const { return {}; }

    // The game area is blurred behind a window.
    virtual bool IsBlurred() const { return false; }
};
