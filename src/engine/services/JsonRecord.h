// Records in JSON. A record names its members once, for reading and writing:
//
//     struct Portal {
//         Point From, To;
//         int Flag = 1;
//         template <typename Fields>
//         void DescribeJson(Fields& fields) {
//             fields("from", From);
//             fields("to", To);
//             fields("flag", Flag);
//         }
//     };
//     Portal portal = ReadRecord<Portal>(ParseJson(text));
//     std::string text = PrintJson(WriteRecord(portal));
//
// Reading ignores the letter case of names, and members that the record does not name. A missing member, or a null one,
// keeps the value that a new record has; only in an optional, a pointer or a list entry does null mean "none".
// Members can be bool, int, int64_t, float, double, text, DateTime, enum (its number), records, Json, and vector,
// array, optional, unique_ptr, shared_ptr, std::map and OrderedMap (by text) of those.
//
// Where a pointer's class has descendants, the class lists them, and "$type" in the document tells which one it is:
//
//     static const JsonTypes<Shape>& JsonTypesOf() {
//         static const JsonTypes<Shape> types = JsonTypes<Shape>("Game").Add<Circle>("Circle").Add<Square>("Square");
//         return types;
//     }
//
// A name that isn't in the list throws; nothing is ever made by name alone.
#pragma once

#include <array>
#include <concepts>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <type_traits>
#include <typeinfo>
#include <utility>
#include <vector>

#include "engine/base/Errors.h"
#include "engine/base/OrderedMap.h"
#include "engine/services/Json.h"

namespace engine {

template <typename Type>
void ReadJson(const Json& value, Type& member);
template <typename Type>
Json WriteJson(const Type& member);

// Throws where the document is no object or a value does not fit its member.
template <typename Type>
Type ReadRecord(const Json& document) {
    if (!document.is_object()) throw Error("a record must be a JSON object");
    Type record;
    ReadJson(document, record);
    return record;
}
template <typename Type>
Json WriteRecord(const Type& record) {
    return WriteJson(record);
}

// The classes that may stand for `Base` in a document, by name.
template <typename Base>
class JsonTypes {
public:
    // The module's name follows the class name in "$type"; when reading, any will do.
    explicit JsonTypes(std::string module) : m_module(std::move(module)) {}

    template <std::derived_from<Base> Derived>
    JsonTypes Add(std::string name) && {
        m_entries.push_back({std::move(name), &typeid(Derived),
                             [](const Json& document) -> std::unique_ptr<Base> {
                                 return std::make_unique<Derived>(ReadRecord<Derived>(document));
                             },
                             [](const Base& object) { return WriteRecord(static_cast<const Derived&>(object)); }});
        return std::move(*this);
    }

    std::unique_ptr<Base> Read(const Json& document) const {
        const std::string tag = GetMember<std::string>(document, "$type");
        const std::string name = tag.substr(0, tag.find(','));
        for (const Entry& entry : m_entries)
            if (entry.name == name) return entry.read(document);
        throw Error("unknown type in a JSON document: " + tag);
    }

    Json Write(const Base& object) const {
        for (const Entry& entry : m_entries) {
            if (*entry.type != typeid(object)) continue;
            Json document{{"$type", entry.name + "," + m_module}};
            document.update(entry.write(object));
            return document;
        }
        throw Error(std::string("a type without a name for JSON documents: ") + typeid(object).name());
    }

private:
    struct Entry {
        std::string name;
        const std::type_info* type;
        std::unique_ptr<Base> (*read)(const Json&);
        Json (*write)(const Base&);
    };
    std::string m_module;
    std::vector<Entry> m_entries;
};

namespace detail {

struct JsonReader {
    const Json& document;
    template <typename Member>
    void operator()(std::string_view name, Member& member) {
        if (const Json* value = FindMember(document, name)) ReadJson(*value, member);
    }
};

struct JsonWriter {
    Json& document;
    template <typename Member>
    void operator()(std::string_view name, Member& member) {
        document[std::string(name)] = WriteJson(member);
    }
};

template <typename Type>
concept HasJsonTypes = requires {
    Type::JsonTypesOf();
};

template <typename>
constexpr bool IsList = false;
template <typename Item>
constexpr bool IsList<std::vector<Item>> = true;
template <typename>
constexpr bool IsArray = false;
template <typename Item, size_t Size>
constexpr bool IsArray<std::array<Item, Size>> = true;
template <typename>
constexpr bool IsOptional = false;
template <typename Item>
constexpr bool IsOptional<std::optional<Item>> = true;
template <typename>
constexpr bool IsPointer = false;
template <typename Item>
constexpr bool IsPointer<std::unique_ptr<Item>> = true;
template <typename Item>
constexpr bool IsPointer<std::shared_ptr<Item>> = true;
template <typename>
constexpr bool IsMap = false;
template <typename Item>
constexpr bool IsMap<std::map<std::string, Item>> = true;
template <typename Item>
constexpr bool IsMap<OrderedMap<std::string, Item>> = true;

}  // namespace detail

template <typename Type>
void ReadJson(const Json& value, Type& member) {
    using namespace detail;
    if constexpr (std::same_as<Type, Json>) {
        member = value;
    } else if constexpr (IsOptional<Type>) {
        member.reset();
        if (!value.is_null()) ReadJson(value, member.emplace());
    } else if constexpr (IsPointer<Type>) {
        using Item = typename Type::element_type;
        if (value.is_null())
            member.reset();
        else if constexpr (HasJsonTypes<Item>)
            member = Item::JsonTypesOf().Read(value);
        else
            member = std::make_unique<Item>(ReadRecord<Item>(value));
    } else if (value.is_null()) {
        return;
    } else if constexpr (IsList<Type>) {
        if (!value.is_array()) throw Error("a JSON array is missing");
        member.clear();
        for (const Json& entry : value) {
            typename Type::value_type item{};
            ReadJson(entry, item);
            member.push_back(std::move(item));
        }
    } else if constexpr (IsArray<Type>) {
        if (!value.is_array() || value.size() > member.size()) throw Error("a JSON array is missing or too long");
        for (size_t i = 0; i < value.size(); ++i) ReadJson(value[i], member[i]);
    } else if constexpr (IsMap<Type>) {
        if (!value.is_object()) throw Error("a JSON object is missing");
        member = {};
        for (const auto& [name, entry] : value.items()) ReadJson(entry, member[name]);
    } else if constexpr (std::is_enum_v<Type>) {
        member = static_cast<Type>(JsonAs<int>(value));
    } else if constexpr (requires(JsonReader & reader) { member.DescribeJson(reader); }) {
        if (!value.is_object()) throw Error("a JSON object is missing");
        JsonReader reader{value};
        member.DescribeJson(reader);
    } else {
        member = JsonAs<Type>(value);
    }
}

template <typename Type>
Json WriteJson(const Type& member) {
    using namespace detail;
    if constexpr (std::same_as<Type, Json>) {
        return member;
    } else if constexpr (IsOptional<Type>) {
        return member ? WriteJson(*member) : Json();
    } else if constexpr (IsPointer<Type>) {
        if (!member) return Json();
        if constexpr (HasJsonTypes<typename Type::element_type>)
            return Type::element_type::JsonTypesOf().Write(*member);
        else
            return WriteJson(*member);
    } else if constexpr (IsList<Type> || IsArray<Type>) {
        Json array = Json::array();
        for (const auto& item : member) array.push_back(WriteJson(item));
        return array;
    } else if constexpr (IsMap<Type>) {
        Json object = Json::object();
        for (const auto& [name, item] : member) object[name] = WriteJson(item);
        return object;
    } else if constexpr (std::is_enum_v<Type>) {
        return static_cast<int>(member);
    } else if constexpr (std::same_as<Type, float> || std::same_as<Type, DateTime>) {
        return JsonValue(member);
    } else if constexpr (requires(Type & record, JsonWriter & writer) { record.DescribeJson(writer); }) {
        Json object = Json::object();
        JsonWriter writer{object};
        const_cast<Type&>(member).DescribeJson(writer);  // it only names the members
        return object;
    } else {
        return member;
    }
}

}  // namespace engine
