// Games of a hasty player on one level. Each is played at several frame rates and must be the same at all of them, come
// to an end, and never lose or double a piece.
#pragma once

#include <functional>

#include "play/HastyPlayer.h"
#include "play/LevelRunner.h"

class LevelRush : private LevelWindows {
public:
    enum class Pace { Calm, Quick, Frantic };

    explicit LevelRush(LevelRunner& game);
    ~LevelRush() override;

    // Plays a game at 30, 60, 90 and 144 frames a second. Throws when something goes wrong.
    void Play(const std::function<std::shared_ptr<StageData>()>& read, int seed, Pace pace);

private:
    // The board and the points at every beat, until the level is over or its end bonus begins.
    using Record = std::vector<uint64_t>;

    void ShowEndBonus(float) override { m_isBonus = true; }
    // What the booster bar does with a tap on the board.
    void SelectTarget(Position cell) override;
    void EndItem();

    Record PlayGame(std::shared_ptr<StageData> level, int seed, Pace pace, int frameRate);
    void Touch(HastyPlayer::Finger finger, Position cell);
    uint64_t Fingerprint() const;
    // Throws when the board contradicts itself.
    void CheckBoard() const;

    LevelRunner& m_game;
    bool m_isBonus = false;
    Position m_touched;  // where the finger came down
    Position m_exchangeFrom = Position::UnAvailablePos;
    bool m_isItemAtWork = false;
};
