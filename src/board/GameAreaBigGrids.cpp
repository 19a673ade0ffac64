// The obstacles with parts: big grids, which cover several cells, and flowers, which have petals.
#include "board/GameArea.h"
#include "board/GameUitil.h"
#include "engine/base/Log.h"

// --- Big grids -----------------------------------------------------------------------------------------------------

void GameArea::HitBigGrid(Position pos, bool bChangeClearAroundFlag) {
    const BigGridData* data = Grid(pos).bigGridData;
    if (data == nullptr) return;
    const Position origin = Grid(pos).bigGridAttachTo;
    const auto cellAt = [&](Position offset) { return Position(origin.x + offset.x, origin.y + offset.y); };

    if (bChangeClearAroundFlag) {
        // One match hits the whole grid once, however many of its cells it touches.
        for (const Position offset : data->PositionArray)
            if (Grid(cellAt(offset)).hasProcessThingsAround) return;
        for (const Position offset : data->PositionArray) Grid(cellAt(offset)).hasProcessThingsAround = true;
    }

    int& life = Grid(origin).hp;
    if (life > 1) {
        --life;
        return m_view.HitBigGrid(origin, data->ID, life);
    }
    if (!IsGameType()) return RemoveBigGrid(origin, true, 0);

    m_isEatingBigBlock = true;
    m_host.AddProgress(2000, pos);
    for (const Position offset : data->PositionArray)
        m_view.AddGridParticleEffect("EatEffect", "", cellAt(offset), 0.1f);
    constexpr std::string_view Removal = "BigGridRemove";
    m_view.PlayAnimation({.name = Removal, .target = BoardAnimation::Target::BigGrid, .cell = origin});
    m_host.AddDelayFunc(m_view.GetDuration(Removal), [this, origin] { RemoveBigGrid(origin, true, 0); });
}

void GameArea::RemoveBigGrid(Position pos, bool bDropDown, float delay) {
    const Position origin = Grid(pos).bigGridAttachTo;
    if (delay <= 0 || !IsGameType()) return TearDownBigGrid(pos, origin, bDropDown);
    m_host.AddDelayFunc(delay, [this, pos, origin, bDropDown] { TearDownBigGrid(pos, origin, bDropDown); });
}

void GameArea::TearDownBigGrid(Position pos, Position origin, bool bDropDown) {
    const BigGridData* data = Grid(pos).bigGridData;
    if (data == nullptr) return;
    const auto target = static_cast<TBlockColor>(ToNumber(TBlockColor::BigGrid1) + data->ID);
    if (IsGameType()) m_host.AddEatBlock(target, 1);
    PieceName card("BigGridCard");
    card += data->ID;
    m_host.TriggerCollect(target, card, pos);
    CountDown(target);

    for (const Position offset : data->PositionArray) {
        const Position cell{origin.x + offset.x, origin.y + offset.y};
        Grid(cell).bigGridData = nullptr;
        PlayingStageData->ClearFlag(cell.x, cell.y, GridFlag::BigBlock);
        PlayingStageData->AddFlag(cell.x, cell.y, GridFlag::GenerateCap);
        RefreshGridData(cell.x, cell.y);
    }
    m_view.RemoveBigGrid(origin);
    PlayingStageData->BigGridsMap.Remove(origin.ToInt());
    if (bDropDown) DropDown();
    m_isEatingBigBlock = false;
    m_needProcessDropDownEnd = true;
}

// --- Flowers -------------------------------------------------------------------------------------------------------

namespace {

constexpr int PetalCount = 3;
constexpr TBlockColor WantedPetals[] = {TBlockColor::Flower1, TBlockColor::Flower2, TBlockColor::Flower3,
                                        TBlockColor::Flower4, TBlockColor::Flower5};

TBlockColor PetalOf(TBlockColor target) {
    return static_cast<TBlockColor>(ToNumber(target) - ToNumber(TBlockColor::Flower1) + 1);
}

}  // namespace

void GameArea::InitFlowers() {
    FlowerColors wanted;
    for (const TBlockColor target : WantedPetals)
        if (GameUitil::FindCollectSlot(*PlayingStageData, target) >= 0) wanted.Add(PetalOf(target));

    for (const Position cell : AllCells()) {
        if (!PlayingStageData->CheckFlag(cell.x, cell.y, GridFlag::Flower)) continue;
        FlowerColors& petals = Grid(cell).flowerColor;
        petals.Clear();
        if (const auto* given = PlayingStageData->Flowers.TryGet(cell.ToInt())) {
            for (const TBlockColor color : **given)
                if (!petals.Full()) petals.Add(color);
        } else {
            DrawPetals(wanted, petals);
        }
    }
}

// All wanted colours, in an order drawn from the board's stream, then other colours up to three petals.
void GameArea::DrawPetals(const FlowerColors& wanted, FlowerColors& petals) {
    while (petals.Count() < wanted.Count()) {
        const TBlockColor color = wanted[m_gameSeed.Next(0, wanted.Count())];
        if (!petals.Contains(color)) petals.Add(color);
    }
    while (petals.Count() < PetalCount && CanDrawOtherThan(petals)) {
        const TBlockColor color = GetRandomColor();
        if (!petals.Contains(color)) petals.Add(color);
    }
}

bool GameArea::CanDrawOtherThan(const FlowerColors& petals) const {
    const auto& weights = PlayingStageData->colorWeight;
    if (!weights.empty())
        return std::any_of(weights.begin(), weights.end(), [&](TBlockColor color) { return !petals.Contains(color); });
    for (int color = 1; color <= PlayingStageData->ColorCount; ++color)
        if (!petals.Contains(static_cast<TBlockColor>(color))) return true;
    return false;
}

bool GameArea::HitFlower(Position pos, TBlockColor hitColor) {
    FlowerColors& petals = Grid(pos).flowerColor;
    const int petal = PetalToClear(petals, hitColor);
    if (petal < 0) return false;
    petals[petal] = TBlockColor::None;

    const bool isGone =
        std::all_of(petals.begin(), petals.end(), [](TBlockColor it) { return it == TBlockColor::None; });
    if (isGone) {
        PlayingStageData->ClearFlag(pos.x, pos.y, GridFlag::Flower);
        m_host.TriggerCollect(TBlockColor::Flower, "Flower", pos);
    }
    m_view.RefreshFlowers(pos.x, pos.y);
    m_view.AddGridParticleEffect("CageEffect", "Stone", pos);
    CountDown(TBlockColor::Flower);
    return true;
}

// The place of the petal that a hit clears, or -1. A hit without a colour spares the colours that the player still
// has to collect.
int GameArea::PetalToClear(const FlowerColors& petals, TBlockColor hitColor) const {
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
    return left <= 1 || last < 0 || !IsAnyPetalWanted() ? first : last;
}

bool GameArea::IsPetalWanted(TBlockColor petal) const {
    for (const TBlockColor target : WantedPetals) {
        const int slot = GameUitil::FindCollectSlot(*PlayingStageData, target);
        if (PetalOf(target) == petal && slot >= 0 && IsUnfinished(slot)) return true;
    }
    return false;
}

bool GameArea::IsAnyPetalWanted() const {
    return std::any_of(std::begin(WantedPetals), std::end(WantedPetals),
                       [this](TBlockColor target) { return IsPetalWanted(PetalOf(target)); });
}
