/*
 * Builds a board from a picture in text, plays it frame by frame without a screen and writes it
 * back as text for comparison. The constructor marks the usable cells, copies the level and puts
 * the pieces; Flag, Target and OpenTop then change level and pieces together. Settle repeats Step
 * until nothing is falling, leaving or waiting. What the area reports to its level on the way ends
 * up in effects, collected and m_later. The bounds in BoardGeometry are static and set by each
 * constructor, so finish with one board before making another of a different size.
 */
#include "board/TestBoard.h"

#include <sstream>

#include <gtest/gtest.h>

#include "board/AreaElements.h"
#include "board/GameUitil.h"
#include "engine/base/Place.h"
#include "leveldata/CapsConfig.h"

namespace {

// The position of a letter is the number of its TBlockColor, so G is 2 and R is 5. Put and Text
// both rely on this order.
constexpr std::string_view Colors = "?PGBYRC";

struct KindMark {
    char mark;
    TSpecialBlock special;
    // Tells apart kinds that share one TSpecialBlock; 0 means that the index doesn't matter.
    int nut = 0;
};
constexpr KindMark ColoredKinds[] = {
    {'|', TSpecialBlock::EatLineDir0}, {'-', TSpecialBlock::EatLineDir1}, {'*', TSpecialBlock::Bomb},
    {'x', TSpecialBlock::XBomb},       {'f', TSpecialBlock::FlyBomb},     {'o', TSpecialBlock::ColorBubble},
    {'t', TSpecialBlock::TimeBomb},    {'k', TSpecialBlock::Key},         {'?', TSpecialBlock::RandomBox},
};
// Marks that stand alone, without a colour. Put looks for a colour letter first, so a mark here
// must not be one of the letters in Colors.
constexpr KindMark PlainKinds[] = {
    {'W', TSpecialBlock::Rainbow}, {'w', TSpecialBlock::WenXiang},     {'b', TSpecialBlock::Bee},
    {'v', TSpecialBlock::Virus},   {'V', TSpecialBlock::FissionVirus}, {'S', TSpecialBlock::SuperVirus},
    {'s', TSpecialBlock::Syrup},   {'F', TSpecialBlock::Flame},        {'n', TSpecialBlock::Nut, 1},
    {'m', TSpecialBlock::Nut, 2},  {'i', TSpecialBlock::InBoxCollect},
};

// Lines without words are dropped, so a raw string may begin with a line break and be indented
// freely.
std::vector<std::vector<std::string>> Words(std::string_view rows) {
    std::vector<std::vector<std::string>> lines;
    std::istringstream text{std::string(rows)};
    for (std::string line; std::getline(text, line);) {
        std::istringstream row(line);
        std::vector<std::string> words;
        for (std::string word; row >> word;) words.push_back(word);
        if (!words.empty()) lines.push_back(words);
    }
    return lines;
}

}  // namespace

// Brings a picture into the exact form that Text writes, one space between cells and a line break
// after each row, since the tests compare whole strings.
std::string Tidy(std::string_view rows) {
    std::string tidy;
    for (const auto& line : Words(rows)) {
        for (size_t i = 0; i < line.size(); ++i) tidy += (i > 0 ? " " : "") + line[i];
        tidy += '\n';
    }
    return tidy;
}

TestBoard::TestBoard(std::string_view rows, int seed)
    : loaded(StageData::CreateStageData()), view(AnimationLengths(engine::InProject("assets"))) {
    if (CapsConfig::Instance == nullptr) CapsConfig::Instance = std::make_unique<CapsConfig>();
    loaded->ColorCount = 6;
    loaded->StepLimit = 30;
    const auto words = Words(rows);
    for (size_t y = 0; y < words.size(); ++y)
        for (size_t x = 0; x < words[y].size(); ++x)
            if (words[y][x] != ".") loaded->GridData[x][y] = static_cast<int64_t>(GridFlag::GenerateCap);

    area = std::make_unique<GameBlockArea>(*this, view);
    area->Clear();
    area->ClearLogic();
    area->SetSeed(seed);
    // The order matters: the usable cells are marked in loaded before it is copied and measured,
    // and the pieces come last because Put reads the copied grid.
    Level().CopyStageData(*loaded, false);
    BoardGeometry::FitBounds(*loaded);
    BoardGeometry::MeasureBounds();
    for (size_t y = 0; y < words.size(); ++y)
        for (size_t x = 0; x < words[y].size(); ++x) Put(static_cast<int>(x), static_cast<int>(y), words[y][x]);
    m_gameFlow = TGameFlow::EGameState_Playing;
}

TestBoard::~TestBoard() = default;

void TestBoard::Flag(int x, int y, GridFlag flag) {
    loaded->AddFlag(x, y, flag);
    Level().AddFlag(x, y, flag);
    area->RefreshGridData(x, y);
    // A piece that already lies in the cell has to learn of the new flag, or it would keep its old
    // lock state.
    if (LogicBlock* block = area->GetBlock({x, y})) block->InitLockState(flag);
}

void TestBoard::Target(int slot, TBlockColor kind, int count) {
    loaded->CollectColors[slot] = Level().CollectColors[slot] = kind;
    loaded->CollectCount[slot] = count;
    Level().CollectCount[slot] = 0;
    // Pieces and cells were set up before this target was known, so each is refreshed to take it
    // into account.
    for (const Position cell : BoardGeometry::UsedCells()) {
        if (LogicBlock* block = area->GetBlock(cell)) block->RefreshBlockSprite();
        area->RefreshGridData(cell.x, cell.y);
    }
}

// Makes the topmost usable cell of each column a birth place. Each column within the bounds needs
// at least one usable cell, as nothing else ends the search downwards.
void TestBoard::OpenTop() {
    for (int x = BoardGeometry::BlockXStart; x <= BoardGeometry::BlockXEnd; ++x) {
        int y = BoardGeometry::BlockYStart;
        while (loaded->GridData[x][y] == 0) ++y;
        for (StageData* level : {loaded.get(), &Level()})
            level->ExtendBirths[Position::ToInt(x, y)] = {TSpecialBlock::Normal};
    }
}

void TestBoard::Put(int x, int y, std::string_view word) {
    area->MakeBlockFree(x, y);
    if (word == "_" || word == ".") return;
    LogicBlock& block = *area->GetFreeCapBlock();
    area->SetBlock({x, y}, &block);
    // The first letter gives the colour and the last one the kind: R| is colour 5 with
    // EatLineDir0. A lone R stays Normal, since its last letter is the colour itself. Other marks
    // must be in the tables.
    const size_t color = Colors.find(word[0]);
    const auto isMark = [&](const KindMark& it) { return it.mark == word.back(); };
    if (color != std::string_view::npos) {
        block.m_color = static_cast<TBlockColor>(color);
        if (word.size() > 1)
            block.special = std::find_if(std::begin(ColoredKinds), std::end(ColoredKinds), isMark)->special;
    } else {
        const auto* kind = std::find_if(std::begin(PlainKinds), std::end(PlainKinds), isMark);
        block.special = kind->special;
        block.nutIndex = kind->nut;
    }
    // The piece is counted in by hand, under its kind or else its colour, so that the counters are
    // right when it is cleared later.
    if (block.special != TSpecialBlock::Normal) {
        SpecialCounter& counter = area->GetSpecialCounter(block.special);
        counter.AddCurrentCount(1);
        ++counter.dropDownCount;
        block.IndirectionEat = counter.Config().needIndirectionEat;
        block.specialHitCount = counter.Config().hitCount;
    } else {
        ++area->GetGameCounter(block.m_color).currentCount;
    }
    if (block.special == TSpecialBlock::TimeBomb) block.TimeBombCountDown = 9;
    block.RefreshBlockSprite();
    block.InitLockState(static_cast<GridFlag>(Level().GridData[x][y]));
}

bool TestBoard::Swap(Position a, Position b) {
    area->ExchangeBlock(a, b);
    return area->ProcessExchange(a, b);
}

void TestBoard::SetSpecialEffectState(TSpecialEffect special, float duration) {
    effects.push_back(special);
    m_gameFlow = TGameFlow::EGameState_EffectTime;
    m_curSpecialEffect = special;
    m_effectHasActed = false;
    m_effectDuration = duration;
    m_effectStart = m_time;
}

void TestBoard::HoldEffect(float seconds) {
    // Durations run from the start of the effect, so the time already passed is added: 0.5 s in, a
    // hold of 2 s makes 2.5 s. The maximum keeps a longer duration from being cut short.
    m_effectDuration = std::max(m_effectDuration, static_cast<float>(m_time - m_effectStart) + seconds);
}

// An effect acts once, in the first call after it was set, and then waits until its duration has
// passed before play goes on. Infection and jets only have their requests cleared; nothing spreads
// on a test board.
void TestBoard::RunEffect() {
    if (m_gameFlow != TGameFlow::EGameState_EffectTime) return;
    if (!m_effectHasActed) {
        if (m_curSpecialEffect == TSpecialEffect::EGenAreaBlocks) m_effectDuration = area->GenAreaBlockWhenDropEnd();
        if (m_curSpecialEffect == TSpecialEffect::EInfectEffect)
            area->m_needVirusInfect = area->m_needGrowChocolate = false;
        if (m_curSpecialEffect == TSpecialEffect::EJetBloom) area->m_needJetingBlock = false;
        m_effectHasActed = true;
    } else if (m_time - m_effectStart > m_effectDuration) {
        m_gameFlow = TGameFlow::EGameState_Playing;
        area->DropDown();
        m_curSpecialEffect = TSpecialEffect::ENone;
        area->Wake();
    }
}

void TestBoard::Step() {
    m_time += 1.0 / 60;
    for (size_t i = 0; i < m_later.size(); ++i) {
        if (m_later[i].time > m_time) continue;
        // The call is copied and erased before it runs, as it may itself add to m_later. Stepping
        // i back keeps the next entry from being skipped; at 0 it wraps round and the loop's
        // increment brings it back.
        const LevelCall call = m_later[i].call;
        m_later.erase(m_later.begin() + static_cast<long>(i--));
        call();
    }
    area->CurTime = m_time;
    area->ProcessDelayProcessGrid();
    area->ProcessEatUpdate();
    area->ProcessDropDownMove();
    area->Elements->ShowGenerated(m_gameFlow == TGameFlow::EGameState_Playing && area->m_dropingCount == 0);
    area->ProcessDropDown();
    // Comes last, so an effect raised during this frame acts in the same frame.
    RunEffect();
}

void TestBoard::Settle() {
    area->Wake();
    // 3600 frames are a minute of board time; a board still busy after that fails the test.
    for (int frame = 0; frame < 3600; ++frame) {
        Step();
        const bool busy = area->Dropping || area->m_needProcessDropDownEnd || area->EatingBlockCount != 0 ||
                          area->m_dropingCount != 0 || m_gameFlow != TGameFlow::EGameState_Playing || !m_later.empty();
        if (!busy) return;
    }
    FAIL() << "the board never came to rest:\n" << Text();
}

std::string TestBoard::Text() const {
    std::string text;
    for (int y = BoardGeometry::BlockYStart; y <= BoardGeometry::BlockYEnd; ++y) {
        for (int x = BoardGeometry::BlockXStart; x <= BoardGeometry::BlockXEnd; ++x) {
            if (x > BoardGeometry::BlockXStart) text += ' ';
            const LogicBlock* block = area->GetBlock({x, y});
            if (block == nullptr) {
                text += area->PlayingStageData->GridData[x][y] == 0 ? '.' : '_';
                continue;
            }
            const auto isKind = [&](const KindMark& it) {
                return it.special == block->special && (it.nut == 0 || it.nut == block->nutIndex);
            };
            const auto* plain = std::find_if(std::begin(PlainKinds), std::end(PlainKinds), isKind);
            if (plain != std::end(PlainKinds)) {
                text += plain->mark;
                continue;
            }
            // The remainder keeps the index inside Colors for colour numbers beyond its seven
            // letters.
            text += Colors[static_cast<size_t>(ToNumber(block->m_color)) % Colors.size()];
            const auto* colored = std::find_if(std::begin(ColoredKinds), std::end(ColoredKinds), isKind);
            if (colored != std::end(ColoredKinds)) text += colored->mark;
        }
        text += '\n';
    }
    return text;
}

void TestBoard::AddCollect(Position, int slot, std::string_view) {
    // Records the kind that the slot asks for, not the colour of the piece that was cleared.
    collected.push_back(Level().CollectColors[slot]);
    ++Level().CollectCount[slot];
}

void TestBoard::TriggerCollect(TBlockColor color, std::string_view spriteName, Position pos) {
    const int slot = GameUitil::FindCollectSlot(Level(), color);
    if (slot >= 0) AddCollect(pos, slot, spriteName);
}

void TestBoard::PlayEatEffect(GameBlock& block, int x, int y) {
    if (block.CollectIndex >= 0) AddCollect({x, y}, block.CollectIndex, "");
}

// Without a delay the call runs at once, inside the caller; otherwise it waits for the first Step
// that reaches its time.
void TestBoard::AddDelayFunc(float seconds, LevelCall call) {
    if (seconds <= 0)
        call();
    else
        m_later.push_back({m_time + seconds, call});
}
