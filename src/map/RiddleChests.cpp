#include "map/RiddleChests.h"

#include "engine/base/Time.h"
#include "engine/scene/Tween.h"
#include "map/MapRoles.h"
#include "ui/NumberDrawer.h"

void RiddleChests::Place(const MapArea& area) {
    constexpr float BesideRoad = 36;  // on the side where the road bends to
    m_chests.clear();
    for (const int riddle : MapRiddles::Current().LevelsIn(area.Index())) {
        const engine::Object chest = m_original.Clone(area.Root());
        m_chests.push_back({riddle, chest});
        // Touches know the chests of an area by their places in its list.
        chest.SetName("Riddle" + std::to_string(m_chests.size()));
        const engine::Object stage = area.Button(MapRiddles::Current().SignOf(riddle).Stage);
        chest.SetActive(static_cast<bool>(stage));
        if (!stage) continue;
        const engine::Vector3 at = stage.LocalPosition();
        chest.SetLocalPosition({at.x + (at.x > 0 ? -BesideRoad : BesideRoad), at.y, at.z});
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
