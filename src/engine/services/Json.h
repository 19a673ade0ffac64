// JSON documents: reading and printing them, lenient look-ups, and conversion to one's own records (JsonRecord.h).
//
// Json is nlohmann's ordered_json and is used as such: document["key"], document.contains("key"), iteration in member
// order. A missing member and a null one are two things: contains() and is_null().
#pragma once

#include <limits>
#include <nlohmann/json.hpp>
#include <string>
#include <string_view>

#include "engine/base/DateTime.h"
#include "engine/base/Errors.h"
#include "engine/services/JsonForward.h"

namespace engine {

// What comes from outside was not what it should be.
class JsonError : public Error {
public:
    using Error::Error;
};

// Reads a document; throws on anything that is not one JSON value. An object looks through all its members for each new
// one, so what strangers send needs a limit, which counts those of all objects together.
Json ParseJson(std::string_view text, size_t mostMembers = std::numeric_limits<size_t>::max());

// One line without blanks. The same value gives the same text.
std::string PrintJson(const Json& value);
// For files that people read.
std::string PrintJsonIndented(const Json& value);

// The member of that name; a name in other letter case will do where the exact one is missing. None where there is no
// such member or `object` is no object.
const Json* FindMember(const Json& object, std::string_view name);

// The value as plain text: a text itself, a number's digits, "True" or "False", nothing for null, JSON for the rest.
std::string JsonText(const Json& value);

// Values for documents: a float prints the digits that a float needs, a date its ISO 8601 text.
Json JsonValue(float value);
Json JsonValue(DateTime value);

// Conversions that also read a number from its text. They throw a JsonError where the value does not fit the type;
// fractions are rounded to the nearest whole number, halves to the even one.
template <typename Type>
Type JsonAs(const Json& value);
template <>
bool JsonAs<bool>(const Json& value);
template <>
int JsonAs<int>(const Json& value);
template <>
int64_t JsonAs<int64_t>(const Json& value);
template <>
float JsonAs<float>(const Json& value);
template <>
double JsonAs<double>(const Json& value);
template <>
std::string JsonAs<std::string>(const Json& value);
template <>
DateTime JsonAs<DateTime>(const Json& value);

// The member converted, or `otherwise` where it is missing or null.
template <typename Type>
Type GetMember(const Json& object, std::string_view name, Type otherwise = Type()) {
    const Json* member = FindMember(object, name);
    return member == nullptr || member->is_null() ? otherwise : JsonAs<Type>(*member);
}

}  // namespace engine
