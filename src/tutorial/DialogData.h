// The stories between the levels: which is told when, and line by line who says what.
#pragma once

#include <map>
#include <string>
#include <vector>

#include "engine/base/Math.h"
#include "tutorial/RowGroups.h"

enum class DialogTriggerPos : int { StageStart, StageEnd };
enum class ActiveHead : int { Left, Right, Both, None };
enum class DialogEffectCase : int {
    FlashFrontColorIn,   // r, g, b: a colour lies over all when the line's time is over
    FlashFrontColorOut,  // and goes again in the time of a line
    ChangeColorTo,       // r, g, b, speed: the light that falls on game and heads
    ChangeMusic,         // name
    PlaySound,           // name
    Shake,
    FlashColorIn,  // r, g, b, speed: a colour lies behind the heads
    FlashColorOut,
};

struct EffectData {
    DialogEffectCase m_effectCase = DialogEffectCase::Shake;
    std::vector<std::string> effectCaseParam;

    engine::Color ColorParam() const;
    // The number after the colour; 1 without one.
    float SpeedParam() const;
};

struct DialogData {
    std::string headLeft, headRight;  // "None" where nobody stands
    ActiveHead activeHead = ActiveHead::None;
    std::string itemSprite;
    float waitTime = 0;   // seconds until it goes on by itself; 0 waits for a tap
    std::string content;  // may be empty
    std::vector<EffectData> effects;

    bool Speaks(ActiveHead side) const { return activeHead == side || activeHead == ActiveHead::Both; }
};

struct DialogEvent {
    std::string backPic;  // "None" for none
    int dialogGroupNum = 0;
    DialogTriggerPos triggerPos = DialogTriggerPos::StageStart;
};

// The two tables that hold them, "DialogEvent" and "Dialog".
class DialogTables {
public:
    using Lines = RowGroups<DialogData>::Group;

    DialogTables();

    // Null where nothing is told then.
    const DialogEvent* FindEvent(int stage, DialogTriggerPos position) const;
    const Lines* FindLines(int group) const { return m_dialogGroupMap.Find(group); }

private:
    void ReadEvents();
    void ReadLines();

    std::map<std::pair<int, DialogTriggerPos>, DialogEvent> m_dialogEventMap;
    RowGroups<DialogData> m_dialogGroupMap;
};
