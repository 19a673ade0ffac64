// All areas of the map side by side: where the player and the friends are, and how many stars lie before each gate. A
// tap on an area leads there, a tap on a gate to the gate. The first area also has the comic, to be seen again.
#pragma once

#include <vector>

#include "engine/scene/ScrollView.h"
#include "map/MapRoles.h"
#include "ui/UIWindow.h"

class UIBlockerSelector : public UIWindow {
public:
    UIAnchor GetDefaultAnchor() const override { return UIAnchor::Bottom; }

    void OnCreate() override;
    void OnShow() override;
    void OnRecordChanged() override { RefreshMaps(); }

    // Fills an area's panel of riddles, which leads to the first one with stars to win. The template keeps it hidden.
    static void RefreshRiddle(engine::Object panel, int area);

private:
    void RefreshMaps();
    void RefreshGates(engine::Object item, int area, bool isReached) const;
    void RefreshHeads(engine::Object item, int area, const std::vector<MapFriend>& people) const;
    void OnGoToMap(int area) const;

    engine::Ref<engine::ScrollView> m_scrollView;
    std::vector<engine::Object> m_maps;  // one an area
    float m_headStartX = 0;              // the left end of the road
};

// Moves its object against another one, a little, as what lies farther away does.
class blockerSelectorLayer : public engine::Component {
public:
    float factor = 0, range = 0;
    engine::Object baseTrans;
    float basePosX = 0, SelfPosX = 0;  // where both are at rest

    static void Describe(engine::Fields& fields);
    void OnUpdate() override;
};
