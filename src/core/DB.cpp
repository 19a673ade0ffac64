/*
 * Sends each stored value to the ordinary key store or, for the tokens, to the secret one. Long
 * numbers, arrays and vectors become text and go through SetString and GetString, so that the
 * choice between the stores is made in one place for them. Each write first enters its key in
 * s_gameKeys, a list that is stored too whenever a new key joins it. Reading goes the opposite
 * way: the text is split and each piece parsed, and a parser's error reaches the caller.
 */
#include "core/DB.h"

#include <algorithm>
#include <array>
#include <unordered_set>

#include "core/Stored.h"
#include "core/TextValues.h"
#include "core/TypeExtend.h"
#include "engine/base/Errors.h"
#include "engine/services/KeyStore.h"
#include "engine/services/SecretStore.h"

namespace {

// Parts the pieces of int, float and bool arrays, in whose texts it doesn't occur; string arrays
// choose their own separator.
constexpr char Bar = '|';
const std::string RegistryKey = "_GameKeys";

// The keys written since the program started.
std::unordered_set<std::string> s_gameKeys;

engine::KeyStore& Store() {
    return engine::KeyStore::Current();
}

// The tokens of the back end, the present one and the last, and of the social platform.
constexpr std::array<std::string_view, 3> SecretKeys{"kiitoken", "savedtoken", "FBToken"};

// Also one with a blank and the name of a back end behind it.
bool IsSecret(std::string_view key) {
    // Compares what stands before the first blank: "kiitoken X" counts as "kiitoken", while
    // "kiitokens" is an ordinary key. Without a blank, the whole key is compared.
    return std::ranges::find(SecretKeys, key.substr(0, key.find(' '))) != SecretKeys.end();
}

// Works on a copy of the keys, because storing the list registers "_GameKeys" as well. The first
// time, that inserts into s_gameKeys and enters this function again; the second time the key is
// already known, and the recursion ends.
void StoreRegistry() {
    const std::vector<std::string> keys(s_gameKeys.begin(), s_gameKeys.end());
    DB::SetStringArray(RegistryKey, ',', keys);
}

void Register(const std::string& key) {
    // Rewrites the list for a new key alone, so that repeated writes of a known key cost one store
    // access.
    if (s_gameKeys.insert(key).second) StoreRegistry();
}

// Joins the texts with the separator between them: 1, 2 and 3 become "1|2|3". An error while
// storing is caught by Guard, whose answer becomes the result.
template <typename Values, typename ToText>
bool SetArray(const std::string& key, char separator, const Values& values, ToText toText) {
    if (values.empty()) return false;
    std::string text;
    for (size_t i = 0; i < values.size(); ++i) {
        if (i > 0) text += separator;
        text += toText(values[i]);
    }
    return engine::Guard("key store", [&] { DB::SetString(key, text); });
}

template <typename Value, typename Parse>
std::vector<Value> GetArray(const std::string& key, Parse parse) {
    std::vector<Value> values;
    const std::string text = DB::GetString(key);
    // A missing key and an empty text both end here, before a parser sees an empty piece.
    if (text.empty()) return values;
    // The pieces are views into the local text, so they are parsed while it lives. Empty pieces
    // are kept and reach the parser: "1||3" has three.
    for (const std::string_view part : Split(text, {&Bar, 1}, Pieces::All)) values.push_back(parse(part));
    return values;
}

template <typename Value>
std::vector<Value> Copies(const Value& value, int size) {
    // A size of 0 or below still gives one copy.
    return std::vector<Value>(std::max(size, 1), value);
}

}  // namespace

void DB::SetInt(const std::string& key, int value) {
    Register(key);
    Store().SetInt(key, value);
}

void DB::SetFloat(const std::string& key, float value) {
    Register(key);
    Store().SetFloat(key, value);
}

void DB::SetString(const std::string& key, const std::string& value) {
    Register(key);
    if (IsSecret(key))
        engine::SecretStore::Set(key, value);
    else
        Store().SetString(key, value);
}

// Kept as decimal text, since an int can't hold the whole range: 5000000000 is stored as
// "5000000000".
void DB::SetLong(const std::string& key, int64_t value) {
    SetString(key, std::to_string(value));
}

bool DB::SetIntArray(const std::string& key, const std::vector<int>& values) {
    return SetArray(key, Bar, values, [](int value) { return std::to_string(value); });
}

bool DB::SetFloatArray(const std::string& key, const std::vector<float>& values) {
    return SetArray(key, Bar, values, TypeExtend::ToString);
}

// The two words must stay ones that TypeExtend::ToBool reads, since GetBoolArray parses them with
// it.
bool DB::SetBoolArray(const std::string& key, const std::vector<bool>& values) {
    return SetArray(key, Bar, values, [](bool value) { return value ? "True" : "False"; });
}

bool DB::SetStringArray(const std::string& key, char separator, const std::vector<std::string>& values) {
    return SetArray(key, separator, values, [](const std::string& value) { return value; });
}

bool DB::SetStringArray(const std::string& key, const std::vector<std::string>& values) {
    return SetStringArray(key, '\n', values);
}

bool DB::SetVector3(const std::string& key, engine::Vector3 value) {
    return SetFloatArray(key, {value.x, value.y, value.z});
}

bool DB::HasKey(const std::string& key) {
    return IsSecret(key) ? engine::SecretStore::Has(key) : Store().Has(key);
}

int DB::GetInt(const std::string& key, int otherwise) {
    return Store().GetInt(key, otherwise);
}
float DB::GetFloat(const std::string& key, float otherwise) {
    return Store().GetFloat(key, otherwise);
}

std::string DB::GetString(const std::string& key, const std::string& otherwise) {
    // Asks for the key first, so that the default stands in for a missing token just as it does
    // for an ordinary key.
    if (IsSecret(key)) return HasKey(key) ? engine::SecretStore::Get(key) : otherwise;
    return Store().GetString(key, otherwise);
}

int64_t DB::GetLong(const std::string& key) {
    const std::string text = GetString(key);
    // A stored but empty text throws here as well as a missing key. The overload with a default
    // checks for the key alone, so an empty text throws there too.
    if (text.empty()) throw engine::Error("no whole number is stored as " + key);
    return TypeExtend::ToInt64(text);
}

int64_t DB::GetLong(const std::string& key, int64_t otherwise) {
    return HasKey(key) ? GetLong(key) : otherwise;
}

std::vector<int> DB::GetIntArray(const std::string& key) {
    return GetArray<int>(key, [](std::string_view part) { return TypeExtend::ToInt(part); });
}

std::vector<float> DB::GetFloatArray(const std::string& key) {
    return GetArray<float>(key, [](std::string_view part) {
        // Turns away an empty piece, as in "1||2", before the number parser gets it.
        if (part.empty()) throw engine::Error("an empty text is no number");
        return TypeExtend::ToSingle(part);
    });
}

std::vector<bool> DB::GetBoolArray(const std::string& key) {
    return GetArray<bool>(key, TypeExtend::ToBool);
}

std::vector<std::string> DB::GetStringArray(const std::string& key, char separator) {
    if (!HasKey(key)) return {};
    const std::string text = GetString(key);
    // Keeps empty pieces, so that empty strings in an array survive storing. The views are then
    // copied into strings, since the text they point into ends with this call.
    const std::vector<std::string_view> parts = Split(text, {&separator, 1}, Pieces::All);
    return {parts.begin(), parts.end()};
}

std::vector<int> DB::GetIntArray(const std::string& key, int otherwise, int size) {
    if (!HasKey(key)) return Copies(otherwise, size);
    std::vector<int> values = GetIntArray(key);
    // Lengthens but doesn't shorten: "4|5" with size 4 gives 4, 5, 0, 0, while five stored numbers
    // stay five with size 3. The inner max keeps a negative size from turning into a huge unsigned
    // one.
    values.resize(std::max<size_t>(values.size(), std::max(size, 1)));
    return values;
}

std::vector<float> DB::GetFloatArray(const std::string& key, float otherwise, int size) {
    return HasKey(key) ? GetFloatArray(key) : Copies(otherwise, size);
}

std::vector<bool> DB::GetBoolArray(const std::string& key, bool otherwise, int size) {
    return HasKey(key) ? GetBoolArray(key) : Copies(otherwise, size);
}

std::vector<std::string> DB::GetStringArray(const std::string& key, char separator, const std::string& otherwise,
                                            int size) {
    return HasKey(key) ? GetStringArray(key, separator) : Copies(otherwise, size);
}

std::vector<std::string> DB::GetStringArray(const std::string& key, const std::string& otherwise, int size) {
    return GetStringArray(key, '\n', otherwise, size);
}

engine::Vector3 DB::GetVector3(const std::string& key) {
    const std::vector<float> values = GetFloatArray(key);
    // Numbers after the third are ignored.
    return values.size() < 3 ? engine::Vector3() : engine::Vector3(values[0], values[1], values[2]);
}

void DB::DeleteAll() {
    s_gameKeys.clear();
    // Takes away the tokens alone; other names in the secret store stay.
    for (const std::string& name : engine::SecretStore::Names())
        if (IsSecret(name)) engine::SecretStore::Delete(name);
    Store().DeleteAll();
    // Comes after both stores have been emptied, so that nothing deleted is read back.
    StoredValue::ReadAnew();
}

void DB::DeleteKey(const std::string& key) {
    s_gameKeys.erase(key);
    StoreRegistry();
    if (IsSecret(key))
        engine::SecretStore::Delete(key);
    else
        Store().Delete(key);
}
