// The state in which a level is played. It owns the level controller and all that shows it, pumps the controller once a
// frame, hands it the player's touches, and goes on to the next level after a win and to the same one after a loss.
#pragma once

#include <memory>
#include <string>

#include "boardview/BoardScreen.h"
#include "core/GameState.h"
#include "levelui/PlainHead.h"
#include "levelui/PlainLevelWindows.h"
#include "play/GameLogic.h"
#include "rewards/PlayerInLevel.h"

class LevelState : public GameState {
public:
    enum class Outcome { Running, Won, Lost };

    LevelState();
    ~LevelState() override;

    // The level of the next entry: a stage's number, or the path of a level file.
    static void Choose(const std::string& level) { s_chosen = level; }
    static bool HasChoice() { return !s_chosen.empty(); }

    void Update() override;
    // A pop-up pauses the level; it goes on when the last one closes, unless its moves are spent.
    void PopUpWindow(ModalWindow* window) override;
    bool ClosePopUpWindow(bool bClose, bool bCloseAfterHide) override;

    // Of the level that was played last, until the next one has begun.
    Outcome LastOutcome() const { return m_outcome; }
    // Begins the chosen level, in the place of the running one.
    void StartLevel();

    void PopUpQuitGameUI(bool confirm) override {}
    void QuitChallenge(bool submitData) override {}
    void QuitGame() override;
    void PopUpGameEndUI() override { QuitGame(); }
    void PopUpGameEndSpecialUI() override { QuitGame(); }
    void PopUpRetryUI(bool) override { EndLevel(GameLogic::Singleton->IsStageFinish() ? Outcome::Won : Outcome::Lost); }
    void PopUpChallengeStageUI(bool) override { EndLevel(Outcome::Won); }
    void BackToMap() override {}

protected:
    void DoDeInitState() override;

private:
    void EndLevel(Outcome outcome);
    void ConnectTouches();

    static inline std::string s_chosen;

    BoardScreen m_screen;
    GameLogic m_logic;
    PlayerInLevel m_player;
    PlainLevelWindows m_windows;
    PlainHead m_head{m_windows.Banner};
    Outcome m_outcome = Outcome::Running;
    int m_framesToIntro = 0;  // 0 once it plays
    double m_endTime = 0;     // of the level, on the engine's clock
    std::array<int, 4> m_gestures{};
};
