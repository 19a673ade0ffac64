/*
 * Plays a level with hasty touches and watches the game for broken rules. Play runs the same level
 * and seed at several frame rates and demands the same record from each. In PlayGame a beat is a
 * possible touch, a fixed span of game time, a fingerprint and the checks of board and pictures.
 * Items work through SelectTarget, which holds further touches off while a hammer falls or an
 * exchange runs. A broken rule ends the run with an exception.
 */
#include "play/LevelRush.h"

#include <set>

#include "board/GameUitil.h"
#include "core/GlobalVars.h"
#include "engine/base/Errors.h"
#include "play/AimedItems.h"
#include "play/BoardTouches.h"

namespace {

// A beat is a whole number of frames at each of them.
constexpr int BeatsPerSecond = 6;
// An hour of game time: 60 * 60 * 6 = 21600 beats.
constexpr int MostBeats = 60 * 60 * BeatsPerSecond;

constexpr int ScreenWidth = 640, ScreenHeight = 1136;
constexpr float HammerFallTime = 0.5f;
constexpr int MoreMoves = 5;  // that the player buys once

constexpr std::array StartItems{PurchasedItem::None, PurchasedItem::ItemPreGame_AddEatColor,
                                PurchasedItem::ItemPreGame_AddBomb, PurchasedItem::ItemPreGame_PlusStep};

// At 6 beats a second, 9 beats make a touch every 1.5 s, 3 one every half second, and 1 a touch on
// each beat.
int BeatsPerTouch(LevelRush::Pace pace) {
    switch (pace) {
        case LevelRush::Pace::Calm:
            return 9;
        case LevelRush::Pace::Quick:
            return 3;
        default:
            return 1;
    }
}

// A virus that was hit, and splits at the next turn.
bool IsDazed(const LogicBlock& block) {
    return block.special == TSpecialBlock::FissionVirus && block.specialHitCount == 0;
}

std::string TimeOf(size_t beat) {
    return std::to_string(beat / BeatsPerSecond) + " s";
}

}  // namespace

LevelRush::LevelRush(LevelRunner& game) : m_game(game) {
    m_game.Logic.SetWindows(this);
    m_game.Logic.SetScreen(ScreenWidth, ScreenHeight, ScreenHeight);
}

// The item in hand is global and the controller holds a pointer to this object, so both are reset
// here; the runner must outlive it.
LevelRush::~LevelRush() {
    EndItem();
    m_game.Logic.SetWindows(nullptr);
}

LevelRush::Record LevelRush::Play(const std::function<std::shared_ptr<StageData>()>& read, int seed, Pace pace) {
    Record first;
    for (const int frameRate : FrameRates) {
        const Record record = PlayGame(read(), seed, pace, frameRate);
        if (first.empty()) first = record;
        const auto [end, other] = std::ranges::mismatch(record, first);
        // Both ends are tested, because a record may also just stop earlier than the other. The
        // place of the first difference is its beat: 13 gives 13 / 6 = 2 s.
        if (end != record.end() || other != first.end())
            throw engine::Error("another game at " + std::to_string(frameRate) + " frames a second, from " +
                                TimeOf(static_cast<size_t>(end - record.begin())) + " on");
    }
    return first;
}

LevelRush::Record LevelRush::PlayGame(std::shared_ptr<StageData> level, int seed, Pace pace, int frameRate) {
    EndItem();
    m_isBonus = false;
    m_wrongPictures = {};
    m_restsWithDazed = 0;
    // The seed picks the item: 6 % 4 = 2 gives ItemPreGame_AddBomb, so four seeds in a row cover
    // the list.
    GlobalVars::FreeStartStageItem = StartItems[static_cast<size_t>(seed) % StartItems.size()];
    m_game.SetFrameRate(frameRate);
    m_game.Begin(std::move(level), seed);
    HastyPlayer player(m_game.Logic, seed, [this](HastyPlayer::Finger finger, Position cell) { Touch(finger, cell); });
    Record record;
    bool hasGoneOn = false;
    // The exchange lets this through once, so a lost level goes on a single time, with five more
    // moves; a second loss, or a win, ends the loop.
    const auto goesOn = [&] { return !std::exchange(hasGoneOn, true) && m_game.GoOn(MoreMoves); };
    for (m_beat = 0; m_game.LevelOutcome() == LevelRunner::Outcome::Running || goesOn(); ++m_beat) {
        if (m_beat == MostBeats) throw engine::Error("no end");
        if (m_beat % BeatsPerTouch(pace) == 0) player.Act();
        // The division must leave no rest: 30 frames a second give 5 a beat, 60 give 10, and both
        // the same game time. Otherwise the records could not be compared beat by beat.
        for (int frame = 0; frame < frameRate / BeatsPerSecond; ++frame) m_game.Frame();
        if (!m_isBonus) record.push_back(Fingerprint());
        CheckBoard();
        CheckPictures();
    }
    return record;
}

void LevelRush::Touch(HastyPlayer::Finger finger, Position cell) {
    GameLogic& logic = m_game.Logic;
    const engine::Vector2 pixel{BoardGeometry::GetXPos(cell), ScreenHeight - BoardGeometry::GetYPos(cell)};
    switch (finger) {
        case HastyPlayer::Finger::Down:
            m_touched = cell;
            return logic.Touches->OnTouchBegin(0, pixel);
        case HastyPlayer::Finger::Moves:
            return logic.Touches->OnTouchMove(0, pixel);
        case HastyPlayer::Finger::Up:
            logic.Touches->OnTouchEnd(0, pixel);
            // A tap needs the finger to rise on the cell where it last went down, and follows the
            // end of the touch.
            if (m_touched == cell) logic.Touches->OnTap(0, pixel, false);
    }
}

void LevelRush::SelectTarget(Position cell) {
    if (m_isItemAtWork) return;
    GameLogic& logic = m_game.Logic;
    switch (GlobalVars::UsingItem) {
        case PurchasedItem::ItemInGame_Hammer:
            if (!logic.Items->CanHammerEat(cell)) return;
            m_isItemAtWork = true;
            return logic.AddDelayFunc(HammerFallTime, [this, cell] {
                const uint64_t before = Fingerprint();
                if (m_game.Logic.Items->HammerEat(cell) && Fingerprint() == before)
                    Fail("the hammer was spent on nothing on", cell);
                EndItem();
            });
        case PurchasedItem::ItemInGame_Rainbow:
            logic.Items->ItemEatAColor(logic.m_blockArea.GetBlock(cell)->m_color);
            return EndItem();
        case PurchasedItem::ItemInGame_Exchange:
            // The exchange takes two touches: the first picks a piece, the same cell again lets go
            // of it and the item, another cell tries the swap. If that is refused, the item stays
            // in hand.
            if (!logic.Items->FirstSelectedExchangePos().IsAvailable())
                return logic.Items->SelectFirstExchangeBlock(cell);
            if (logic.Items->FirstSelectedExchangePos() == cell) {
                logic.Items->CancelExchangeBlock();
                return EndItem();
            }
            m_isItemAtWork = logic.Items->SelectSecondExchangeBlock(cell, [this] { EndItem(); });
            return;
        default:
            return;
    }
}

void LevelRush::EndItem() {
    m_isItemAtWork = false;
    GlobalVars::UsingItem = PurchasedItem::None;
}

uint64_t LevelRush::Fingerprint() const {
    const GameArea& board = m_game.Logic.m_blockArea;
    const StageData& level = *board.PlayingStageData;
    uint64_t print = 0;
    // Each step builds on the one before, so the order of the values counts as much as the values.
    const auto add = [&print](int value) {
        constexpr uint64_t Prime = 1099511628211u;
        print = (print ^ static_cast<uint32_t>(value)) * Prime;
    };
    add(m_game.Logic.GetProgress());
    add(m_game.Logic.PlayingStageData.StepLimit);
    for (const Position cell : BoardGeometry::UsedCells()) {
        const LogicBlock* block = board.GetBlock(cell);
        add(block == nullptr ? -1 : ToNumber(block->special));
        add(block == nullptr ? -1 : ToNumber(block->m_color));
        add(block == nullptr ? -1 : static_cast<int>(block->CurState()));
        add(block == nullptr ? -1 : block->specialHitCount);
        add(board.Grid(cell).hp);
        for (const TBlockColor petal : board.Grid(cell).flowerColor) add(ToNumber(petal));
        add(level.CollectBoxes.GetOr(cell.ToInt(), 0));
        const SpecialBlock* special =
            level.specialBlockData == nullptr ? nullptr : level.specialBlockData->GetSpecialBlock(cell);
        // Hits and colour share one number, 2 hits and colour 3 giving 203; -1 stands for no
        // block.
        add(special == nullptr ? -1 : 100 * special->hp + ToNumber(special->color));
        const auto flags = static_cast<uint64_t>(m_game.Logic.PlayingStageData.GridData[cell.x][cell.y]);
        // The flags are taken as 64 bits but `add` takes an int, so the lower and upper halves go
        // in one after the other.
        add(static_cast<int>(flags));
        add(static_cast<int>(flags >> 32));
    }
    return print;
}

void LevelRush::CheckBoard() {
    const GameArea& board = m_game.Logic.m_blockArea;
    if (m_game.Logic.GetGameFlow() == TGameFlow::EGameState_End) return;  // all pieces leave, whatever holds them
    int eaten = 0, falling = 0;
    std::set<const LogicBlock*> pieces;
    for (const Position cell : BoardGeometry::UsedCells()) {
        const LogicBlock* block = board.GetBlock(cell);
        if (block == nullptr) continue;
        eaten += block->IsEating();
        falling += block->IsDroping();
        if (!pieces.insert(block).second) Fail("a piece lies twice on the board, also at", cell);
        if (block->Cell() != cell) Fail("a piece has lost its place", cell);
    }
    // The cell here carries two numbers, the pieces counted and the board's own count: "5,4" means
    // 5 found, 4 on record.
    if (eaten != board.EatingBlockCount) Fail("a wrong count of eaten pieces", {eaten, board.EatingBlockCount});
    if (falling != board.m_dropingCount) Fail("a wrong count of falling pieces", {falling, board.m_dropingCount});
    if (!m_game.Logic.IsAtRest()) return;
    CheckRest();
    CheckCounts();
}

void LevelRush::CheckRest() {
    const GameArea& board = m_game.Logic.m_blockArea;
    bool hasDazed = false;
    for (const Position cell : BoardGeometry::UsedCells()) {
        const LogicBlock* block = board.GetBlock(cell);
        if (block == nullptr) continue;
        const bool isHeld = board.IsCovered(cell) || board.PlayingStageData->CheckFlag(cell.x, cell.y, KeepsPiece);
        // Compares both ways: a held piece must be locked, and a locked one must be held. Flames
        // are exempt.
        if (block->special != TSpecialBlock::Flame && isHeld != (block->CurState() == BlockState::Locked))
            Fail(isHeld ? "a piece is free that is held on" : "a piece is locked by nothing on", cell);
        hasDazed |= IsDazed(*block);
    }
    // The hammer's blow shakes it for a while first.
    constexpr int LongestShake = 2 * BeatsPerSecond;
    // Counts rests in a row; one without a dazed virus starts again at 0, while beats of a busy
    // board change nothing. The limit is 2 * 6 = 12, so the 13th fails.
    m_restsWithDazed = hasDazed ? m_restsWithDazed + 1 : 0;
    if (m_restsWithDazed > LongestShake) Fail("a dazed virus never splits", {});
}

// The drop schedules must know of every special piece, also of those that viruses cover. A dazed virus is about to
// split, and has been counted off.
void LevelRush::CheckCounts() const {
    GameArea& board = m_game.Logic.m_blockArea;
    std::array<int, ToNumber(TSpecialBlock::Max)> pieces{};
    for (const Position cell : BoardGeometry::UsedCells()) {
        const LogicBlock* block = board.GetBlock(cell);
        if (block == nullptr) continue;
        if (!IsDazed(*block)) ++pieces[ToNumber(block->special)];
        // A virus that covers a nut counts twice, once as virus and once as nut, and a dazed one
        // just for what it covers.
        if (block->IsVirus()) ++pieces[ToNumber(block->saveSpecial)];
    }
    for (const TSpecialBlock kind : GameUitil::SpecialDropPrioritylevel) {
        const SpecialCounter& counter = board.GetSpecialCounter(kind);
        const int there = pieces[ToNumber(kind)];
        if (counter.currentCount() != there || counter.dropDownCount != there)
            Fail("a wrong count of " + std::string(NameOf(kind)) + ", for " + std::to_string(there),
                 {counter.currentCount(), counter.dropDownCount});
    }
}

void LevelRush::Fail(const std::string& what, Position cell) const {
    throw engine::Error(what + " " + std::to_string(cell.x) + "," + std::to_string(cell.y) + ", after " +
                        TimeOf(static_cast<size_t>(m_beat)));
}

void LevelRush::CheckPictures() {
    // Half a second, 3 of 6 beats, in which a wrong picture may still put itself right.
    constexpr int PatientBeats = 3;
    const GameArea& board = m_game.Logic.m_blockArea;
    const bool canMove = m_game.Logic.IsMoveAble();
    for (const Position cell : BoardGeometry::UsedCells()) {
        const GameBlock* block = board.GetGameBlock(cell);
        WrongPicture& wrong = m_wrongPictures[cell.x][cell.y];
        const bool rests = canMove && block != nullptr && !block->IsEating() && !block->IsDroping();
        const char* fault = rests ? m_game.Logic.View().FaultOf(*block) : nullptr;
        // The right side still reads the old entry: the same piece with a fault counts 1, 2, 3 and
        // then fails, while another faulty piece on the cell starts at 1 and a beat without a
        // fault sets 0.
        wrong = {block, fault == nullptr ? 0 : wrong.piece == block ? wrong.beats + 1 : 1};
        if (wrong.beats == PatientBeats) Fail(std::string("a piece ") + fault + " on", cell);
    }
}
