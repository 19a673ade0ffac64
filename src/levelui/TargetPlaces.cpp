#include "levelui/TargetPlaces.h"

#include "core/GameEnviroment.h"
#include "ui/LayoutParts.h"

namespace {

using Places = std::array<engine::Vector3, 4>;
using PlacesByCount = std::array<Places, 4>;

constexpr PlacesByCount InBottle{{
    {{{75, -170}}},
    {{{40, -175}, {118, -175}}},
    {{{40, -180}, {113, -180}, {74, -120}}},
    {{{45, -122}, {113, -126}, {41, -190}, {107, -195}}},
}};
constexpr PlacesByCount InRow{{
    {{{0, -150}}},
    {{{-30, -150}, {30, -150}}},
    {{{-60, -150}, {0, -150}, {60, -150}}},
    {{{-90, -150}, {-30, -150}, {30, -150}, {90, -150}}},
}};
constexpr PlacesByCount InSquare{{
    {{{-10, -155}}},
    {{{-50, -155}, {30, -155}}},
    {{{-50, -130}, {30, -130}, {-10, -185}}},
    {{{-50, -130}, {30, -130}, {-50, -185}, {30, -185}}},
}};
constexpr PlacesByCount OfFernhollow{{
    {{{73, -135}}},
    {{{50, -135}, {100, -135}}},
    {{{50, -110}, {100, -110}, {73, -155}}},
    {{{50, -110}, {100, -110}, {50, -155}, {100, -155}}},
}};
constexpr PlacesByCount OfHazelmoor{{
    {{{0, 0}}},
    {{{-60, 0}, {60, 0}}},
    {{{-60, 24}, {60, 24}, {0, -24}}},
    {{{-60, 24}, {60, 24}, {-60, -24}, {60, -24}}},
}};
constexpr PlacesByCount OfMarisquo{{
    {{{-20, -200}}},
    {{{-60, -195}, {20, -195}}},
    {{{-20, -200}, {45, -185}, {-80, -185}}},
    {{{-45, -200}, {15, -200}, {-90, -170}, {65, -170}}},
}};
constexpr PlacesByCount OfDunmarra2{{
    {{{-50, -108}}},
    {{{-88, -108}, {-10, -108}}},
    {{{-49, -78}, {-88, -139}, {-10, -139}}},
    {{{-88, -78}, {-10, -78}, {-88, -139}, {-10, -139}}},
}};

const PlacesByCount& PlacesOf(SkinName title) {
    switch (title) {
        case SkinName::Dunmarra:
            return InRow;
        case SkinName::Elmshade:
        case SkinName::Glimmerby:
        case SkinName::Ivoryn:
        case SkinName::Juniperel:
            return InSquare;
        case SkinName::Fernhollow:
            return OfFernhollow;
        case SkinName::Hazelmoor:
            return OfHazelmoor;
        case SkinName::Marisquo:
            return OfMarisquo;
        case SkinName::Dunmarra2:
            return OfDunmarra2;
        default:
            return InBottle;
    }
}

// The later titles have stored layouts.
bool HasGroups(SkinName title) {
    return title >= SkinName::Lumenvale && title <= SkinName::Velloran && title != SkinName::Marisquo;
}

}  // namespace

void TargetPlaces::Apply(engine::Object board, const std::array<engine::Object, 4>& counters, int count) {
    constexpr float PlaceOfKestrelle[] = {130, 90, 45, 0};
    const SkinName title = GameEnviroment::Instance().CurSkin;
    if (HasGroups(title)) {
        ApplyGroup(board, count);
        return;
    }
    if (count == 0) return;
    if (title == SkinName::Kestrelle) return board.SetLocalX(PlaceOfKestrelle[count - 1]);
    for (int i = 0; i < count; ++i) counters[i].SetLocalPosition(PlacesOf(title)[count - 1][i]);
}

bool TargetPlaces::ApplyGroup(engine::Object board, int count) {
    const engine::Ref<UIGroupTransform> groups = board.Get<UIGroupTransform>();
    if (!groups) return false;
    if (count > 0) groups->SetGroup(4 - count);
    groups->SetActivite(false);
    return true;
}
