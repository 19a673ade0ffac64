// Where the player is, and how far a new player has come. The numbers are stored; the names are reported.
#pragma once

#include <string_view>

enum class TAppFlow : int {
    LoginScreen,
    Map,
    ChallengeScreen,
    GameMode_Challenge,  // the GameMode_ flows: a level of that kind is being played
    GameMode_Normal,
    GameMode_Riddle,
    RiddleScreen,
    TreeScreen,
};

// A level is being played, of whichever kind.
constexpr bool IsOfLevel(TAppFlow flow) {
    return flow == TAppFlow::GameMode_Challenge || flow == TAppFlow::GameMode_Normal ||
           flow == TAppFlow::GameMode_Riddle;
}

enum class StateEnum : int {
    Login,  // the map, and the title screen
    Game,   // a level
};

// The steps of the first run. Each counts once, and only as the very next one.
enum class StarterStep : int {
    GameInited,
    ShowLogin,
    ClickPlayBtn,
    FinishComic,
    Stage1Started,
    Stage1UseStep1,
    Stage1UseStep2,
    Stage1UseStep3,
    Stage1Win,
    SawMap,
    Stage2Clicked,
    Stage2Started,
    ShowChallengeNotice,
    ClickNoticeBtn,
    ShowChallengeUI,
    ClickStartBtn,
    StartChallenge,
};

std::string_view NameOf(StarterStep step);
