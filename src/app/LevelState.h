// The state in which a level is played. It owns the level controller and all that shows it, pumps the controller once a
// frame, hands it the player's touches, and pops up the windows before, within and after a level.
#pragma once

#include <string>

#include "boardview/BoardScreen.h"
#include "core/GameState.h"
#include "editor/LevelEditor.h"
#include "events/EventsInLevel.h"
#include "levelui/AfterLevel.h"
#include "levelui/UIGameBackground.h"
#include "levelui/UIGameChallengeHead.h"
#include "levelui/UIGameHead.h"
#include "levelui/WindowsInLevel.h"
#include "modes/UnbookedWin.h"
#include "modes/UnplayedLevel.h"
#include "play/GameLogic.h"
#include "rewards/LevelCounter.h"
#include "rewards/PlayerInLevel.h"
#include "tutorial/LevelTutorial.h"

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
    bool ClosePopUpWindow(bool bClose) override;
    void OnBackKey() override;

    // Of the level that was played last, until the next one has begun.
    Outcome LastOutcome() const;
    // Begins the chosen level, in the place of the running one. Throws where it can't be set up.
    void StartLevel();
    // The same. Where it can't be set up, the player is told, and is back where he chose it.
    void OnLoadLevel() override;

    void PopUpQuitGameUI(bool confirm) override;
    void QuitChallenge(bool submitData) override;
    void QuitGame() override;
    void PopUpGameEndUI() override;
    void PopUpGameEndSpecialUI() override;
    void PopUpRetryUI(bool bShowReduceHeart) override;
    void PopUpChallengeStageUI(bool refresh) override;
    void PopUpStageInfo() override;
    void BackToMap() override;

protected:
    void DoInitState() override;
    void DoDeInitState() override;

private:
    // What the player was offered for money came to nothing: the level goes on, or offers to continue again. Where a
    // pop-up is open, closing it does that.
    void ReturnToLevel();
    static void LoadChosenLevel();
    // Nothing was played: gives back what the level took.
    static void LeaveUnplayed();
    // The drawn level would be lost.
    static void AskToLeaveEditor(void (*leave)());
    void StartIntro();
    // The level is booked.
    void EndLevel(bool isWon);
    void ConnectTouches();

    static inline std::string s_chosen;

    LevelTutorial m_tutorial;
    BoardScreen m_screen;
    LevelEditor m_editor;
    GameLogic m_logic;
    PlayerInLevel m_player;
    LevelCounter m_counter;
    EventsInLevel m_events;
    UnbookedWin m_unbookedWin;
    UnplayedLevel m_unplayed;
    UIGameBackground& m_background;
    WindowsInLevel m_windows;
    UIGameHead& m_head;
    UIGameChallengeHead& m_challengeHead;
    AfterLevel m_after{m_head, m_windows};
    bool m_bGameLogicStarted = false;  // the intro has begun
    bool m_isEntered = false;          // the level of this entry was begun
    int m_waitLoadingCount = 0;        // frames that the intro has waited
    Outcome m_outcome = Outcome::Running;
    std::array<int, 4> m_gestures{};
};
