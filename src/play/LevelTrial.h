// Many games of the bot on one level, and what they tell its designer: how often it is won, how close the losses are,
// how long the end bonus takes, and which star scores follow.
#pragma once

#include <functional>
#include <ostream>

#include "play/LevelRunner.h"

class LevelTrial : private LevelWindows, private LevelListener {
public:
    // What the columns of a report mean.
    static void PrintHead(std::ostream& out);

    explicit LevelTrial(LevelRunner& game);
    ~LevelTrial() override;

    // Plays so many games, the first with this seed and each next one with a seed that is one higher. A level with a
    // seed of its own always has the same board; then only the bot's choices differ.
    void Play(const std::function<std::shared_ptr<StageData>()>& read, int firstSeed, int games);
    // The part of the games that was won.
    double WonShare() const { return static_cast<double>(m_wins.size()) / std::max(m_games, 1); }
    // The report as one line.
    void Print(std::ostream& out, const std::string& name) const;

private:
    struct Win {
        int movesUsed = 0;
        int movesLeft = 0;
        double bonusTime = 0;  // seconds
        int points = 0;        // when the bonus began
        int finalPoints = 0;
    };

    void ShowEndBonus(float) override;
    void OnLevelWon() override;

    void PlayGame(std::shared_ptr<StageData> level, int seed, int botSeed);
    // The share of the targets that the game still lacks.
    double Lacking() const;
    std::array<int, 3> StarScores() const;

    LevelRunner& m_game;
    Win m_win;  // of the running game
    double m_bonusStart = 0;

    std::vector<Win> m_wins;
    int m_games = 0;
    int m_shuffled = 0;    // games with at least one shuffle
    double m_lacking = 0;  // of all lost games
};
