// Plays levels without a screen: it steps the game's loop on a clock of its own, makes swaps and hears the outcome. For
// the terminal, for tests and for measurements. While one lives, the game's clocks, settings and level controller are
// its own.
#pragma once

#include <filesystem>
#include <functional>
#include <memory>

#include "core/GameState.h"
#include "play/GameLogic.h"

class LevelRunner : private GameState, private LevelListener {
public:
    enum class Outcome { Running, Won, Lost };

    using MakeView = std::function<std::unique_ptr<LevelView>()>;

    // Reads the title's settings and the game's tables from the folder of assets, then makes the view of its levels.
    // Without one nobody looks.
    explicit LevelRunner(const std::filesystem::path& assets, const MakeView& makeView = {});
    ~LevelRunner() override;

    // Starts a level, whose pieces now come in. The seed decides every draw; 0 takes 1.
    void Begin(std::shared_ptr<StageData> level, int seed);
    // The same, and runs it until the player may move.
    void Start(std::shared_ptr<StageData> level, int seed);
    void Frame();
    // 60 at first.
    void SetFrameRate(int framesPerSecond) { m_frameTime = 1.0 / framesPerSecond; }
    // Runs until nothing changes any more, or the level is over; false when that takes more than five minutes.
    bool RunToRest();

    // Swaps two neighbours and runs to rest; false where the player could not swap them. A swap without a match is
    // undone.
    bool Swap(Position from, Position to);
    // Makes the move that the game would hint at.
    bool SwapByHint();
    // Accepts the offer to go on after a loss; false where there is none.
    bool GoOn(int steps);

    Outcome LevelOutcome() const { return m_outcome; }
    // Moves left: now, or when the level was won.
    int MovesLeft() const;

    // What has happened since the last swap.
    struct Events {
        std::array<int, ToNumber(TBlockColor::MaxCount)> Eaten{};    // by colour, or by the target of a special kind
        std::array<int, ToNumber(TBlockColor::MaxCount)> Cleared{};  // obstacles
        int SpecialsMade = 0;
        int Points = 0;
        bool Shuffled = false;
    };
    const Events& LastEvents() const { return m_events; }
    // Seconds that a player would have watched, all games together.
    double PlayedTime() const { return m_playedTime; }

private:
    std::unique_ptr<LevelView> m_view;

public:
    GameLogic Logic;

private:
    // The level state's part: the pop-ups at the end of a level.
    void PopUpQuitGameUI(bool) override {}
    void QuitChallenge(bool) override {}
    void QuitGame() override {}
    void PopUpGameEndUI() override { m_outcome = Outcome::Lost; }
    void PopUpGameEndSpecialUI() override { m_outcome = Outcome::Lost; }
    void PopUpRetryUI(bool) override { m_outcome = Outcome::Won; }
    void PopUpChallengeStageUI(bool) override { m_outcome = Outcome::Won; }
    void BackToMap() override {}

    void OnPieceEaten(TBlockColor kind) override { ++m_events.Eaten[ToNumber(kind)]; }
    void OnCleared(TBlockColor kind, int count) override { m_events.Cleared[ToNumber(kind)] += count; }
    void OnSpecialMade() override { ++m_events.SpecialsMade; }
    void OnScoreRises(int points) override { m_events.Points += points; }

    double m_frameTime = 1.0 / 60;
    double m_playedTime = 0;
    Outcome m_outcome = Outcome::Running;
    Events m_events;
};
