// A race below the window between two levels, in titles that show one: after a win the player's runner overtakes those
// whom he has passed; after a loss he stumbles.
#pragma once

#include <array>
#include <string>

#include "engine/scene/Label.h"
#include "ui/UIWindow.h"

class UIPassOthers : public UIWindow {
public:
    enum class RunState { Outside, FailedRunning, Failed, Passing, End };

    UIAnchor GetDefaultAnchor() const override { return UIAnchor::Bottom; }
    void OnCreate() override;
    void OnShow() override;
    void OnHide() override;
    void OnUpdate() override;

    void ChangeRunState(RunState state);
    // The player's rank before the level, and after it.
    void SetMyPos(int from, int to);
    // Puts one more rival on the track, with his head. Nothing where all are running.
    void AddCompetitor(const std::string& head);

private:
    static constexpr float OutsidePos = -450, FailedPos = -100, FinishPos = 450, Speed = 150;

    struct RunningRoles {
        engine::Object trans;
        float speed = 0;
        bool bActive = false;
    };

    void ShowFlag(int level) const;
    // How many are ahead of the player, and how many are there at all.
    std::pair<int, int> MoveCompetitors();
    void Pass();
    void ShowRank(int ahead);
    float MyPlace() const { return m_me.LocalPosition().x; }
    float StateTime() const;

    std::array<RunningRoles, 5> m_competitorList;
    engine::Object m_me, m_flagTrans;
    engine::Ref<engine::Label> m_meLabel;
    RunState m_runState = RunState::Outside;
    float m_meRunTarget = OutsidePos;
    int m_fromPos = 0, m_toPos = 0;
    double m_passingStartTime = 0;  // 0 until the first one was overtaken
    double m_curStateStartTime = 0;
};
