// What is counted on a board: the pieces of each colour and of each special kind, and with them the schedule by which
// special pieces drop.
#pragma once

#include <array>

#include "core/PuzzleEnums.h"

class GameArea;
struct SpecialEditorDropConfig;

// The fixed rules of one special kind.
struct SepcialDropConfig {
    bool hasColor = false;              // it has a colour and matches by it
    bool needIndirectionEat = false;    // a match next to it hits it
    int hitCount = 1;                   // hits it takes; -1 when hits don't wear it down
    bool exchange = false;              // the player may swap it
    bool successionHit = false;         // it can lose several hit points in one cascade
    bool onlyHitByBomb = false;         // matches don't hit it
    bool areaGen = false;               // it changes the cells around it when it goes
    bool canRestore = false;            // the shuffle may move it
    bool changeSkin = false;            // eaten, it turns into something else
    bool genBombOriginalPlace = false;  // a match may make its special in the place of this piece

    static const SepcialDropConfig& Of(TSpecialBlock special) { return Configs[ToNumber(special)]; }

private:
    static const std::array<SepcialDropConfig, ToNumber(TSpecialBlock::Max)> Configs;
};

// How many pieces or elements of one colour there are and were.
class GameCounter {
public:
    int currentCount = 0;
    int destoryCount = 0;  // since the drop rules last used the count up

    int totalDestoryCount() const { return m_tc; }
    // A rise counts as newly destroyed.
    void SetTotalDestoryCount(int total) {
        if (total > m_tc) destoryCount += total - m_tc;
        m_tc = total;
    }
    void Reset() { *this = GameCounter(); }

private:
    int m_tc = 0;
};

// The pieces of one special kind on a board, and whether its schedule allows one more.
class SpecialCounter {
public:
    SpecialCounter() = default;
    SpecialCounter(TSpecialBlock kind, GameArea& area) : special(kind), m_gameArea(&area) {}

    TSpecialBlock special = TSpecialBlock::Normal;
    int dropDownCount = 0;
    int lastDropStep = 0;  // the moves left when the last run of drops ended
    int spaceCount = 0;    // drops in the current run
    int nut1 = 0;          // nuts of each kind on the board
    int nut2 = 0;
    int nutIndex = 0;          // the nut chosen by the last request, 0 for none
    bool genLastTime = false;  // the last piece made was of this kind

    const SepcialDropConfig& Config() const { return SepcialDropConfig::Of(special); }

    // Both also write the counter of the kind's target colour.
    int currentCount() const { return m_c; }
    void SetCurrentCount(int count);
    void AddCurrentCount(int change) { SetCurrentCount(m_c + change); }
    // Pieces that the schedule knows of came or went.
    void AddScheduled(int change) {
        AddCurrentCount(change);
        dropDownCount += change;
    }
    int destoryCount() const { return m_d; }
    void SetDestoryCount(int count);

    // Takes over what another board has counted.
    void CopyFrom(const SpecialCounter& other);
    void Reset();
    // Whether one more piece of the kind may be made now. Asking moves the schedule on.
    bool Gen();

private:
    const SpecialEditorDropConfig* Schedule() const;
    bool StepGen(const SpecialEditorDropConfig& config);
    bool RelationshipGen(const SpecialEditorDropConfig& config);
    bool ChooseNut();
    bool IsScheduled(const SpecialEditorDropConfig& config, int stepsLeft);

    GameArea* m_gameArea = nullptr;
    int m_c = 0;
    int m_d = 0;
};
