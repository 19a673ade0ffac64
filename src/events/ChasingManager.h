// The treasure hunt on the first days of the week, one a day. The first new stage that is won puts a chest on the road
// ahead. Whoever reaches it has some time to reach the key, and gets what the chest holds. A key that was missed
// appears once more after two wins.
#pragma once

#include "core/BaseManager.h"
#include "core/SecondClock.h"
#include "core/Stored.h"
#include "events/YearlyDays.h"
#include "leveldata/GameRewards.h"
#include "map/MapRoles.h"

class ChasingManager : public Manager<ChasingManager>, public ChasingEvent {
public:
    struct ChasingConfig {
        YearlyDays days;  // on the last one it is over
        int openLevel = 0;
        int activeLimit = 0;                      // minutes for the key
        int rewardInterval = 0, keyInterval = 0;  // stages to the chest, and from there to the key
        GameRewards rewards, randomRewards;       // one of the latter comes with the others
    };
    enum class ChasingState : int { UnStart, StartChasing, GetBox, GetKey, Finish, Fail };
    // What has yet to be told on the map.
    enum class ChasingViewState : int { None, StartChasing, GetBox, GetKey, KeyDestroy };

    ChasingManager();

    bool IsActive() const;
    // Looks what the time has changed.
    void CheckActive();
    // Whether something has happened that the player hasn't heard of, and that he hears of it now.
    bool HasNews() const { return IsActive() && m_viewState != ChasingViewState::None; }
    void TellNews();
    ChasingState State() const { return m_state; }
    bool IsHadBox() const { return m_hadBox; }
    bool IsFinishOrFail() const;

    // A stage was won, which is still the newest one.
    void ChangeStateWhenWin(int stage);
    int GetBoxStageId() const;
    int GetKeyStageId() const;
    // Each hunt ends at midnight. Zero where no key waits.
    engine::TimeSpan GetKeyActiveCountDown() const;

    // What the chest holds, drawn anew each time.
    GameRewards GetRewardItems() const;
    // Gives that, and ends the hunt of the day.
    void SendRewards(const GameRewards& rewards);

    // On the map; the appearance of each is played once.
    std::optional<Icon> Box() const override;
    std::optional<Icon> Key() const override;
    bool showBoxCreate = false, showKeyCreate = false;  // it comes next

private:
    void LoadChasingConfig();
    void ShowBoard();
    bool IsOpen();
    engine::TimeSpan GetActivityCountDown();
    void RefreshChasingData();
    // What the present day brings.
    void CheckDay();
    void CheckKeyActive();
    // Lets what the player hasn't heard of, or hasn't taken, wait for the map.
    void CheckViewState() const;
    void StartKey();
    // The state and its announcement.
    void Reach(ChasingState state, ChasingViewState view);

    ChasingConfig m_config;  // without a length where there is no table
    bool m_isActive = false;
    SecondClock m_checks;

    // The player's own time, which begins when he first could take part.
    Stored<engine::DateTime> m_userOpenDate{"Key_User_Open_Date_Chasing_Long"};
    Stored<engine::DateTime> m_lastStartDate{"Key_Last_Start_Chasing_Date_Long"};  // the day of what follows
    Stored<ChasingState> m_state{"Key_User_Chasing_State"};
    Stored<ChasingViewState> m_viewState{"Key_Chasing_View_State"};
    Stored<int> m_startStage{"Key_Start_Chasing_Stage"};
    Stored<int> m_keyCount{"Key_Key_Generate_Times"};
    Stored<engine::DateTime> m_keyStart{"Key_Chasing_Start_Limit_Date_Long"};
    Stored<bool> m_hadBox{"Key_Chasing_Had_Box"};
    Stored<int> m_winsSinceKey{"Key_New_Stage_In_Chasing"};  // that was lost
};
