/*
 * Counts a special kind's pieces and answers, from the level's schedule, whether one more may
 * drop. A request goes through Gen to StepGen, which looks at the moves left and the pieces
 * dropped, and then to RelationshipGen, which looks at the counters of the colours it names.
 * Asking changes state: runs, nut counts and destroyed counts move on the way, so ask once for a
 * piece that is really wanted. The piece counts are mirrored in the board's GameCounter and must
 * be changed through their setters.
 */
#include "board/SpecialCounter.h"

#include "board/GameArea.h"
#include "board/GameUitil.h"

// SepcialDropConfig::Of indexes this table by the kind's number, so the rows must keep the order
// of TSpecialBlock and the columns that of the struct's fields. A missing or surplus row changes
// the length of the array and doesn't compile; two swapped rows do.
constexpr std::array<SepcialDropConfig, ToNumber(TSpecialBlock::Max)> SepcialDropConfig::Configs = [] {
    constexpr bool Y = true;
    constexpr bool n = false;
    constexpr int x = -1;  // no hit wears it down
    return std::to_array<SepcialDropConfig>({
        //                   hasColor
        //                   |  needIndirectionEat
        //                   |  |  hitCount
        //                   |  |  |  exchange
        //                   |  |  |  |  successionHit
        //                   |  |  |  |  |  onlyHitByBomb
        //                   |  |  |  |  |  |  areaGen
        //                   |  |  |  |  |  |  |  canRestore
        //                   |  |  |  |  |  |  |  |  changeSkin
        //                   |  |  |  |  |  |  |  |  |  genBombOriginalPlace
        /* Normal        */ {Y, n, 1, Y, Y, n, n, n, n, n},
        /* ColorBubble   */ {Y, n, 1, Y, Y, n, n, n, n, Y},
        /* EatLineDir0   */ {Y, n, 1, Y, Y, n, n, Y, n, n},
        /* EatLineDir1   */ {Y, n, 1, Y, Y, n, n, Y, n, n},
        /* XBomb         */ {Y, n, 1, Y, Y, n, n, Y, n, n},
        /* Bomb          */ {Y, n, 1, Y, Y, n, n, Y, n, n},
        /* Rainbow       */ {n, n, 1, Y, Y, n, n, Y, n, n},
        /* WenXiang      */ {n, Y, 1, Y, n, n, n, n, n, n},
        /* TimeBomb      */ {Y, n, 1, Y, Y, n, n, n, n, Y},
        /* RandomBox     */ {Y, n, 1, Y, Y, n, n, Y, Y, n},
        /* Bee           */ {n, Y, 1, Y, n, n, n, n, n, n},
        /* RandomItemBox */ {Y, n, 1, Y, Y, n, n, Y, n, n},
        /* Virus         */ {n, Y, 1, n, n, n, n, n, Y, n},
        /* FissionVirus  */ {n, Y, 1, n, n, Y, n, n, Y, n},
        /* SuperVirus    */ {n, Y, 2, n, Y, n, n, n, n, n},
        /* Syrup         */ {n, Y, 2, Y, n, n, Y, n, n, n},
        /* Nut           */ {n, n, x, Y, n, n, n, n, n, n},
        /* FlyBomb       */ {Y, n, 1, Y, Y, n, n, n, n, n},
        /* Key           */ {Y, n, 1, Y, n, n, n, n, n, n},
        /* Flame         */ {n, Y, x, Y, n, n, n, n, n, n},
        /* InBoxCollect  */ {n, n, 1, Y, Y, n, n, n, n, n},
        /* InBoxEmpty    */ {n, n, 1, Y, Y, n, n, n, n, n},
        /* PaintBucket   */ {n, Y, 1, Y, Y, n, n, n, n, n},
    });
}();

void SpecialCounter::SetCurrentCount(int count) {
    m_c = count;
    m_gameArea->GetGameCounter(GameUitil::GetBlockColor(special)).currentCount = count;
}

// SetTotalDestoryCount adds a rise to the counter's destoryCount: going from 3 to 5 adds 2, while
// a lower total takes nothing away.
void SpecialCounter::SetDestoryCount(int count) {
    m_d = count;
    m_gameArea->GetGameCounter(GameUitil::GetBlockColor(special)).SetTotalDestoryCount(count);
}

void SpecialCounter::CopyFrom(const SpecialCounter& other) {
    lastDropStep = other.lastDropStep;
    dropDownCount = other.dropDownCount;
    nut1 = other.nut1;
    nut2 = other.nut2;
    nutIndex = other.nutIndex;
    SetDestoryCount(other.m_d);
    SetCurrentCount(other.m_c);
    spaceCount = 0;
    genLastTime = false;
}

void SpecialCounter::Reset() {
    spaceCount = 0;
    SetCurrentCount(0);
    genLastTime = false;
    lastDropStep = 0;
    SetDestoryCount(0);
    dropDownCount = nut1 = nut2 = nutIndex = 0;
}

const SpecialEditorDropConfig* SpecialCounter::Schedule() const {
    return m_gameArea->Host().LivePlayingStage().GetSpecialDrop(special);
}

bool SpecialCounter::Gen() {
    nutIndex = 0;
    const SpecialEditorDropConfig* config = Schedule();
    if (config == nullptr) return false;
    // After a piece of this kind one request is refused, which clears the mark, so the next is
    // judged by the schedule.
    if (genLastTime) {
        genLastTime = false;
        return false;
    }
    const bool empty = config->minCount == 0 && config->initNum == 0 && config->dropSpace == 0 && config->maxCount == 0;
    if (empty && config->relation.Empty()) return false;
    return StepGen(*config) && (config->relation.Empty() || RelationshipGen(*config));
}

bool SpecialCounter::StepGen(const SpecialEditorDropConfig& config) {
    BoardHost& host = m_gameArea->Host();
    if (special == TSpecialBlock::Key && host.m_treasureBoxsPos.Empty()) return false;
    if (special == TSpecialBlock::Nut && !ChooseNut()) return false;
    if (!IsScheduled(config, host.LivePlayingStage().StepLimit)) return false;
    // Counted as soon as the steps agree, so that the next ChooseNut sees this nut as given out.
    if (nutIndex == 2) ++nut2;
    if (nutIndex == 1) ++nut1;
    return true;
}

// Decides which of the two nuts would come. False when the board and the targets hold enough.
bool SpecialCounter::ChooseNut() {
    const StageData& playing = m_gameArea->Host().LivePlayingStage();
    const StageData* loaded = m_gameArea->Host().LoadedLevel();
    struct Target {
        int asked = 0;
        int collected = 0;
    };
    const auto targetOf = [&](TBlockColor nut) {
        const int slot = GameUitil::FindCollectSlot(playing, nut);
        return slot < 0 ? Target() : Target{loaded->CollectCount[slot], playing.CollectCount[slot]};
    };
    const Target first = targetOf(TBlockColor::Nut1);
    const Target second = targetOf(TBlockColor::Nut2);
    // Nuts on the board count as good as collected: with 3 and 2 asked, 1 collected and 4 on the
    // board, 5 >= 5 refuses another.
    if (first.collected + second.collected + m_c >= first.asked + second.asked) return false;

    // When neither kind falls short, nutIndex stays at the 0 set by Gen, and the answer is still
    // yes.
    const bool needsFirst = first.collected + nut1 < first.asked;
    const bool needsSecond = second.collected + nut2 < second.asked;
    if (needsFirst)
        nutIndex = needsSecond ? m_gameArea->m_gameSeed.Next(1, 3) : 1;
    else if (needsSecond)
        nutIndex = 2;
    return true;
}

bool SpecialCounter::IsScheduled(const SpecialEditorDropConfig& config, int stepsLeft) {
    const bool belowInitial = dropDownCount < config.initNum;
    if (dropDownCount < config.minCount) return true;

    const bool capped = config.maxCount >= 1 && dropDownCount >= config.maxCount;
    const bool neverSpaced = config.dropSpace <= 0;
    // Moves left count down, so the difference is the moves since the last run ended: lastDropStep
    // 20 and dropSpace 3 wait at 18 left and go on at 17.
    const bool waiting = lastDropStep - stepsLeft < config.dropSpace;
    if (capped || neverSpaced || waiting) return belowInitial;

    // The gap has passed: a run of drops begins or goes on.
    if (config.spaceCount < 1) {
        spaceCount = 0;
        lastDropStep = stepsLeft;
        return true;
    }
    // With a spaceCount of 2 in the schedule, one request raises the run to 1 and the next to 2,
    // both granted; the second also closes the run and starts a new gap.
    bool granted = belowInitial;
    if (spaceCount < config.spaceCount) {
        ++spaceCount;
        granted = true;
    }
    if (spaceCount == config.spaceCount) {
        spaceCount = 0;
        lastDropStep = stepsLeft;
    }
    return granted;
}

// Two passes, so that a refusal by a later condition uses up nothing. A destoryCount of 5 asks for
// at least 6 destroyed, a leftCount of 4 for at most 3 on the board; values below 1 set no
// condition.
bool SpecialCounter::RelationshipGen(const SpecialEditorDropConfig& config) {
    for (const auto& [color, condition] : config.relation) {
        const GameCounter& counter = m_gameArea->GetGameCounter(color);
        if (condition.destoryCount >= 1 && counter.destoryCount <= condition.destoryCount) return false;
        if (condition.leftCount >= 1 && counter.currentCount >= condition.leftCount) return false;
    }
    for (const auto& [color, condition] : config.relation) {
        GameCounter& counter = m_gameArea->GetGameCounter(color);
        if (condition.destoryCount >= 1 && counter.destoryCount > condition.destoryCount) counter.destoryCount = 0;
    }
    return true;
}
