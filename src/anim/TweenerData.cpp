/*
 * Describes tween records to the file reader and writer, tells which of them move nothing, and
 * ties them to the items of animations. The tie is by name: a record belongs to the item whose
 * name is its id. Validate first adds or erases records and then lets FillData set the item's
 * pointers, which share the records with the collection.
 */
#include "anim/TweenerData.h"

#include <algorithm>

#include "anim/AnimationData.h"

namespace {

// Compared with squared distances, so the tolerance is 0.00001: a difference of 0.000005 counts as
// equal, one of 0.0001 doesn't.
constexpr float SmallestSquare = 1e-10f;

bool AreEqual(const engine::Vector3& a, const engine::Vector3& b) {
    return Dot(a - b, a - b) < SmallestSquare;
}

bool AreEqual(const engine::Color& a, const engine::Color& b) {
    const float alpha = a.a - b.a;
    const engine::Vector3 rest(a.r - b.r, a.g - b.g, a.b - b.b);
    return Dot(rest, rest) + alpha * alpha < SmallestSquare;
}

// Equal ends aren't enough: an offset of 5 at both ends still puts the object somewhere else.
bool AreZero(const engine::Vector3& from, const engine::Vector3& to) {
    return AreEqual(from, {}) && AreEqual(to, {});
}

// The members belong to the base, so Record is named outright to add them as fields of the derived
// type. The id is left out; whoever stores a record sets it. Style names go by position, in the
// order of the enum.
template <typename Record>
void DescribeCommon(engine::Fields& fields) {
    fields.Add<Record, bool>("off", &TweenerData::hanging)
        .template Add<Record, engine::Curve>("ease", &TweenerData::curve)
        .template Add<Record, TweenerData::Style>("style", &TweenerData::type, {"Once", "Loop", "PingPong"})
        .template Add<Record, float>("duration", &TweenerData::duration)
        .template Add<Record, float>("delay", &TweenerData::dely)
        .template Add<Record, std::string>("effect", &TweenerData::effect)
        .template Add<Record, engine::Vector3>("effectOffset", &TweenerData::effectOffset)
        .template Add<Record, std::string>("sound", &TweenerData::sound);
}

template <typename Record>
std::shared_ptr<Record> FindRecord(const std::vector<std::shared_ptr<Record>>& records, const std::string& id) {
    // The first match wins, so a second record with the same id stays unseen.
    const auto found = std::find_if(records.begin(), records.end(), [&](const auto& one) { return one->id == id; });
    return found == records.end() ? nullptr : *found;
}

template <typename Record>
void ValidateKind(std::vector<std::shared_ptr<Record>>& records, const std::string& id, bool isUsed, bool remove) {
    if (isUsed && !FindRecord(records, id)) {
        // The new record has a duration of 0 and therefore counts as empty until someone fills it
        // in.
        records.push_back(std::make_shared<Record>());
        records.back()->id = id;
    } else if (!isUsed && remove) {
        // Erases every record with this id, duplicates included. Without `remove` an unused record
        // stays, and FillData still links it, so a pointer alone doesn't show that the property is
        // used.
        std::erase_if(records, [&](const auto& one) { return one->id == id; });
    }
}

}  // namespace

bool TweenerData_Pos::IsEmpty() const {
    // Zero offsets mean rest for the relative kind alone; the other kinds are judged by their
    // duration.
    return duration == 0 || (posType == MoveType::MoveToRelativePos && AreZero(from, to));
}
bool TweenerData_Scale::IsEmpty() const {
    return duration == 0 || (scaleType == ScaleType::ScaleToRelativeValue && AreZero(from, to));
}
bool TweenerData_Rotation::IsEmpty() const {
    return duration == 0 || (rotateType == RotateType::RotateToRelativeValue && AreZero(from, to));
}
bool TweenerData_Alpha::IsEmpty() const {
    return duration == 0 || (from == 0 && to == 0);
}
bool TweenerData_Color::IsEmpty() const {
    // Alpha is compared too, so an end that differs from white in alpha alone makes the record
    // count.
    return duration == 0 || (AreEqual(from, engine::Color::White()) && AreEqual(to, engine::Color::White()));
}

void TweenerData_Pos::Describe(engine::Fields& fields) {
    DescribeCommon<TweenerData_Pos>(fields);
    // Names match MoveType by position, Relative being 0 and Punch 3. A new kind needs its name at
    // the same place in both lists.
    fields.Add("kind", &TweenerData_Pos::posType, {"Relative", "Target", "Shake", "Punch", "Axes", "TargetAxes"})
        .Add("from", &TweenerData_Pos::from)
        .Add("to", &TweenerData_Pos::to)
        .Add("curved", &TweenerData_Pos::useCurve)
        .Add("bend", &TweenerData_Pos::curveMoves)
        .Add("mode", &TweenerData_Pos::mode, {"Default", "AutoScreen"})
        .Add("easeY", &TweenerData_Pos::curve1);
}

void TweenerData_Scale::Describe(engine::Fields& fields) {
    DescribeCommon<TweenerData_Scale>(fields);
    fields
        .Add("kind", &TweenerData_Scale::scaleType,
             {"Relative", "Target", "Shake", "Punch", "Edge", "Absolute", "Axes", "TargetAxes"})
        .Add("from", &TweenerData_Scale::from)
        .Add("to", &TweenerData_Scale::to)
        .Add("easeY", &TweenerData_Scale::curve1);
}

void TweenerData_Rotation::Describe(engine::Fields& fields) {
    DescribeCommon<TweenerData_Rotation>(fields);
    fields.Add("kind", &TweenerData_Rotation::rotateType, {"Relative", "Target", "Shake", "Punch", "Absolute"})
        .Add("from", &TweenerData_Rotation::from)
        .Add("to", &TweenerData_Rotation::to);
}

void TweenerData_Alpha::Describe(engine::Fields& fields) {
    DescribeCommon<TweenerData_Alpha>(fields);
    fields.Add("from", &TweenerData_Alpha::from).Add("to", &TweenerData_Alpha::to);
}

void TweenerData_Color::Describe(engine::Fields& fields) {
    DescribeCommon<TweenerData_Color>(fields);
    fields.Add("from", &TweenerData_Color::from).Add("to", &TweenerData_Color::to);
}

void TweenerDataScriptableObject::FillData(AnimationData& anim) const {
    // A kind without a record gets null, even if the item's flag says that it is used.
    anim.posData = FindRecord(PosDatas, anim.name);
    anim.alphaData = FindRecord(AlphaDatas, anim.name);
    anim.scaleData = FindRecord(ScaleDatas, anim.name);
    anim.rotateData = FindRecord(RotateDatas, anim.name);
    anim.colorData = FindRecord(ColorDatas, anim.name);
}

void TweenerDataScriptableObject::Validate(AnimationData& anim, bool remove) {
    ValidateKind(AlphaDatas, anim.name, anim.useAlpha, remove);
    ValidateKind(ColorDatas, anim.name, anim.useColor, remove);
    ValidateKind(PosDatas, anim.name, anim.usePos, remove);
    ValidateKind(RotateDatas, anim.name, anim.useRotation, remove);
    ValidateKind(ScaleDatas, anim.name, anim.useScale, remove);
    // Comes last, or the item would miss the records just added and hold on to those just erased.
    FillData(anim);
}
