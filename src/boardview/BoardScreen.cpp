/*
 * Turns the state of the rules into positions, clipping and light on the views of pieces, once per
 * frame. DrawGraphics has falling pieces placed first, then draws the piece of each used cell,
 * then pulses cells and draws overlays, and runs the delayed calls last. Views are found by the
 * piece's ID and made when first asked for. The flash wave and the pulse each keep a start time,
 * where 0 means that none is running; loading a level sets both to 0, and leaving one drops the
 * calls still waiting.
 */
#include "boardview/BoardScreen.h"

#include "board/FallMotion.h"
#include "board/GameUitil.h"
#include "boardview/PortalAnim.h"
#include "core/GameAudio.h"
#include "core/GlobalVars.h"
#include "engine/base/Time.h"
#include "engine/scene/Templates.h"
#include "leveldata/CapsConfig.h"
#include "play/GameLogic.h"
#include "play/LevelScore.h"
#include "ui/RegisterParts.h"

namespace {

constexpr double WaveTime = 2;
constexpr float WaveFlashTime = 0.2f;
constexpr float WaveAlpha = 0.65f;

constexpr int FewCells = 3;

// Pieces that squeeze through the edge of the board are narrow at first.
constexpr float NarrowScale = 0.7f;

}  // namespace

void BoardScreen::RegisterComponents() {
    engine::Components::Register<PortalAnim>("PortalAnim");
    RegisterUIParts();
}

BoardScreen::BoardScreen() : m_grid(m_stage), m_gameTransporter(m_stage), m_specialBlocks(m_stage) {
    RegisterComponents();
    constexpr size_t Room = 256;
    m_calls.reserve(Room);
    const engine::Object original = engine::Templates::Instantiate("GameElements/BlockInstance", m_stage.CapsPool);
    if (!original) throw engine::Error("the template of pieces is missing");
    // The original stays hidden, as it only serves the views as their template.
    original.SetActive(false);
    m_blockTemplate = original;
}

GameLogic& BoardScreen::Logic() {
    return *GameLogic::Singleton;
}

BlockView& BoardScreen::ViewOf(const GameBlock& block) {
    // Fills the gap up to the ID, so that index and ID agree: asking for ID 5 first makes views 0
    // to 5. The ID must not be negative. Adding at the end of a deque leaves references to earlier
    // views valid, which callers rely on while they hold one.
    while (static_cast<int>(m_blocks.size()) <= block.ID)
        m_blocks.emplace_back(m_blockTemplate, m_colorBombs, static_cast<int>(m_blocks.size()));
    return m_blocks[block.ID];
}

// Null for a cell off the board as well as for one without a piece.
BlockView* BoardScreen::ViewAt(Position cell) {
    const GameBlock* block = cell.IsOnBoard() ? Logic().m_blockArea.GetGameBlock(cell) : nullptr;
    return block != nullptr ? &ViewOf(*block) : nullptr;
}

void BoardScreen::OnLevelLoaded() {
    m_slide.Stop();
    m_stage.GameArea.SetActive(true);
    m_stage.GameArea.SetLocalPosition({});
    m_flashStart = m_pulseStart = 0;
    PreloadEffects();
}

void BoardScreen::PreloadEffects() {
    struct Need {
        std::string_view name;
        int copies;
    };
    static constexpr Need OfEachColor[] = {{"EatEffect", 12},        {"AddSpecialEffect", 7},  {"BombEffect", 2},
                                           {"Dir0Effect", 2},        {"Dir1Effect", 2},        {"XBombEffect", 1},
                                           {"LineEatEffect", 9},     {"RainbowGridAlpha", 81}, {"GridAlpha", 25},
                                           {"RainbowEatEffect", 16}, {"PlaneBomb", 2}};
    static constexpr Need OfEachLevel[] = {
        {"GridAlpha", 9},    {"Hovering", 12},        {"FlightTrail", 16},
        {"BombTrail", 4},    {"ExchangeEffect", 2},   {"EatEffect-Colorful", 12},
        {"PlaneBomb", 1},    {"RainbowNewEffect", 1}, {"RainbowNewEffect_Target", 81},
        {"BigBombEffect", 1}};
    EffectManager& effects = *EffectManager::Instance;
    const StageData& level = *GlobalVars::CurStageData;
    // Colours count from 1. With four colours, the first entry asks for 12 copies under each of
    // four names, 48 together.
    for (int color = 1; color <= std::min(level.ColorCount, BoardGeometry::TotalColorCount); ++color)
        for (const Need& need : OfEachColor) {
            PieceName name(need.name);
            name += "-";
            effects.Preload(name += color, need.copies);
        }
    for (const Need& need : OfEachLevel) effects.Preload(need.name, need.copies);
    // Asks for as many copies as the level has obstacles, but for ten at most: 3 stones ask for 3,
    // 25 for 10.
    const auto preloadIf = [&effects](int count, std::initializer_list<std::string_view> names) {
        for (const std::string_view name : names) effects.Preload(name, std::min(count, 10));
    };
    preloadIf(level.JellyCount, {"JellyEffect", "MilkEatEffect"});
    preloadIf(level.StoneCount, {"StoneEffect"});
    preloadIf(level.SelfGrowBlockCount, {"ChocolateEffect"});
}

void BoardScreen::DrawLevel() {
    m_gameTransporter.GeneratePortalGameObject(Logic().PlayingStageData);
    m_grid.DrawGridImg();
    m_stage.GridPanel.SetActive(true);
    m_pictures.Choose(Logic().m_blockArea, m_stage.GridPanel);
    m_stage.GridPanel.SetActive(false);  // until the intro brings in what stands on the floor
}

void BoardScreen::PlayMusic() {
    GameAudio::AutoPlayMusic();
}

void BoardScreen::OnLevelLeft() {
    m_calls.clear();
    m_gameTransporter.Clear();
    m_specialBlocks.Clear();
    m_grid.Clear();
    MarkExchange({}, false);
    ShowExchangeHand(nullptr);
    m_stage.GameArea.SetActive(false);
    m_stage.ForgetBackground();
}

void BoardScreen::PlaySound(std::string_view name) {
    if (!name.empty()) GameAudio::PlaySound(std::string(name));
}

void BoardScreen::DrawGraphics() {
    m_pictures.AreThere();  // keeps them
    if (m_flashStart > 0) DrawFlashWave();
    GameLogic& logic = Logic();
    // Goes before the loop, since DrawBlock reads the offsets of the pieces.
    logic.m_blockArea.Motion->PlaceFallingPieces(logic.PictureTime());
    for (const Position cell : BoardGeometry::UsedCells())
        if (GameBlock* block = logic.m_blockArea.GetGameBlock(cell)) DrawBlock(*block, cell);
    PulseLastCells();
    m_overlays.Draw();
    m_stage.ExtraScoreMark.SetActive(logic.Score->m_gettingExtraScore);
    // The hand follows the view of the piece, so it is moved after the pieces have got their
    // places for this frame.
    if (m_carried != nullptr) m_stage.ExchangeHand.SetLocalPosition(ViewOf(*m_carried).Root.LocalPosition());
    RunCalls();
}

void BoardScreen::DrawBlock(GameBlock& block, Position cell) {
    BlockView& view = ViewOf(block);
    const double now = Logic().PictureTime();
    if (BoardOverlays::ShowXYInfo) view.Root.SetName("(" + std::to_string(cell.x) + "," + std::to_string(cell.y) + ")");
    if (!block.IsEating()) {
        view.Update(now);
        // Offsets count downwards, so a negative y_move is a piece above its cell. Only one that
        // comes straight down can be entering over an edge.
        if (block.y_move < 0 && block.x_move == 0)
            ClipEntering(block, view, cell);
        else
            view.ShowWhole();
    }

    // The place of a carried piece is set elsewhere and would be overwritten below; its look is
    // brought up to date all the same.
    if (view.IsCarried(block)) return;

    engine::Vector3 place = BoardStage::PlaceOf(cell);
    if (block.IsEating() && block.m_bEatByGenSpecial) {
        // The piece is drawn into the special piece that its match makes.
        const double part = (now - block.m_eatStartTime) / CapsConfig::Instance->EatTime;
        // After half of EatTime the piece is halfway to the special one; the clamp keeps it there
        // once the time is over.
        place = Lerp(place, BoardStage::PlaceOf(block.eatLinePos), std::clamp(static_cast<float>(part), 0.0f, 1.0f));
    } else {
        const engine::Vector2 push = view.ImpactMove();
        // The scene's y grows upwards, hence the minus: a y_move of -68 lifts the piece by one
        // cell.
        place += engine::Vector3(block.x_move + push.x, -(block.y_move + push.y));
    }
    view.Root.SetLocalPosition(place);
    if (block.special == TSpecialBlock::TimeBomb && view.IsWhole()) view.ShowCountDown(block);
}

// The call may add further ones.
void BoardScreen::RunCalls() {
    const auto passed = static_cast<float>(engine::Time::FrameTime());
    // Goes by index, as a call may add to the list or empty it by leaving the level. A call added
    // here is reached in the same pass and loses this frame's time too, so one with 0 seconds
    // still runs in this frame.
    for (size_t i = 0; i < m_calls.size();) {
        if ((m_calls[i].seconds -= passed) > 0) {
            ++i;
            continue;
        }
        // Copied and taken out before it runs, because the list may move in memory meanwhile. The
        // next entry slides to this index, so i stays.
        const LevelCall call = m_calls[i].call;
        m_calls.erase(m_calls.begin() + static_cast<std::ptrdiff_t>(i));
        engine::Guard("board", call);
    }
}

// A piece that comes in over an edge without cells shows only what is inside.
void BoardScreen::ClipEntering(const GameBlock& block, BlockView& view, Position cell) {
    const auto isCell = [](Position p) { return p.IsOnBoard() && Logic().PlayingStageData.GridData[p.x][p.y] != 0; };
    // How many cells the piece is above its own. The small deduction matters at whole cells: at
    // exactly one, floor would equal ceil and the piece would count as fully shown instead of
    // hidden.
    const float above = -block.y_move / CellSize - 0.001f;
    // The topmost row that the piece touches. For a cell in row 0 and a y_move of -17, above is
    // 0.249 and top is -1, the row outside the board; then 0.751 of the piece is shown, at a width
    // of about 0.85.
    const int top = cell.y - static_cast<int>(std::ceil(above));
    if (top < -1) return view.Clip(0, NarrowScale);
    if (top != -1 && isCell({cell.x, top})) return view.ShowWhole();
    // Neither of the two rows that the piece touches is a cell here, so nothing of it may be seen.
    if (!isCell({cell.x, top + 1})) return view.Clip(0, NarrowScale);

    const float shown = 1 - (above - std::floor(above));
    constexpr float Narrowest = 0.25f;
    view.Clip(shown, shown <= Narrowest ? NarrowScale : 0.55f + 0.45f * (shown - Narrowest) / (1 - Narrowest));
    if (view.Mirror && view.Mirror->Owner().IsActive()) ShowAtEntrance(block, *view.Mirror, cell, 1 - shown);
}

// The part of a piece that has not come through its portal yet.
void BoardScreen::ShowAtEntrance(const GameBlock& block, engine::Sprite& mirror, Position cell, float left) {
    // Looked up by the cell where the piece comes out; an entry without a portal has no second
    // picture.
    const auto* portal = Logic().PlayingStageData.PortalToMap.TryGet(cell.ToInt());
    if (portal == nullptr) return;
    const Position entrance = (*portal)->from;
    mirror.FillAmount = left;
    // Moves in step with the piece: with a y_move of -68 the mirror lies on the entrance, and it
    // sinks to the cell below as y_move nears 0.
    mirror.Owner().SetLocalPosition(BoardStage::PlaceOf({entrance.x, entrance.y + 1}) -
                                    engine::Vector3(0, static_cast<float>(block.y_move)));
    // Full width at both ends of the passage and narrowest, 0.775, when half is through.
    mirror.Owner().SetLocalScale({left < 0.5f ? 1 - 0.45f * left : 0.55f + 0.45f * left, 1, 1});
}

void BoardScreen::AddBlockFlash(Position start, float interval) {
    m_flashStart = Logic().Now();
    m_flashFrom = start;
    m_flashInterval = interval;
}

void BoardScreen::DrawFlashWave() {
    const double passed = Logic().PictureTime() - m_flashStart;
    const bool ends = passed >= WaveTime;
    if (ends) m_flashStart = 0;
    GameArea& board = Logic().m_blockArea;
    for (const Position cell : BoardGeometry::UsedCells()) {
        BlockView* view = ViewAt(cell);
        if (view == nullptr) continue;
        // Comes before the exceptions below, so that the last pass puts out the light on all
        // pieces, also on those that were caged meanwhile.
        if (ends) {
            view->SetFlash(0);
            continue;
        }
        if (cell == m_flashFrom || board.IsHeldInBox(cell) || board.IsBehindClosedDoor(cell) ||
            Logic().PlayingStageData.CheckFlag(cell.x, cell.y, GridFlag::Cage))
            continue;
        const float distance = std::sqrt(static_cast<float>(Position::GetSqrtDistance(cell, m_flashFrom)));
        // The light reaches a cell later the farther it is. With an interval of 0.05, a cell 4
        // away starts at 0.2 s, peaks at WaveAlpha at 0.3 s and is done at 0.4 s.
        const float since = static_cast<float>(passed) - distance * m_flashInterval;
        if (since <= 0 || since >= WaveFlashTime) continue;
        view->SetFlash(WaveAlpha * (1 - std::abs(since / (WaveFlashTime / 2) - 1)));
    }
}

// The last jellies of a level show where they are, and so do the last bare cells of a lawn.
void BoardScreen::PulseLastCells() {
    const StageData& level = Logic().PlayingStageData;
    const SpecialBlockData* blocks = level.specialBlockData.get();
    const auto isFew = [](int count) { return count > 0 && count <= FewCells; };
    const bool fewJellies = isFew(level.JellyCount) && level.MinBeeCount == 0;
    const bool fewBare = blocks != nullptr && GameUitil::FindCollectSlot(level, TBlockColor::Grass) >= 0 &&
                         isFew(blocks->GetGrassCollectCount());
    const bool areFew = fewJellies || fewBare;
    // When the cells are no longer few, one more pass goes through with alpha 0 for all and clears
    // the shine; the start time is set to 0 after it, and from then on this returns.
    if (!areFew && m_pulseStart == 0) return;
    if (m_pulseStart == 0) m_pulseStart = engine::Time::SinceStart();
    const double phase = std::fmod(engine::Time::SinceStart() - m_pulseStart, 1.0);
    // Rises and falls once a second: 0 at the start, 0.5 after a quarter, 1 at the half.
    const float alpha = static_cast<float>(1 - std::abs(phase * 2 - 1));
    for (const Position cell : BoardGeometry::UsedCells()) {
        const bool isJelly = fewJellies && level.CheckFlag(cell.x, cell.y, AnyJelly);
        // fewBare is only true where blocks is not null, so it has to be tested first.
        const bool isBare =
            fewBare && level.GridData[cell.x][cell.y] != 0 && !blocks->HasSameBlock(SpecialType::Grassland, cell);
        m_grid.Shine(cell, isJelly || isBare ? alpha : 0);
    }
    if (!areFew) m_pulseStart = 0;
}
