// The keys of records: which there are, and what each may hold. What other players read must be what they expect, since
// a value of another kind would end their log-in.
#pragma once

#include <cstdint>
#include <limits>
#include <span>
#include <string>
#include <string_view>

#include "engine/services/JsonForward.h"
#include "server/Caller.h"

namespace server {

enum class KeyType {
    Number,  // a whole one
    Text,
    Date,        // as ISO 8601 text
    Player,      // a player's id
    Writer,      // the id of the player who writes the record
    Head,        // the number of a head, or the address of a picture that was published here
    AnyNumber,   // a whole number, or the text of one
    NumberList,  // a text of whole numbers with commas between
    Private,     // a text of the back end; players other than the record's owner learn only whether there is one
    Week,        // the present week's number, which the back end writes
    Board,       // "Stage" or "Riddle", the kinds of levels that have boards
    Hidden,      // of the back end, which shows it to nobody
};

struct Key {
    std::string_view Name;
    KeyType Type = KeyType::Text;
    // Of a number; of a text, `Most` is the greatest length in bytes.
    int64_t Least = 0;
    int64_t Most = std::numeric_limits<int32_t>::max();
};

const Key* FindKey(std::span<const Key> keys, std::string_view name);

// The value as it is stored. Refuses one that doesn't fit.
engine::Json CheckValue(const Key& key, const engine::Json& value, const Caller& caller);
// A text that is the same for equal values.
std::string PlainText(const Key& key, const engine::Json& value);

}  // namespace server
