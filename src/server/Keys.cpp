/*
 * Checks the values that games send for records and brings them into the form in which they are
 * stored. CheckValue sorts by key type: numbers are compared with their range, ids and heads are
 * rewritten, and other texts go to FitsText. Whatever doesn't fit ends in Refuse, which throws, so
 * a returned value has passed. PlainText serves comparison instead and lets unreadable values
 * through as they are.
 */
#include "server/Keys.h"

#include <algorithm>

#include "engine/base/Text.h"
#include "engine/services/Json.h"
#include "server/Dialect.h"
#include "server/Ids.h"
#include "server/Request.h"

namespace server {

namespace {

[[noreturn]] void Refuse(const Key& key) {
    throw Refusal(Refusal::Reason::Malformed, "not a value for " + std::string(key.Name));
}

bool IsDate(const std::string& text) {
    try {
        engine::DateTime::Parse(text);
        return true;
    } catch (const engine::Error&) {
        return false;
    }
}

// A picture that was published here is known by its id, and gets the back end's present address. Games may have changed
// "https" into "http", which stays.
std::optional<std::string> ReadHead(const std::string& text, const std::string& pictures) {
    constexpr size_t LongestNumber = 3;
    const bool isNumber = text.find_first_not_of("0123456789") == std::string::npos;
    // Up to three digits are the number of a head and stay as they are. An empty text passes here
    // as well.
    if (text.size() <= LongestNumber && isNumber) return text;
    // The search starts at the last character but one, to skip a slash at the end. An address that
    // ends in "/pictures/" gives "/pictures/" as the folder.
    const std::string folder = pictures.substr(pictures.rfind('/', pictures.size() - 2));
    const size_t place = text.rfind(folder);
    // What follows the last such folder must be an id and nothing more, so a longer path or a
    // query is refused.
    if (!text.starts_with("http") || place == std::string::npos || !IsId(text.substr(place + folder.size())))
        return std::nullopt;
    const std::string scheme = text.starts_with("https:") ? "https" : "http";
    // The scheme comes from the text; host and folder come from the present address, which must
    // contain "://"; the id comes from the text again.
    return scheme + pictures.substr(pictures.find("://")) + text.substr(place + folder.size());
}

bool IsNumberList(const std::string& text) {
    std::string_view rest = text;
    while (!rest.empty()) {
        // The nearer of the two separators ends the part. In "1,2|3" that is first the comma; in
        // "2|3" there is no comma, and npos is greater than any place, so the bar is taken. Empty
        // parts are allowed.
        const std::string_view part = engine::TakePart(rest, rest.find(',') < rest.find('|') ? ',' : '|');
        if (!part.empty() && !engine::ParseNumber<int>(part)) return false;
    }
    return true;
}

bool FitsText(const Key& key, const std::string& text) {
    constexpr size_t LongestNumber = 40;  // or date; blanks may stand around either
    switch (key.Type) {
        case KeyType::Text:
            return static_cast<int64_t>(text.size()) <= key.Most;
        case KeyType::Date:
            return text.size() <= LongestNumber && IsDate(text);
        case KeyType::Board:
            return text == "Stage" || text == "Riddle";
        case KeyType::NumberList:
            return static_cast<int64_t>(text.size()) <= key.Most && IsNumberList(text);
        case KeyType::AnyNumber:
            return text.size() <= LongestNumber && engine::ParseNumber<int>(text).has_value();
        // Private, Week and Hidden end here, so a player can't set them. The remaining types are
        // dealt with in CheckValue before this.
        default:
            return false;
    }
}

engine::Json CheckPlayer(const Key& key, const std::string& text, const Caller& caller) {
    const std::optional<std::string> id = ReadPlayerId(text);
    // A Writer must be the caller himself, so nobody writes in another's name; a Player may be
    // anyone whose id can be read.
    if (!id || (key.Type == KeyType::Writer && *id != caller.Player)) Refuse(key);
    return *id;
}

}  // namespace

const Key* FindKey(std::span<const Key> keys, std::string_view name) {
    const auto found = std::ranges::find(keys, name, &Key::Name);
    // The pointer leads into the caller's span and lasts no longer than those keys.
    return found == keys.end() ? nullptr : &*found;
}

engine::Json CheckValue(const Key& key, const engine::Json& value, const Caller& caller) {
    // AnyNumber comes in here as an integer; as a text it goes on to FitsText. A fraction such as
    // 2.5 is refused for both types.
    if (key.Type == KeyType::Number || (key.Type == KeyType::AnyNumber && value.is_number_integer())) {
        const bool fits =
            value.is_number_integer() && value.get<int64_t>() >= key.Least && value.get<int64_t>() <= key.Most;
        if (!fits) Refuse(key);
        return value;
    }
    if (!value.is_string()) Refuse(key);
    const std::string& text = value.get_ref<const std::string&>();
    if (key.Type == KeyType::Player || key.Type == KeyType::Writer) return CheckPlayer(key, text, caller);
    if (key.Type == KeyType::Head) {
        const std::optional<std::string> head = ReadHead(text, caller.Pictures);
        if (!head) Refuse(key);
        return *head;
    }
    if (!FitsText(key, text)) Refuse(key);
    return value;
}

std::string PlainText(const Key& key, const engine::Json& value) {
    const std::string text = engine::JsonText(value);
    // One moment can be written in several ways, so dates are parsed and printed anew before they
    // are compared.
    if (key.Type == KeyType::Date && IsDate(text)) return engine::DateTime::Parse(text).ToIso();
    if (key.Type == KeyType::Player || key.Type == KeyType::Writer) return ReadPlayerId(text).value_or(text);
    return text;
}

}  // namespace server
