// The fields of a component, or of a record inside one, that templates can set and clones carry along.
//
//     static void Describe(engine::Fields& fields) {
//         fields.Add("size", &Lamp::Size);
//         fields.Add("align", &Lamp::Align, {"Left", "Right", "Center"});  // an enumeration, its names from 0
//         fields.Add("bulbs", &Lamp::Bulbs);  // a vector of Ref<Sprite>
//     }
//
// As text: numbers apart by spaces ("10 -4.5"); colours "#rrggbb" or "#rrggbbaa"; flags "true" and "false"; objects and
// components by the path of their object ("." is the own one), looked for below the component's object, then below
// its parent, and so on up to the template's root; "@UIPrefab/Row" is a whole template. A curve is one of Line, EaseIn,
// EaseOut, EaseInOut, OutBack and OutBounce, or keys apart by ";", each a time, a value and, where the way isn't
// straight, the slope (or the slopes before and after it). The items of a list are apart by ";". Records, and lists of
// them, are child elements named like the field.
#pragma once

#include <cstdint>
#include <initializer_list>
#include <memory>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

#include "engine/base/Math.h"
#include "engine/scene/Object.h"

namespace engine {

class Atlas;
class Clip;
class Curve;
class Fields;

// One value as a template gives it. The readers throw an Error that says what is wrong with the text.
class FieldValue {
public:
    virtual ~FieldValue() = default;

    virtual std::string_view Text() const = 0;
    virtual Object FindObject(std::string_view path) const = 0;
    // The record's own fields, read into it.
    virtual void ReadRecord(const Fields& fields, void* record) const = 0;
    // Child elements of a list of records that this value stands for, or one value a list item.
    virtual int ItemCount() const = 0;
    virtual void ReadItem(int index, void (*read)(const FieldValue&, void*), void* target) const = 0;
};

// Where the objects and components of an original went in its copy.
class CloneMap {
public:
    virtual ~CloneMap() = default;
    virtual Object Find(Object original) const = 0;  // the original itself where it isn't inside
    virtual Component* Find(Component* original) const = 0;
};

void ReadValue(const FieldValue& value, bool& target);
void ReadValue(const FieldValue& value, int& target);
void ReadValue(const FieldValue& value, int64_t& target);
void ReadValue(const FieldValue& value, float& target);
void ReadValue(const FieldValue& value, double& target);
void ReadValue(const FieldValue& value, std::string& target);
void ReadValue(const FieldValue& value, Vector2& target);
void ReadValue(const FieldValue& value, Vector3& target);
void ReadValue(const FieldValue& value, Color& target);
void ReadValue(const FieldValue& value, Rect& target);
void ReadValue(const FieldValue& value, Object& target);
void ReadValue(const FieldValue& value, Curve& target);                        // by name, or keys
void ReadValue(const FieldValue& value, std::shared_ptr<Atlas>& target);       // by family
void ReadValue(const FieldValue& value, std::shared_ptr<const Clip>& target);  // by name
int ReadEnum(const FieldValue& value, const std::vector<const char*>& names);

// The same texts, for records that tools write. References to objects have none.
std::string ToText(bool value);
std::string ToText(int value);
std::string ToText(float value);
std::string ToText(const std::string& value);
std::string ToText(const Vector2& value);
std::string ToText(const Vector3& value);
std::string ToText(const Color& value);
std::string ToText(const Curve& value);
std::string ToText(const std::shared_ptr<const Clip>& value);

// Takes the fields of a record one after another.
class FieldWriter {
public:
    virtual ~FieldWriter() = default;
    virtual void Value(const std::string& name, const std::string& text) = 0;
    virtual void Record(const std::string& name, const Fields& fields, const void* record) = 0;
};

class Fields {
public:
    template <typename Class, typename T>
    Fields& Add(const char* name, T Class::*member);
    // A part of a member: fields.Add("x", &Lamp::Place, &Vector3::x).
    template <typename Class, typename Whole, typename T>
    Fields& Add(const char* name, Whole Class::*member, T Whole::*part);
    // An enumeration; its values count from 0.
    template <typename Class, typename T>
    requires std::is_enum_v<T> Fields& Add(const char* name, T Class::*member,
                                           std::initializer_list<const char*> names);

    // A member that clones take along, but that no template can set.
    template <typename Class, typename T>
    Fields& Keep(T Class::*member);

    // Reads one field of the record or component; false where there is none of that name.
    bool Read(std::string_view name, const FieldValue& value, void* target) const;
    // Writes a record's fields, but for those that have the value of a new record.
    void Write(const void* record, FieldWriter& writer) const;
    // Copies all fields; references go through the map.
    void Copy(const void* from, void* to, const CloneMap& map) const;
    void Remap(void* target, const CloneMap& map) const;
    std::vector<std::string> Names() const;

private:
    struct Field {
        explicit Field(const char* name) : name(name) {}
        virtual ~Field() = default;
        virtual void Read(const FieldValue& value, void* target) const = 0;
        virtual void Write(const void* record, FieldWriter& writer) const = 0;
        virtual void Copy(const void* from, void* to, const CloneMap& map) const = 0;
        virtual void Remap(void* target, const CloneMap& map) const = 0;
        std::string name;
    };
    template <typename Class, typename T, typename Access>
    struct FieldOf;
    template <typename Class, typename T>
    struct KeptField;
    template <typename Class, typename T, typename Access>
    Fields& AddField(const char* name, Access access, std::vector<const char*> names = {});

    std::vector<std::unique_ptr<Field>> m_fields;
};

namespace detail {

template <typename T>
struct IsVector : std::false_type {};
template <typename T>
struct IsVector<std::vector<T>> : std::true_type {};
template <typename T>
struct IsRef : std::false_type {};
template <typename T>
struct IsRef<Ref<T>> : std::true_type {};

template <typename T>
concept Record = std::is_class_v<T> && requires(Fields& fields) {
    T::Describe(fields);
};

template <typename T>
const Fields& FieldsOf() {
    static const Fields fields = [] {
        Fields made;
        T::Describe(made);
        return made;
    }();
    return fields;
}

template <typename T>
void ReadAny(const FieldValue& value, T& target) {
    if constexpr (IsVector<T>::value) {
        target.clear();
        for (int i = 0; i < value.ItemCount(); ++i) {
            typename T::value_type item{};
            value.ReadItem(
                i,
                [](const FieldValue& one, void* place) { ReadAny(one, *static_cast<typename T::value_type*>(place)); },
                &item);
            target.push_back(std::move(item));
        }
    } else if constexpr (IsRef<T>::value) {
        target = {};
        if (value.Text().empty()) return;
        const Object object = value.FindObject(value.Text());
        target = object.Get<std::remove_reference_t<decltype(*target)>>();
        if (!target) throw Error("the object has no such component: " + std::string(value.Text()));
    } else if constexpr (std::is_enum_v<T>) {
        target = static_cast<T>(ReadEnum(value, {}));  // by number
    } else if constexpr (Record<T>) {
        value.ReadRecord(FieldsOf<T>(), &target);
    } else {
        ReadValue(value, target);
    }
}

template <typename T>
void RemapAny(T& target, const CloneMap& map) {
    if constexpr (std::is_same_v<T, Object>) {
        if (target) target = map.Find(target);
    } else if constexpr (IsRef<T>::value) {
        using Class = std::remove_reference_t<decltype(*target)>;
        if (target) target = static_cast<Class*>(map.Find(static_cast<Component*>(target.TryGet())));
    } else if constexpr (IsVector<T>::value) {
        if constexpr (!std::is_arithmetic_v<typename T::value_type>)
            for (auto& item : target) RemapAny(item, map);
    } else if constexpr (Record<T>) {
        FieldsOf<T>().Remap(&target, map);
    }
}

// The part of a component or record that declares a field.
template <typename Class>
Class* Part(void* target) {
    if constexpr (std::is_base_of_v<Component, Class>)
        return static_cast<Class*>(static_cast<Component*>(target));
    else
        return static_cast<Class*>(target);
}

}  // namespace detail

template <typename Class, typename T, typename Access>
struct Fields::FieldOf : Fields::Field {
    FieldOf(const char* name, Access access, std::vector<const char*> names = {})
        : Field(name), access(access), names(std::move(names)) {}

    T& In(void* target) const { return access(*detail::Part<Class>(target)); }

    void Read(const FieldValue& value, void* target) const override {
        if constexpr (std::is_enum_v<T>)
            In(target) = static_cast<T>(ReadEnum(value, names));
        else
            detail::ReadAny(value, In(target));
    }
    void Write(const void* record, FieldWriter& writer) const override {
        if constexpr (!std::is_base_of_v<Component, Class> && std::is_default_constructible_v<Class>) {
            T& value = In(const_cast<void*>(record));
            if constexpr (detail::IsVector<T>::value) {
                if constexpr (detail::Record<typename T::value_type>)
                    for (const auto& item : value)
                        writer.Record(name, detail::FieldsOf<typename T::value_type>(), &item);
            } else if constexpr (std::is_enum_v<T>) {
                Class made{};
                if (value != access(made)) writer.Value(name, names.at(static_cast<size_t>(value)));
            } else if constexpr (requires { ToText(value); }) {
                Class made{};
                if (const std::string text = ToText(value); text != ToText(access(made))) writer.Value(name, text);
            }
        }
    }
    void Copy(const void* from, void* to, const CloneMap& map) const override {
        In(to) = In(const_cast<void*>(from));
        detail::RemapAny(In(to), map);
    }
    void Remap(void* target, const CloneMap& map) const override { detail::RemapAny(In(target), map); }

    Access access;
    std::vector<const char*> names;
};

template <typename Class, typename T>
struct Fields::KeptField : Fields::Field {
    explicit KeptField(T Class::*member) : Field(""), member(member) {}
    void Read(const FieldValue&, void*) const override {}
    void Write(const void*, FieldWriter&) const override {}
    void Copy(const void* from, void* to, const CloneMap& map) const override {
        T& target = detail::Part<Class>(to)->*member;
        target = detail::Part<Class>(const_cast<void*>(from))->*member;
        detail::RemapAny(target, map);
    }
    void Remap(void* target, const CloneMap& map) const override {
        detail::RemapAny(detail::Part<Class>(target)->*member, map);
    }
    T Class::*member;
};

template <typename Class, typename T>
Fields& Fields::Keep(T Class::*member) {
    m_fields.push_back(std::make_unique<KeptField<Class, T>>(member));
    return *this;
}

template <typename Class, typename T, typename Access>
Fields& Fields::AddField(const char* name, Access access, std::vector<const char*> names) {
    m_fields.push_back(std::make_unique<FieldOf<Class, T, Access>>(name, access, std::move(names)));
    return *this;
}

template <typename Class, typename T>
Fields& Fields::Add(const char* name, T Class::*member) {
    return AddField<Class, T>(name, [member](Class& target) -> T& { return target.*member; });
}

template <typename Class, typename Whole, typename T>
Fields& Fields::Add(const char* name, Whole Class::*member, T Whole::*part) {
    return AddField<Class, T>(name, [member, part](Class& target) -> T& { return target.*member.*part; });
}

template <typename Class, typename T>
requires std::is_enum_v<T> Fields& Fields::Add(const char* name, T Class::*member,
                                               std::initializer_list<const char*> names) {
    return AddField<Class, T>(
        name, [member](Class& target) -> T& { return target.*member; }, names);
}

}  // namespace engine
