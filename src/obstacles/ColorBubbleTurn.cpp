#include "obstacles/ColorBubbleTurn.h"

#include "engine/base/Random.h"
#include "play/GameLogic.h"

namespace {

constexpr float LongestDelay = 0.25f;  // seconds

}  // namespace

float ColorBubbleTurn::EffectBubbleChangeColor() {
    float time = 0;
    for (const Position cell : AllCells()) time = std::max(time, EffectBubbleChangeColor(cell));
    return time;
}

// The bubble takes another colour, and one that makes no line if there is one.
float ColorBubbleTurn::EffectBubbleChangeColor(Position cell) {
    GameBlock* bubble = m_blockArea.GetGameBlock(cell);
    if (bubble == nullptr || bubble->special != TSpecialBlock::ColorBubble) return 0;
    const bool caged = PlayingStageData.CheckFlag(cell.x, cell.y, GridFlag::Cage);
    if (!caged && bubble->CurState() == BlockState::Locked) return 0;

    const TBlockColor old = bubble->m_color;
    InlineList<TBlockColor, TotalColorCount> candidates;
    for (int color = 1; color <= PlayingStageData.ColorCount; ++color) candidates.Add(static_cast<TBlockColor>(color));
    candidates.Remove(old);
    if (candidates.Empty()) return 0;
    MyRandom& random = m_blockArea.m_gameSeed;
    bubble->m_color = candidates[random.Next(0, candidates.Count())];
    while (!candidates.Empty() && m_blockArea.IsHaveLine(cell)) {
        const int next = random.Next(0, candidates.Count());
        if (candidates[next] == bubble->m_color)
            candidates.RemoveAt(next);
        else
            bubble->m_color = candidates[next];
    }

    // The delay is for the eye only: a screen full of bubbles doesn't blink at once.
    const float delay = engine::Random::Range(0.0f, LongestDelay);
    const float time = delay + m_view.GetDuration("BubbleChangeColor");
    m_view.PlayBubbleChange(*bubble, old, delay);
    m_logic.WhenEnded(time, [this, cell] {
        GameBlock* block = m_blockArea.GetGameBlock(cell);
        if (block == nullptr) return;
        block->RefreshBlockSprite();
        if (PlayingStageData.CheckFlag(cell.x, cell.y, GridFlag::Cage)) m_view.ProcessGridSprites(cell.x, cell.y, true);
        if (block->special == TSpecialBlock::ColorBubble) block->EnableAndPlayAnim("BubbleBlockIdle");
    });
    return time;
}
