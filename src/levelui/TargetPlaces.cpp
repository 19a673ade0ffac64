#include "levelui/TargetPlaces.h"

#include "core/TitleTraits.h"
#include "ui/LayoutParts.h"

namespace {

using PlacesByCount = std::array<std::array<engine::Vector3, 4>, 4>;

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

// By the title's layout, as far as it has places of its own.
constexpr const PlacesByCount* Places[] = {&InBottle,    &InRow,      &InSquare,   &OfFernhollow,
                                           &OfHazelmoor, &OfMarisquo, &OfDunmarra2};

}  // namespace

void TargetPlaces::Apply(engine::Object board, const std::array<engine::Object, 4>& counters, int count) {
    constexpr float PlacesOfBoard[] = {130, 90, 45, 0};
    const TargetLayout layout = TitleTraits::Current().Targets;
    if (layout == TargetLayout::Stored) {
        ApplyGroup(board, count);
        return;
    }
    if (count == 0) return;
    if (layout == TargetLayout::BoardMoves) return board.SetLocalX(PlacesOfBoard[count - 1]);
    for (int i = 0; i < count; ++i) counters[i].SetLocalPosition((*Places[static_cast<size_t>(layout)])[count - 1][i]);
}

bool TargetPlaces::ApplyGroup(engine::Object board, int count) {
    const engine::Ref<UIGroupTransform> groups = board.Get<UIGroupTransform>();
    if (!groups) return false;
    if (count > 0) groups->SetGroup(4 - count);
    groups->SetActivite(false);
    return true;
}
