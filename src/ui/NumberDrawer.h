// Numbers of one sprite a digit. A display owns a fixed row of slots below its object and shows in each a sprite named
// by its prefix and a digit, such as "NumberGold7". Those whose names end in 3D draw on meshes, for the map.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/scene/Label.h"
#include "engine/scene/Sprite.h"
#include "ui/MeshAtlas.h"

enum class NumberAlign { Left, Right, Center };

// A whole number, which can roll to the next one.
template <typename Slot>
class NumberDisplay : public engine::Component {
public:
    int maxIntLenth = 3;                       // digits that are shown, counted from the lowest
    std::vector<engine::Ref<Slot>> m_numbers;  // the slot of the units first; empty: the children, in order
    bool FilledWithZero = false;               // with leading zeros
    std::string SurName;                       // the prefix
    int NumberInterval = 20;                   // between two digits
    NumberAlign Align = NumberAlign::Center;

    // Shows the number at once.
    void SetNumberRapid(int number);
    // Rolls to the number. Quick at first, slow near the end.
    void SetNumber(int number, float duration);

    static void Describe(engine::Fields& fields);
    void OnUpdate() override;

protected:
    // The number is written elsewhere.
    virtual bool DrawElsewhere(int number) { return false; }
    virtual void OnRollFinished() {}

    // The slots: those of the template, else the children's.
    const std::vector<engine::Ref<Slot>>& Slots();
    void StartRoll(int target, float duration);

    int m_curNumber = -1;  // on the screen; -1 for none

private:
    void Draw();
    int HiddenSlots(int slotCount) const;
    float PlaceOf(int slot, int hidden) const;

    int m_targetNumber = -1;
    float m_duration = 0;
    double m_lastChangeTime = 0;
    bool m_isRolling = false;
};

class NumberDrawer : public NumberDisplay<engine::Sprite> {
public:
    // Gets the number as text, in the place of the digits.
    engine::Ref<engine::Label> AttachLabel;
    // Runs once, when a roll has ended. Set it before the roll.
    std::function<void()> OnNumberChangeFinished;

    // Rolls from one number to another.
    void SetSpaceNumber(int numberFrom, int numberTo, float duration);
    // "X5".
    void SetNumberX(int number);
    void SetEnable(bool enable);
    void SetAlpha(float alpha);
    int GetNumber() const { return m_curNumber; }

    static void Describe(engine::Fields& fields);

protected:
    bool DrawElsewhere(int number) override;
    void OnRollFinished() override;
};

class NumberDrawer3D : public NumberDisplay<MeshAtlas> {};

// A row of slots that is written from the left: the children that carry a sprite.
template <typename Slot>
class DigitRow : public engine::Component {
public:
    float NumberXInterval = 0.7f;

    static void Describe(engine::Fields& fields);
    void OnStart() override;

protected:
    void Clear();
    // Into the next slot. Nothing once the slots have run out.
    void Write(const std::string& sprite);
    void WriteNumber(const std::string& prefix, int number);

private:
    std::vector<engine::Ref<Slot>> m_numbers;
    int m_next = 0;
};

// "12/30".
template <typename Slot, int Limit>
class FractionDisplay : public DigitRow<Slot> {
public:
    std::string NumeratorSurName, DenominatorSurName, PartSurName;

    void SetNumber(int numerator, int denominator);

    static void Describe(engine::Fields& fields);
    void OnUpdate() override;

private:
    int m_numerator = 0, m_denominator = 0;
    int m_lastNumerator = -1, m_lastDenominator = -1;
};
class FractionNumber : public FractionDisplay<engine::Sprite, 10'000> {};
class FractionNumber3D : public FractionDisplay<MeshAtlas, 1000> {};

// "01:02:05".
template <typename Slot>
class TimeDisplay : public DigitRow<Slot> {
public:
    std::string SurName;
    int m_sec = 0;

    void SetSecond(int sec) { m_sec = sec; }

    static void Describe(engine::Fields& fields);
    void OnUpdate() override;

private:
    int m_lastSec = -1;
};
class TimeNumber : public TimeDisplay<engine::Sprite> {};
class TimeNumber3D : public TimeDisplay<MeshAtlas> {};

// The number in the name of its parent ("Stage12"), once.
class StageNumber : public engine::Component {
public:
    engine::Ref<engine::Sprite> m_stageNumber0, m_stageNumber1, m_stageNumber2;  // units, tens, hundreds
    std::string SurName;
    int NumberInterval = 20;

    static void Describe(engine::Fields& fields);
    void OnCreate() override;
};

// A stage's number on the map. The children are the slots, the units first.
class StageNumber3D : public engine::Component {
public:
    std::string SurName;
    float NumberXInterval = 0.7f;

    // Before the object is first seen: the number is drawn once.
    void SetStageNumber(int number) { m_num = number; }

    static void Describe(engine::Fields& fields);
    void OnStart() override;

private:
    int m_num = 0;
};
