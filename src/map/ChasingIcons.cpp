#include "map/ChasingIcons.h"

#include <algorithm>

#include "engine/base/Time.h"
#include "engine/scene/Tween.h"
#include "leveldata/MapAreas.h"

namespace {

// Beside its stage, away from the one before it: the player may stand there and would hide it. On the right, it lies in
// front of a sign by the road.
engine::Vector3 SideOf(const MapArea& area, int stage) {
    constexpr engine::Vector3 Left{-15, 0, 3}, Right{17, 0, -9};
    const engine::Object here = area.Button(stage), before = area.Button(stage - 1);
    return here && before && before.LocalPosition().x < here.LocalPosition().x ? Right : Left;
}

}  // namespace

ChasingIcons::ChasingIcons(engine::Object map) {
    m_icons[0].Original = map.Find("ChasingBox");
    m_icons[1].Original = map.Find("ChasingKey");
}

std::optional<ChasingEvent::Icon> ChasingIcons::Wanted(Kind kind) {
    return kind == Kind::Box ? ChasingEvent::Current().Box() : ChasingEvent::Current().Key();
}

int ChasingIcons::StageOf(Kind kind) {
    const std::optional<ChasingEvent::Icon> icon = Wanted(kind);
    return icon ? icon->Stage : 0;
}

void ChasingIcons::Refresh(const MapArea& area) {
    for (const Kind kind : {Kind::Box, Kind::Key}) {
        Place& place = m_icons[static_cast<int>(kind)];
        const std::optional<ChasingEvent::Icon> wanted = Wanted(kind);
        const engine::Object at = wanted ? PlaceOf(area, wanted->Stage) : engine::Object();
        if (!at || !place.Original) {
            if (place.Icon) place.Icon.DestroyNow();
            continue;
        }
        if (!place.Icon) {
            place.Icon = place.Original.Clone(area.Root());
            place.Icon.SetName(place.Original.Name());
        }
        place.Icon.SetPosition(at.Position());
        place.Icon.Child(0).SetLocalPosition(SideOf(area, wanted->Stage));
        place.Icon.SetActive(!wanted->IsNew);
    }
}

// A stage beyond the area is marked at the area's last gate.
engine::Object ChasingIcons::PlaceOf(const MapArea& area, int stage) {
    if (stage > area.LastStage()) return area.Gate(static_cast<int>(MapAreas::Gates(area.Index()).size()));
    return area.Button(stage);
}

void ChasingIcons::Play(Kind kind) {
    constexpr double Look = 0.3;
    const engine::Object icon = m_icons[static_cast<int>(kind)].Icon;
    if (!icon) return;
    icon.SetActive(true);
    const engine::Ref<engine::TweenScale> tween = icon.GetBelow<engine::TweenScale>();
    if (!tween) return;
    tween->SetFinished(Tied([this] { m_seenTime = engine::Time::SinceStart() + Look; }));
    tween->PlayForward();
}

bool ChasingIcons::IsAppearing() const {
    if (engine::Time::SinceStart() < m_seenTime) return true;
    return std::ranges::any_of(m_icons, [](const Place& place) {
        if (!place.Icon || !place.Icon.IsActiveInHierarchy()) return false;
        const auto tween = place.Icon.GetBelow<engine::TweenScale>();
        return tween && tween->IsEnabled();
    });
}
