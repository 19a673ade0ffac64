// A switch that is on or off; toggles of one group are radio buttons.
#pragma once

#include <functional>

#include "engine/scene/Widget.h"

namespace engine {

class Toggle : public Component {
public:
    bool IsOn() const { return m_on; }
    // Runs the change action when the value changes, unless an action of some toggle is running already.
    void Set(bool on);
    void SetQuietly(bool on);  // runs nothing

    // Replaces the former action.
    void SetChange(std::function<void(bool on)> action) { m_change = std::move(action); }

    int Group = 0;           // at most one of a group is on; 0 stands alone
    bool CanBeNone = false;  // in a group: a tap on the one that is on switches it off
    Ref<Widget> Mark;        // seen while it is on

    // The one of that group that is on, or none.
    static Ref<Toggle> OnInGroup(int group);

    static void Describe(Fields& fields);
    void OnCreate() override { ShowMark(); }
    void OnEnable() override { Running().Add(*this); }
    void OnDisable() override { Running().Remove(*this); }
    void OnClick() override;

private:
    static RunningList<Toggle>& Running() { return RunningOf<Toggle>(); }
    void Apply(bool on, bool quietly);
    void ShowMark();

    std::function<void(bool)> m_change;
    bool m_on = false;
};

}  // namespace engine
