/*
 * Gives flowers their petals and takes them off hit by hit. InitFlowers uses the colours that the
 * level gives for a cell, or has DrawPetals draw them; HitFlower lets PetalToClear pick a place
 * and blanks it. A cleared petal stays in the list as None, so a flower is gone when its list
 * holds nothing else. The draws come from the board's stream, so their number and order affect
 * what is drawn later.
 */
#include "board/FlowerPetals.h"

#include "board/GameArea.h"
#include "board/GameUitil.h"

namespace {

constexpr int PetalCount = 3;
constexpr TBlockColor WantedPetals[] = {TBlockColor::Flower1, TBlockColor::Flower2, TBlockColor::Flower3,
                                        TBlockColor::Flower4, TBlockColor::Flower5};

// This needs consecutive numbers from Flower1 to Flower5: Flower1 then gives colour 1 and Flower3
// colour 3.
TBlockColor PetalOf(TBlockColor target) {
    return static_cast<TBlockColor>(ToNumber(target) - ToNumber(TBlockColor::Flower1) + 1);
}

}  // namespace

void FlowerPetals::InitFlowers() {
    FlowerColors wanted;
    for (const TBlockColor target : WantedPetals)
        if (GameUitil::FindCollectSlot(m_level, target) >= 0) wanted.Add(PetalOf(target));

    for (const Position cell : AllCells()) {
        if (!m_level.CheckFlag(cell.x, cell.y, GridFlag::Flower)) continue;
        FlowerColors& petals = m_board.Grid(cell).flowerColor;
        petals.Clear();
        if (const auto* given = m_level.Flowers.TryGet(cell.ToInt())) {
            // Colours for which the list has no room are dropped.
            for (const TBlockColor color : **given)
                if (!petals.Full()) petals.Add(color);
        } else {
            DrawPetals(wanted, petals);
        }
    }
}

bool FlowerPetals::HitFlower(Position pos, TBlockColor hitColor) {
    FlowerColors& petals = m_board.Grid(pos).flowerColor;
    const int petal = PetalToClear(petals, hitColor);
    if (petal < 0) return false;
    petals[petal] = TBlockColor::None;

    const bool isGone =
        std::all_of(petals.begin(), petals.end(), [](TBlockColor it) { return it == TBlockColor::None; });
    if (isGone) {
        m_level.ClearFlag(pos.x, pos.y, GridFlag::Flower);
        m_host.TriggerCollect(TBlockColor::Flower, "Flower", pos);
    }
    m_view.RefreshFlowers(pos.x, pos.y);
    m_view.AddGridParticleEffect("CageEffect", "Stone", pos);
    // Each petal counts, not the flower as a whole.
    m_board.CountDown(TBlockColor::Flower);
    return true;
}

// All wanted colours, in an order drawn from the board's stream, then other colours up to three petals.
void FlowerPetals::DrawPetals(const FlowerColors& wanted, FlowerColors& petals) {
    // A colour that is already there is drawn again. The loop ends because the wanted colours
    // differ from each other; with four of them the flower gets four petals and the next loop adds
    // none.
    while (petals.Count() < wanted.Count()) {
        const TBlockColor color = wanted[m_board.m_gameSeed.Next(0, wanted.Count())];
        if (!petals.Contains(color)) petals.Add(color);
    }
    while (petals.Count() < PetalCount && CanDrawOtherThan(petals)) {
        const TBlockColor color = m_board.GetRandomColor();
        if (!petals.Contains(color)) petals.Add(color);
    }
}

// Keeps DrawPetals from looping for ever: with a ColorCount of 2 and petals 1 and 2, no draw could
// bring a new colour, so the flower stays at two petals. It has to look where GetRandomColor draws
// from, the weights first.
bool FlowerPetals::CanDrawOtherThan(const FlowerColors& petals) const {
    const auto& weights = m_level.colorWeight;
    if (!weights.empty())
        return std::any_of(weights.begin(), weights.end(), [&](TBlockColor color) { return !petals.Contains(color); });
    for (int color = 1; color <= m_level.ColorCount; ++color)
        if (!petals.Contains(static_cast<TBlockColor>(color))) return true;
    return false;
}

// The place of the petal that a hit clears, or -1. A hit without a colour spares the colours that the player still
// has to collect.
int FlowerPetals::PetalToClear(const FlowerColors& petals, TBlockColor hitColor) const {
    if (hitColor != TBlockColor::None) return petals.IndexOf(hitColor);

    int first = -1;
    int last = -1;
    int left = 0;
    for (int i = 0; i < petals.Count(); ++i) {
        if (petals[i] == TBlockColor::None) continue;
        ++left;
        if (first < 0) first = i;
        if (!IsPetalWanted(petals[i])) last = i;
    }
    // With petals 1, 2 and 3 and only colour 1 still wanted, last is 2 and the third petal goes.
    // The first one left goes when it is the only one, when all are wanted or when nothing is.
    // With no petal left, first is still -1.
    return left <= 1 || last < 0 || !IsAnyPetalWanted() ? first : last;
}

bool FlowerPetals::IsPetalWanted(TBlockColor petal) const {
    for (const TBlockColor target : WantedPetals) {
        const int slot = GameUitil::FindCollectSlot(m_level, target);
        if (PetalOf(target) == petal && slot >= 0 && m_board.IsUnfinished(slot)) return true;
    }
    return false;
}

bool FlowerPetals::IsAnyPetalWanted() const {
    return std::any_of(std::begin(WantedPetals), std::end(WantedPetals),
                       [this](TBlockColor target) { return IsPetalWanted(PetalOf(target)); });
}
