/*
 * Turns the text of templates into values and back, and applies a class's described fields to its
 * objects. Fields::Read finds a field by name and lets it convert the text; the ReadValue
 * overloads do that for each kind of value and throw an Error on text that doesn't fit. The ToText
 * overloads are the way back for those kinds that can be written.
 */
#include "engine/scene/Fields.h"

#include <charconv>

#include "engine/base/Text.h"
#include "engine/render/Atlas.h"
#include "engine/scene/Clip.h"
#include "engine/scene/Curve.h"

namespace engine {

namespace {

// Infinity and NaN are refused as well, so they can't get into a field as text.
template <typename Number>
Number ToNumber(std::string_view text) {
    const std::optional<Number> number = ParseNumber<Number>(text);
    if (!number || !std::isfinite(*number)) throw Error("not a number: \"" + std::string(text) + "\"");
    return *number;
}

// At least `least` and at most `most` numbers, apart by spaces; answers how many there were.
int ToNumbers(std::string_view text, float* numbers, int least, int most) {
    int count = 0;
    for (text = Trim(text); !text.empty(); text = Trim(text)) {
        const size_t end = std::min(text.find_first_of(" \t\r\n"), text.size());
        // Checked before the number is stored, so `numbers` needs room for just `most` of them.
        if (count == most) throw Error("too many numbers: \"" + std::string(text) + "\"");
        numbers[count++] = ToNumber<float>(text.substr(0, end));
        text.remove_prefix(end);
    }
    if (count < least) throw Error("too few numbers: " + std::to_string(count) + " of " + std::to_string(least));
    return count;
}

struct NamedCurve {
    std::string_view name;
    Curve (*make)();
};
constexpr NamedCurve NamedCurves[] = {{"Line", Curve::Line},       {"EaseIn", Curve::EaseIn},
                                      {"EaseOut", Curve::EaseOut}, {"EaseInOut", Curve::EaseInOut},
                                      {"OutBack", Curve::OutBack}, {"OutBounce", Curve::OutBounce}};

// Without a given precision, std::to_chars writes the shortest text that reads back as the same
// float.
std::string ToText(std::initializer_list<float> numbers) {
    std::string text;
    for (const float number : numbers) {
        char digits[32];
        const auto [end, problem] = std::to_chars(digits, digits + sizeof digits, number);
        text += (text.empty() ? "" : " ") + std::string(digits, end);
    }
    return text;
}

}  // namespace

void ReadValue(const FieldValue& value, bool& target) {
    const std::string_view text = Trim(value.Text());
    if (text != "true" && text != "false") throw Error("neither true nor false: \"" + std::string(text) + "\"");
    target = text == "true";
}

void ReadValue(const FieldValue& value, int& target) {
    target = ToNumber<int>(value.Text());
}
void ReadValue(const FieldValue& value, int64_t& target) {
    target = ToNumber<int64_t>(value.Text());
}
void ReadValue(const FieldValue& value, float& target) {
    target = ToNumber<float>(value.Text());
}
void ReadValue(const FieldValue& value, double& target) {
    target = ToNumber<double>(value.Text());
}
void ReadValue(const FieldValue& value, std::string& target) {
    target = value.Text();
}

void ReadValue(const FieldValue& value, Vector2& target) {
    float numbers[2];
    ToNumbers(value.Text(), numbers, 2, 2);
    target = {numbers[0], numbers[1]};
}

void ReadValue(const FieldValue& value, Vector3& target) {
    // With only two numbers, z keeps the value that the target had.
    float numbers[3] = {0, 0, target.z};
    ToNumbers(value.Text(), numbers, 2, 3);
    target = {numbers[0], numbers[1], numbers[2]};
}

void ReadValue(const FieldValue& value, Rect& target) {
    float numbers[4];
    ToNumbers(value.Text(), numbers, 4, 4);
    target = {numbers[0], numbers[1], numbers[2], numbers[3]};
}

void ReadValue(const FieldValue& value, Color& target) {
    const std::string_view text = Trim(value.Text());
    uint32_t bytes = 0;
    const auto [end, problem] = std::from_chars(text.data() + 1, text.data() + text.size(), bytes, 16);
    if (!text.starts_with('#') || (text.size() != 7 && text.size() != 9) || problem != std::errc() ||
        end != text.data() + text.size())
        throw Error("not a colour (#rrggbb or #rrggbbaa): \"" + std::string(text) + "\"");
    // Without alpha the colour is opaque: #ff8000 becomes 0xff8000ff, which is 255, 128, 0, 255.
    if (text.size() == 7) bytes = bytes << 8 | 0xff;
    target = Color::FromBytes(bytes >> 24, bytes >> 16 & 0xff, bytes >> 8 & 0xff, bytes & 0xff);
}

void ReadValue(const FieldValue& value, Object& target) {
    target = value.Text().empty() ? Object() : value.FindObject(value.Text());
}

// Takes the name of a curve, or keys apart by semicolons: time and value, then one slope for both
// sides or two slopes, before and after. Empty text leaves no keys, which is the straight line.
void ReadValue(const FieldValue& value, Curve& target) {
    for (const auto& [name, make] : NamedCurves) {
        if (value.Text() == name) {
            target = make();
            return;
        }
    }
    std::vector<CurveKey> keys;
    std::vector<bool> isStraight;
    for (std::string_view rest = value.Text(); !Trim(rest).empty();) {
        float numbers[4] = {};
        const int count = ToNumbers(TakePart(rest, ';'), numbers, 2, 4);
        keys.push_back({numbers[0], numbers[1], numbers[2], count < 4 ? numbers[2] : numbers[3]});
        isStraight.push_back(count == 2);
    }
    // Keys without slopes are joined by straight lines.
    for (size_t i = 1; i < keys.size(); ++i) {
        CurveKey &a = keys[i - 1], &b = keys[i];
        // For "0 0; 0.5 1; 1 0" the slopes are 2 and then -2, so the middle key gets 2 before and
        // -2 after it. Two keys at one time get 0 instead of a division by zero.
        const float slope = b.Time > a.Time ? (b.Value - a.Value) / (b.Time - a.Time) : 0;
        // Only keys without slopes of their own are filled in, so beside a key that has one the
        // piece may still bend.
        if (isStraight[i - 1]) a.Out = slope;
        if (isStraight[i]) b.In = slope;
    }
    // The constructor throws if the keys are out of order; the target then keeps its old curve.
    target = Curve(std::move(keys));
}

void ReadValue(const FieldValue& value, std::shared_ptr<Atlas>& target) {
    target = value.Text().empty() ? nullptr : Atlas::Get(std::string(value.Text()));
}

void ReadValue(const FieldValue& value, std::shared_ptr<const Clip>& target) {
    target = value.Text().empty() ? nullptr : Clip::Get(std::string(value.Text()));
}

// The place in `names` is the value, so they must stand in the order of an enum that counts from
// 0. The text has to match exactly, with spaces and case. Without names, a plain number is read.
int ReadEnum(const FieldValue& value, const std::vector<const char*>& names) {
    std::string known;
    for (size_t i = 0; i < names.size(); ++i) {
        if (value.Text() == names[i]) return static_cast<int>(i);
        known += (i == 0 ? "" : ", ") + std::string(names[i]);
    }
    if (names.empty()) return ToNumber<int>(value.Text());
    throw Error("\"" + std::string(value.Text()) + "\" is none of: " + known);
}

std::string ToText(bool value) {
    return value ? "true" : "false";
}
std::string ToText(int value) {
    return std::to_string(value);
}
std::string ToText(float value) {
    // The braces choose the overload for a list of numbers; without them this would call itself.
    return ToText({value});
}
std::string ToText(const std::string& value) {
    return value;
}
std::string ToText(const Vector2& value) {
    return ToText({value.x, value.y});
}
std::string ToText(const Vector3& value) {
    return ToText({value.x, value.y, value.z});
}

std::string ToText(const Color& value) {
    // Just enough for "#", eight digits and the closing zero; the clamp below keeps each part to
    // two digits.
    char text[10];
    // Rounds to the nearest step: 0.5 gives 127.5 and so 128, written as 80.
    const auto byte = [](float part) { return static_cast<int>(std::lround(std::clamp(part, 0.0f, 1.0f) * 255)); };
    std::snprintf(text, sizeof text, "#%02x%02x%02x%02x", byte(value.r), byte(value.g), byte(value.b), byte(value.a));
    return text;
}

std::string ToText(const Curve& value) {
    const auto textOf = [](const Curve& curve) {
        std::string text;
        // Writes all four numbers, so that reading takes the slopes as they are and doesn't
        // straighten the pieces.
        for (const CurveKey& key : curve.Keys())
            text += (text.empty() ? "" : "; ") + ToText({key.Time, key.Value, key.In, key.Out});
        return text;
    };
    const std::string text = textOf(value);
    // Curves are compared by their text, so one with the same keys as a named curve gets its name.
    // One without keys has empty text and becomes "Line".
    for (const auto& [name, make] : NamedCurves)
        if (text == textOf(make())) return std::string(name);
    return text;
}

std::string ToText(const std::shared_ptr<const Clip>& value) {
    return value == nullptr ? "" : value->Name;
}

bool Fields::Read(std::string_view name, const FieldValue& value, void* target) const {
    for (const auto& field : m_fields) {
        // A field without a name can't be set from text and is left out of Names, but Write, Copy
        // and Remap include it.
        if (field->name == name && !name.empty()) {
            field->Read(value, target);
            return true;
        }
    }
    // An unknown name is left to the caller, while text that doesn't fit a known field throws.
    return false;
}

void Fields::Write(const void* record, FieldWriter& writer) const {
    for (const auto& field : m_fields) field->Write(record, writer);
}

void Fields::Copy(const void* from, void* to, const CloneMap& map) const {
    for (const auto& field : m_fields) field->Copy(from, to, map);
}

void Fields::Remap(void* target, const CloneMap& map) const {
    for (const auto& field : m_fields) field->Remap(target, map);
}

std::vector<std::string> Fields::Names() const {
    std::vector<std::string> names;
    for (const auto& field : m_fields)
        if (!field->name.empty()) names.push_back(field->name);
    return names;
}

}  // namespace engine
