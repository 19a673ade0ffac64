// The turns that obstacles take between two moves.
#include "board/GameArea.h"
#include "board/GameUitil.h"
#include "boardview/BoardScreen.h"
#include "play/GameLogic.h"

namespace {

constexpr float CellSize = BoardStage::CellSize;

GameLogic& Logic() {
    return *GameLogic::Singleton;
}

struct VirusLooks {
    TSpecialBlock kind;
    std::string_view flight;
    std::string_view body;
    float arrival;  // seconds until it touches the piece it takes
};

constexpr VirusLooks Viruses[] = {{TSpecialBlock::Virus, "VirusL1Move", "Virus", 0.55f},
                                  {TSpecialBlock::FissionVirus, "VirusL2Move", "FissionVirus", 0.65f},
                                  {TSpecialBlock::SuperVirus, "VirusL3Move", "SuperVirus", 0.65f}};

}  // namespace

// The old colour sinks into the bubble and the new one comes up.
void BoardScreen::PlayBubbleChange(GameBlock& bubble, TBlockColor oldColor, float delay) {
    BlockView& view = ViewOf(bubble);
    const engine::Vector3 place = BoardStage::PlaceOf(bubble.Cell());
    PieceName old("Item"), next("BubbleChangeColor-");
    m_effects.Play({.name = next += ToNumber(bubble.m_color),
                    .from = place,
                    .picture = old += ToNumber(oldColor),
                    .delay = delay,
                    .begins = [&view] { view.SetHidden(true); },
                    .ends = [&view] { view.SetHidden(false); }});
}

void BoardScreen::PlayBeltMove(GameBlock& block, Position to, bool gap) {
    const Position from = block.Cell();
    const float seconds = GetDuration(gap ? "SuperVirus" : "OnPortalMoveX");
    ViewOf(block).Carry(from, {(to.x - from.x) * CellSize, (from.y - to.y) * CellSize}, Logic().Now(), seconds, gap);
    m_gameTransporter.SetFramedLoop(Logic().PlayingStageData, true);
    m_effects.After(seconds, [this] { m_gameTransporter.SetFramedLoop(Logic().PlayingStageData, false); });
}

void BoardScreen::PlayJets(Position bottle, TBlockColor color, std::span<const Position> targets) {
    const float start = GetDuration("JetBottle");
    if (m_grid.At(bottle).bottleImg) PlayClip(m_grid.At(bottle).bottleImg->Owner(), "JetBottle");
    const engine::Vector3 mouth = BoardStage::PlaceOf(bottle) + engine::Vector3(0, CellSize / 2);
    m_effects.Play({.name = "MilkSplashEffect", .from = mouth, .sound = "EatCream", .delay = start});
    m_effects.After(start, [this, bottle] { m_grid.FillBottle(bottle, 0); });
    PieceName picture("Item");
    picture += ToNumber(color);
    for (const Position target : targets)
        m_effects.Play({.name = "BottleCreateBlockMerge",
                        .from = mouth,
                        .to = BoardStage::PlaceOf(target),
                        .picture = picture,
                        .delay = start});
}

void BoardScreen::PlayVirusMove(Position from, Position to, TSpecialBlock kind) {
    const VirusLooks* looks = &Viruses[0];
    for (const VirusLooks& virus : Viruses)
        if (virus.kind == kind) looks = &virus;
    m_effects.Play({.name = looks->flight,
                    .from = BoardStage::PlaceOf(from),
                    .to = BoardStage::PlaceOf(to),
                    .picture = looks->body});
    if (BlockView* taken = ViewAt(to)) PlayLater(*taken, "VirusCome", looks->arrival);
    if (BlockView* left = ViewAt(from)) {
        left->SetHidden(true);
        PlayLater(*left, "VirusGo", 0.4f);
    }
}

void BoardScreen::PlayVirusFission(Position from, Position to) {
    const engine::Vector3 place = BoardStage::PlaceOf(from);
    BlockView* left = ViewAt(from);
    m_effects.Play({.name = "VirusL2Eat", .from = place, .picture = "FissionVirus"});
    m_effects.Play({.name = "VirusL2EatEffect", .from = place});
    if (left != nullptr) {
        left->SetHidden(true);
        PlayLater(*left, "BlockGenerate", 0.2f);
    }
    if (!to.IsAvailable()) return;
    m_effects.Play(
        {.name = "VirusL1Clone", .from = place, .to = BoardStage::PlaceOf(to), .picture = "Virus", .delay = 0.2f});
    if (BlockView* taken = ViewAt(to)) PlayLater(*taken, "VirusCome", 0.2f + Viruses[0].arrival);
}

void BoardScreen::PlayChocolateGrow(Position from, Position to, bool fromMachine) {
    m_grid.ProcessGridSprites(to.x, to.y, true);
    if (fromMachine) {
        if (const auto machine = m_grid.At(from).layer2) PlayClip(machine->Owner(), "ChocolateMachine");
        m_effects.Play({.name = "EatEffect", .from = BoardStage::PlaceOf(to), .sound = "Eat"});
    }
    const engine::Ref<engine::Sprite> grown = m_grid.At(to).layer2;
    if (grown) grown->SetAlpha(0);
    m_effects.Play({.name = "ChocolateSelfGrow",
                    .from = BoardStage::PlaceOf(from),
                    .to = BoardStage::PlaceOf(to),
                    .picture = "SelfGrowBlock",
                    .ends = [grown] {
                        if (grown) grown->SetAlpha(1);
                    }});
}

// --- Hidden and special blocks ---------------------------------------------------------------------------------------

// Wide ones lie on their side.
void BoardScreen::DrawHiddenBlock(const HiddenBlock& block) {
    const engine::Object rabbit = m_grid.DrawHiddenBlock(block.blockPosition, block.size);
    rabbit.SetActive(true);
}

void BoardScreen::TakeHiddenBlock(const HiddenBlock& block, int slot) {
    engine::Object& picture = m_grid.At(block.blockPosition).hiddenBlock;
    if (!picture) return;
    const engine::Vector3 place = picture.LocalPosition();
    picture.Destroy();
    picture = {};
    if (slot >= 0)
        m_effects.Play({.name = "HiddenBlockCollect",
                        .from = place,
                        .to = FromWorld(Logic().Head().TargetPlace(slot)),
                        .picture = "HiddenBlock",
                        .sound = "GetDiamond"});
}

void BoardScreen::PlaySpecialBlockHit(const SpecialBlock& block) {
    m_effects.Play({.name = "MilkSplashEffect", .from = BoardStage::PlaceOf(block.position), .sound = "EatCream"});
}

// --- Flames ----------------------------------------------------------------------------------------------------------

// The board has moved them already. Here each flies up step by step, and what it passes falls into its old cell.
// Nothing may be swapped meanwhile, since some pieces can't be seen.
void BoardScreen::RaiseFlames() {
    GameArea& board = Logic().m_blockArea;
    if (board.flamesPaths.Empty()) return;
    float longest = 0;
    for (const GameArea::Path& path : board.flamesPaths) {
        float delay = 0;
        for (int step = 1; step < path.Count(); ++step, delay += FlameStep)
            RaiseFlame(path[step - 1], path[step], delay, step + 1 == path.Count());
        longest = std::max(longest, delay);
    }
    board.flamesPaths.Clear();
    if (longest == 0) return;
    board.flamesRising = true;
    m_effects.After(longest, [] { Logic().m_blockArea.flamesRising = false; });
}

void BoardScreen::RaiseFlame(Position from, Position to, float delay, bool isLast) {
    const engine::Vector3 start = BoardStage::PlaceOf(from), end = BoardStage::PlaceOf(to);
    const bool byPortal = Logic().PlayingStageData.CheckFlag(from.x, from.y, GridFlag::PortalEnd);
    BlockView* flame = ViewAt(to);
    BlockView* passed = ViewAt(from);
    if (flame != nullptr) flame->SetHidden(true);
    BoardEffects::Order rise{.name = byPortal ? "FlameRisePortal" : "FlameRiseNew",
                             .from = start,
                             .to = byPortal ? start : end,
                             .picture = GameUitil::GetSpecialImgStr(TSpecialBlock::Flame),
                             .delay = delay};
    if (flame != nullptr && (isLast || byPortal)) rise.ends = [flame] { flame->SetHidden(false); };
    m_effects.Play(rise);
    if (passed == nullptr) return;
    passed->SetHidden(true);
    m_effects.Play({.name = byPortal ? "FlameRisePortal" : "FlameDrop",
                    .from = end,
                    .to = byPortal ? end : start,
                    .picture = passed->Picture->SpriteName(),
                    .delay = delay,
                    .ends = [passed] { passed->SetHidden(false); }});
}
