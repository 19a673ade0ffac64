/*
 * Draws whole numbers, fractions, times and stage numbers by giving each digit's slot a sprite
 * name and an x. NumberDisplay stores a number in SetNumberRapid and then draws it, or hands it to
 * a label; a roll only sets a target, and OnUpdate calls SetNumberRapid step by step until it is
 * reached. Fractions and times remember the values last written and, on a change, clear their row
 * and write it again from the left. Stage numbers are laid out once, when their object is created
 * or started.
 */
#include "ui/NumberDrawer.h"

#include <charconv>

#include "engine/base/Time.h"

namespace {

// Zero and negative numbers count as one digit.
int CountDigits(int64_t number) {
    int count = 1;
    for (; number >= 10; number /= 10) ++count;
    return count;
}

// In 64 bits, as ten slots already ask for a power that an int can't hold.
int64_t PowerOfTen(int exponent) {
    int64_t power = 1;
    while (exponent-- > 0) power *= 10;
    return power;
}

template <typename Slot>
void Show(const engine::Ref<Slot>& slot, const std::string& sprite, float x) {
    slot->SetSprite(sprite);
    slot->Owner().SetActive(true);
    slot->Owner().SetLocalX(x);
}
// Unlike Show, this takes an empty reference, so a slot that was left unset can be hidden.
template <typename Slot>
void Hide(const engine::Ref<Slot>& slot) {
    if (slot) slot->Owner().SetActive(false);
}

// Looks at direct children only and keeps their order, which decides the digit that each slot
// gets.
template <typename Slot>
std::vector<engine::Ref<Slot>> SlotsOf(engine::Object object) {
    std::vector<engine::Ref<Slot>> slots;
    for (const engine::Object child : object.Children())
        if (const engine::Ref<Slot> slot = child.Get<Slot>()) slots.push_back(slot);
    return slots;
}

}  // namespace

template <typename Slot>
const std::vector<engine::Ref<Slot>>& NumberDisplay<Slot>::Slots() {
    // Looked up at the first use and kept; children added later aren't noticed, unless none was
    // found before.
    if (m_numbers.empty()) m_numbers = SlotsOf<Slot>(Owner());
    return m_numbers;
}

template <typename Slot>
void NumberDisplay<Slot>::SetNumberRapid(int number) {
    if (number == m_curNumber) return;
    // Stored first, since Draw reads the number from here.
    m_curNumber = number;
    if (!DrawElsewhere(number)) Draw();
}

// How many slots stay empty before the units.
template <typename Slot>
int NumberDisplay<Slot>::HiddenSlots(int slotCount) const {
    if (FilledWithZero) return 0;
    // Only the digits that have a slot count: with three slots, 1005 leaves 5 and hides two, 1040
    // leaves 40 and hides one.
    const int64_t shown = m_curNumber % PowerOfTen(slotCount);
    // The lowest digits of 1000 are all zeros, and are shown.
    return shown == 0 && m_curNumber != 0 ? 0 : slotCount - CountDigits(shown);
}

// The units have the index hidden and the highest digit the last one, so x falls as the index
// grows. For 42 in three slots, 20 apart, hidden is 1: Left puts the 4 at 0 and the 2 at 20, Right
// at -20 and 0, Center at -10 and 10.
template <typename Slot>
float NumberDisplay<Slot>::PlaceOf(int slot, int hidden) const {
    const int count = std::min<int>(maxIntLenth, static_cast<int>(m_numbers.size()));
    switch (Align) {
        case NumberAlign::Left:
            return static_cast<float>(NumberInterval * (count - 1 - slot));
        case NumberAlign::Right:
            return static_cast<float>(NumberInterval * (hidden - slot));
        case NumberAlign::Center:
            break;
    }
    return static_cast<float>((count - hidden - 1) * NumberInterval / 2 - NumberInterval * (slot - hidden));
}

template <typename Slot>
void NumberDisplay<Slot>::Draw() {
    const int count = std::min<int>(maxIntLenth, static_cast<int>(Slots().size()));
    if (count < 1) return;
    if (m_curNumber <= 0 && !FilledWithZero) {
        // A lone digit lies at 0 with each Align, so PlaceOf isn't needed.
        Show(m_numbers[0], SurName + "0", 0);
        for (int i = 1; i < count; ++i) Hide(m_numbers[i]);
        return;
    }
    const int hidden = HiddenSlots(count);
    int rest = std::max(m_curNumber, 0);
    // Digits come from the units up, but the first slots are the ones left out: 42 goes into slots
    // 1 and 2 of three. The highest digit thus lies in the last slot, on which SetNumberX relies.
    for (int i = 0; i < count; ++i) {
        if (i < hidden) {
            Hide(m_numbers[i]);
            continue;
        }
        Show(m_numbers[i], SurName + std::to_string(rest % 10), PlaceOf(i, hidden));
        rest /= 10;
    }
}

template <typename Slot>
void NumberDisplay<Slot>::SetNumber(int number, float duration) {
    // During a roll the target counts, so asking for the same number again doesn't restart the
    // roll.
    if (number == (m_isRolling ? m_targetNumber : m_curNumber)) return;
    if (duration > 0) {
        StartRoll(number, duration);
    } else {
        // Otherwise OnUpdate would roll on to the old target. OnRollFinished isn't called for a
        // roll that is dropped here.
        m_isRolling = false;
        SetNumberRapid(number);
    }
}

template <typename Slot>
void NumberDisplay<Slot>::StartRoll(int target, float duration) {
    m_targetNumber = target;
    m_duration = duration;
    m_lastChangeTime = engine::Time::SinceStart();
    m_isRolling = true;
}

template <typename Slot>
void NumberDisplay<Slot>::OnUpdate() {
    if (!m_isRolling) return;
    const double now = engine::Time::SinceStart();
    // Each step is a part of what is left, not of the whole way, which slows the roll down. From 0
    // to 100 in 1 second, 0.055 seconds give 5.5, cut to 5, and the next step divides 95. While
    // the cut result equals m_curNumber, m_lastChangeTime stays and the waiting time adds up.
    const double left = double(m_targetNumber) - m_curNumber;
    // A duration of 0, which SetSpaceNumber may pass on, jumps to the target instead of dividing
    // by zero.
    const double part = m_duration > 0 ? std::min(1.0, (now - m_lastChangeTime) / m_duration) : 1;
    // Counting down, the cast cuts towards the target: from 10 to 0, 9.5 becomes 9 after a
    // twentieth of the duration, though that step is worth a tenth. The min below then keeps
    // m_lastChangeTime from passing now.
    const int next = part == 1 ? m_targetNumber : static_cast<int>(m_curNumber + part * left);
    // A step that fell due between two frames counts from then on, so that a roll takes as long at any frame rate.
    if (next != m_curNumber)
        m_lastChangeTime += std::min(now - m_lastChangeTime, m_duration * (next - m_curNumber) / left);
    SetNumberRapid(next);
    if (next != m_targetNumber) return;
    // Cleared before the call, as the action may start another roll, which this line would stop if
    // it came later.
    m_isRolling = false;
    OnRollFinished();
}

template <typename Slot>
void NumberDisplay<Slot>::Describe(engine::Fields& fields) {
    fields.Add("maxIntLenth", &NumberDisplay::maxIntLenth)
        .Add("m_numbers", &NumberDisplay::m_numbers)
        .Add("FilledWithZero", &NumberDisplay::FilledWithZero)
        .Add("SurName", &NumberDisplay::SurName)
        .Add("NumberInterval", &NumberDisplay::NumberInterval)
        .Add("Align", &NumberDisplay::Align, {"Left", "Right", "Center"});
}

// The bodies of the template are only in this file, so other files link to these two; another kind
// of slot needs its own line.
template class NumberDisplay<engine::Sprite>;
template class NumberDisplay<MeshAtlas>;

bool NumberDrawer::DrawElsewhere(int number) {
    // With a label, the answer true keeps SetNumberRapid from drawing digits.
    if (AttachLabel) AttachLabel->SetText(number);
    return static_cast<bool>(AttachLabel);
}

void NumberDrawer::OnRollFinished() {
    // The member is emptied before the action runs, so that the action can set one for the next
    // roll.
    if (const std::function<void()> action = std::exchange(OnNumberChangeFinished, nullptr)) action();
}

void NumberDrawer::SetSpaceNumber(int numberFrom, int numberTo, float duration) {
    if (numberFrom == numberTo) return OnRollFinished();
    SetNumberRapid(numberFrom);
    StartRoll(numberTo, duration);
}

// The X takes the place of a digit that is drawn before the number.
void NumberDrawer::SetNumberX(int number) {
    if (AttachLabel) {
        m_curNumber = number;
        return AttachLabel->SetText("X" + std::to_string(number));
    }
    // For 5, 10 is added and 15 drawn; the 1 lies in the last slot, whose sprite then becomes the
    // X. The number needs one slot more than it has digits.
    SetNumberRapid(number + static_cast<int>(PowerOfTen(CountDigits(number))));
    if (!Slots().empty()) Slots().back()->SetSprite(SurName + "X");
}

void NumberDrawer::SetEnable(bool enable) {
    if (!enable && AttachLabel) AttachLabel->SetText("");
    for (const engine::Ref<engine::Sprite>& slot : Slots())
        if (slot) slot->Owner().SetActive(enable);
    // Makes SetNumberRapid draw the next number even if it is the one shown before.
    if (!enable) m_curNumber = -1;
}

void NumberDrawer::SetAlpha(float alpha) {
    for (const engine::Ref<engine::Sprite>& slot : Slots()) slot->SetAlpha(alpha);
}

void NumberDrawer::Describe(engine::Fields& fields) {
    NumberDisplay::Describe(fields);
    fields.Add("AttachLabel", &NumberDrawer::AttachLabel);
}

template <typename Slot>
void DigitRow<Slot>::OnStart() {
    // Until this has run there are no slots, and Write does nothing.
    m_numbers = SlotsOf<Slot>(Owner());
    Clear();
}

template <typename Slot>
void DigitRow<Slot>::Clear() {
    for (const engine::Ref<Slot>& slot : m_numbers) Hide(slot);
    m_next = 0;
}

template <typename Slot>
void DigitRow<Slot>::Write(const std::string& sprite) {
    if (m_next >= static_cast<int>(m_numbers.size())) return;
    Show(m_numbers[m_next], sprite, NumberXInterval * m_next);
    ++m_next;
}

template <typename Slot>
void DigitRow<Slot>::WriteNumber(const std::string& prefix, int number) {
    for (const char digit : std::to_string(number)) Write(prefix + digit);
}

template <typename Slot>
void DigitRow<Slot>::Describe(engine::Fields& fields) {
    fields.Add("NumberXInterval", &DigitRow::NumberXInterval);
}

template <typename Slot, int Limit>
void FractionDisplay<Slot, Limit>::SetNumber(int numerator, int denominator) {
    m_numerator = numerator;
    m_denominator = denominator;
}

template <typename Slot, int Limit>
void FractionDisplay<Slot, Limit>::OnUpdate() {
    // The last values begin at -1, so that 0/0 is written too.
    if (m_numerator == m_lastNumerator && m_denominator == m_lastDenominator) return;
    m_lastNumerator = m_numerator;
    m_lastDenominator = m_denominator;
    this->Clear();
    // The remainder bounds the length: with a Limit of 1000, 1234 becomes 234, and a fraction of
    // numbers from 0 up fills at most seven slots.
    this->WriteNumber(NumeratorSurName, m_numerator % Limit);
    this->Write(PartSurName + "Part");
    this->WriteNumber(DenominatorSurName, m_denominator % Limit);
}

template <typename Slot, int Limit>
void FractionDisplay<Slot, Limit>::Describe(engine::Fields& fields) {
    DigitRow<Slot>::Describe(fields);
    fields.Add("NumeratorSurName", &FractionDisplay::NumeratorSurName)
        .Add("DenominatorSurName", &FractionDisplay::DenominatorSurName)
        .Add("PartSurName", &FractionDisplay::PartSurName);
}

template class FractionDisplay<engine::Sprite, 10'000>;
template class FractionDisplay<MeshAtlas, 1000>;

template <typename Slot>
void TimeDisplay<Slot>::OnUpdate() {
    if (m_sec == m_lastSec) return;
    m_lastSec = m_sec;
    this->Clear();
    const auto writePair = [this](int number) {
        if (number < 10) this->Write(SurName + "0");
        this->WriteNumber(SurName, number);
    };
    // A negative time shows as zero, as WriteNumber would ask for a sprite of the minus sign.
    const int seconds = std::max(m_sec, 0);
    // 3725 gives 1, 2 and 5, written as 01:02:05 in eight slots. From 100 hours on, a ninth is
    // needed, or the last digit is dropped.
    writePair(seconds / 3600);
    this->Write(SurName + "Colon");
    writePair(seconds / 60 % 60);
    this->Write(SurName + "Colon");
    writePair(seconds % 60);
}

template <typename Slot>
void TimeDisplay<Slot>::Describe(engine::Fields& fields) {
    DigitRow<Slot>::Describe(fields);
    fields.Add("SurName", &TimeDisplay::SurName);
}

template class TimeDisplay<engine::Sprite>;
template class TimeDisplay<MeshAtlas>;

void StageNumber::OnCreate() {
    constexpr size_t PrefixLength = 5;  // of "Stage12"
    const engine::Object parent = Owner().Parent();
    const std::string name = parent ? parent.Name() : "";
    int number = 0;
    // The length is checked first, or reading could start behind the name's end. It stops at the
    // first character that is no digit, so "Stage12b" gives 12. Without a number, the slots stay
    // as they were.
    if (name.size() <= PrefixLength ||
        std::from_chars(name.data() + PrefixLength, name.data() + name.size(), number).ec != std::errc())
        return;

    // With an interval of 20, the digits of 12 lie at -10 and 10, those of 123 at -20, 0 and 20.
    float place = static_cast<float>(-NumberInterval / 2);
    if (number >= 100) {
        Show(m_stageNumber2, SurName + std::to_string(number / 100), static_cast<float>(-NumberInterval));
        place = 0;
    } else {
        Hide(m_stageNumber2);
    }
    // Asks the whole number, so that the 0 in 105 is shown.
    if (number >= 10) {
        Show(m_stageNumber1, SurName + std::to_string(number % 100 / 10), place);
        place += static_cast<float>(NumberInterval);
    } else {
        Hide(m_stageNumber1);
        place = 0;
    }
    Show(m_stageNumber0, SurName + std::to_string(number % 10), place);
}

void StageNumber::Describe(engine::Fields& fields) {
    fields.Add("m_stageNumber0", &StageNumber::m_stageNumber0)
        .Add("m_stageNumber1", &StageNumber::m_stageNumber1)
        .Add("m_stageNumber2", &StageNumber::m_stageNumber2)
        .Add("SurName", &StageNumber::SurName)
        .Add("NumberInterval", &StageNumber::NumberInterval);
}

// Centred on its object. Digits without a slot are left out.
void StageNumber3D::OnStart() {
    constexpr int MostDigits = 4;
    const std::vector<engine::Ref<MeshAtlas>> slots = SlotsOf<MeshAtlas>(Owner());
    const int slotCount = std::min(MostDigits, static_cast<int>(slots.size()));
    const int shown = std::min(CountDigits(m_num), slotCount);
    int rest = m_num;
    // Dividing by 2.0f keeps halves: with an interval of 0.7, the units of 12 lie at 0.35 and the
    // tens at -0.35. Children after the fourth slot aren't touched.
    for (int i = 0; i < slotCount; ++i, rest /= 10) {
        if (i < shown)
            Show(slots[i], SurName + std::to_string(rest % 10), NumberXInterval * ((shown - 1) / 2.0f - i));
        else
            Hide(slots[i]);
    }
}

void StageNumber3D::Describe(engine::Fields& fields) {
    fields.Add("SurName", &StageNumber3D::SurName).Add("NumberXInterval", &StageNumber3D::NumberXInterval);
}
