// The state in which a level is played. It owns the level controller and all that shows it, pumps the controller once a
// frame, hands it the player's touches, and goes on to the next level after a win and to the same one after a loss.
#pragma once

#include <string>

#include "boardview/BoardScreen.h"
#include "core/GameState.h"
#include "levelui/PlainHead.h"
#include "levelui/PlainLevelWindows.h"
#include "levelui/UIGameBackground.h"
#include "play/GameLogic.h"
#include "rewards/PlayerInLevel.h"

class LevelState : public GameState {
public:
    enum class Outcome { Running, Won, Lost };

    LevelState();
    ~LevelState() override;

    // The level of the next entry: a stage's number, or the path of a level file.
    static void Choose(const std::string& level);
    static bool HasChoice() { return !s_chosen.empty(); }

    void Update() override;
    // A pop-up pauses the level; it goes on when the last one closes, unless its moves are spent.
    void PopUpWindow(ModalWindow* window) override;
    bool ClosePopUpWindow(bool bClose, bool bCloseAfterHide) override;
    void OnBackKey() override;

    // Of the level that was played last, until the next one has begun.
    Outcome LastOutcome() const { return m_outcome; }
    // Begins the chosen level, in the place of the running one.
    void StartLevel();

    void PopUpQuitGameUI(bool confirm) override { BackToMap(); }
    void QuitChallenge(bool submitData) override;
    void QuitGame() override;
    void PopUpGameEndUI() override;
    void PopUpGameEndSpecialUI() override { LeaveLost(); }
    void PopUpRetryUI(bool) override { EndLevel(m_logic.IsStageFinish() ? Outcome::Won : Outcome::Lost); }
    void PopUpChallengeStageUI(bool) override { EndLevel(Outcome::Won); }
    void BackToMap() override;

protected:
    void DoInitState() override;
    void DoDeInitState() override;

private:
    void EndLevel(Outcome outcome);
    // The board leaves under the banner of a loss.
    void LeaveLost();
    void LoadChosenLevel();
    void StartIntro();
    void ConnectTouches();

    static inline std::string s_chosen;

    BoardScreen m_screen;
    GameLogic m_logic;
    PlayerInLevel m_player;
    UIGameBackground& m_background;
    PlainLevelWindows m_windows{m_screen.Stage()};
    PlainHead m_head;
    bool m_bGameLogicStarted = false;  // the intro has begun
    bool m_isUnplayable = false;       // it can't be set up; the way leads back to the map
    int m_waitLoadingCount = -1;       // frames since the level was set up; -1 once the intro has begun
    Outcome m_outcome = Outcome::Running;
    double m_endTime = 0;  // of the level, on the engine's clock
    std::array<int, 4> m_gestures{};
};
