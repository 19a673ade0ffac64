// Games of a hasty player on one level. Each must come to an end, never lose or double a piece, show every piece as it
// is where somebody looks on, and be the same at any frame rate.
#pragma once

#include <functional>

#include "play/HastyPlayer.h"
#include "play/LevelRunner.h"

class LevelRush : private LevelWindows {
public:
    enum class Pace { Calm, Quick, Frantic };
    static constexpr std::array FrameRates{60, 30, 90, 144};
    // The board and the points at every beat, until the level is over or its end bonus begins.
    using Record = std::vector<uint64_t>;

    explicit LevelRush(LevelRunner& game);
    ~LevelRush() override;

    // Plays a game at 30, 60, 90 and 144 frames a second. This and the next throw when something goes wrong.
    Record Play(const std::function<std::shared_ptr<StageData>()>& read, int seed, Pace pace);
    Record PlayGame(std::shared_ptr<StageData> level, int seed, Pace pace, int frameRate);

private:
    // How many beats in a row the picture of a resting piece was wrong.
    struct WrongPicture {
        const LogicBlock* piece = nullptr;
        int beats = 0;
    };

    void ShowEndBonus(float) override { m_isBonus = true; }
    // What the booster bar does with a tap on the board.
    void SelectTarget(Position cell) override;
    void EndItem();

    void Touch(HastyPlayer::Finger finger, Position cell);
    uint64_t Fingerprint() const;
    // These throw when the board contradicts itself; and when a piece that the player may swap isn't seen, or shows
    // something else than it is.
    void CheckBoard();
    void CheckRest();
    void CheckCounts() const;
    void CheckPictures();
    [[noreturn]] void Fail(const std::string& what, Position cell) const;

    LevelRunner& m_game;
    bool m_isBonus = false;
    int m_beat = 0;
    Position m_touched;  // where the finger came down
    bool m_isItemAtWork = false;
    int m_restsWithDazed = 0;  // beats in which the board rested with a dazed virus
    std::array<std::array<WrongPicture, BoardRows>, BoardColumns> m_wrongPictures{};
};
