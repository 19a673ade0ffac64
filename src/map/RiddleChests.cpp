#include "map/RiddleChests.h"

#include <cmath>

#include "engine/base/Time.h"
#include "engine/scene/Tween.h"
#include "map/MapRoles.h"
#include "ui/NumberDrawer.h"

namespace {

// On the side that the road turns away from, so that none of it runs below the chest. Where a narrow screen ends there,
// it stands across the road, and farther off.
engine::Vector3 BesideRoad(const MapArea& area, int stage) {
    constexpr float Distance = 28, DistanceAcross = 36, ScreenEnd = 64;
    const engine::Vector3 at = area.Button(stage).LocalPosition();
    const engine::Object next = area.Button(stage + 1);
    const float side = next && next.LocalPosition().x < at.x ? 1.0f : -1.0f, x = at.x + side * Distance;
    return {std::abs(x) < ScreenEnd ? x : at.x - side * DistanceAcross, at.y, at.z};
}

}  // namespace

void RiddleChests::Place(const MapArea& area) {
    m_chests.clear();
    for (const int riddle : MapRiddles::Current().LevelsIn(area.Index())) {
        const engine::Object chest = m_original.Clone(area.Root());
        m_chests.push_back({riddle, chest});
        // Touches know the chests of an area by their places in its list.
        chest.SetName("Riddle" + std::to_string(m_chests.size()));
        const int stage = MapRiddles::Current().SignOf(riddle).Stage;
        const bool isHere = static_cast<bool>(area.Button(stage));
        chest.SetActive(isHere);
        if (isHere) chest.SetLocalPosition(BesideRoad(area, stage));
    }
    Show();
}

void RiddleChests::Update() {
    constexpr double Interval = 0.5;
    const double now = engine::Time::SinceStart();
    if (now - m_shownTime < Interval) return;
    m_shownTime = now;
    Show();
}

void RiddleChests::Show() const {
    for (const Chest& chest : m_chests) {
        const RiddleSign sign = MapRiddles::Current().SignOf(chest.riddle);
        chest.object.Get<MeshAtlas>("Box")->SetSpriteName(sign.Picture);
        const auto hop = chest.object.Get<engine::TweenScale>("Hop");
        if (hop->IsEnabled() != sign.IsReady) {
            hop->ResetToBeginning();
            hop->SetEnabled(sign.IsReady);
        }
        chest.object.Find("Time").SetActive(sign.SecondsLeft > 0);
        chest.object.Get<TimeNumber3D>("Digits")->SetSecond(sign.SecondsLeft);
    }
}
