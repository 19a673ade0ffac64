// What follows a level, decided in one place: the story of its end, the stars that drop into the piggy bank, the reward
// of a hard stage, and the result. All is booked and granted before the first of them shows, so whoever ends the game
// in between keeps what was won. The story and the reward that he hasn't seen then come on the map.
//
//     const LevelResult result = m_after.Book(bShowReduceHeart);
//     m_after.ShowNext();
#pragma once

#include <deque>
#include <functional>

#include "engine/base/Life.h"
#include "leveldata/GameRewards.h"
#include "play/LevelResult.h"
#include "rewards/PiggyManager.h"

class LevelHead;
class LevelWindows;

class AfterLevel : public engine::Living {
public:
    // The stars fly from that head; the story is told by those windows.
    AfterLevel(LevelHead& head, LevelWindows& windows) : m_head(head), m_windows(windows) {}

    LevelResult Book(bool bShowReduceHeart);
    // Books the chosen level, which was won in an earlier run of the game.
    static void BookLate(const LevelResult& result);
    // Shows on the map what an earlier run has left untold, one after the other. Until then the counters leave out what
    // it has brought.
    static void TellLate();
    static void HoldLateReward();
    // Shows the first window, each time it is called the next one. The windows call it when they are over.
    void ShowNext();

private:
    using Step = std::function<void()>;

    void AddStory();
    void AddNewBank();
    void AddStars(const PiggyManager::Win& win);
    void AddReward(const GameRewards& rewards);
    void AddResult(const LevelResult& result, bool bShowReduceHeart);
    engine::Call Next() {
        return Tied([this] { ShowNext(); });
    }

    LevelHead& m_head;
    LevelWindows& m_windows;
    std::deque<Step> m_steps;
};
