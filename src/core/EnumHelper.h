// The members of an enumeration and their names. It works for every enumeration that has a NameOf function and counts
// from 0.
#pragma once

#include <array>
#include <optional>
#include <string_view>

class EnumHelper {
public:
    // What a NameOf function answers: the member's place in the table of names; empty for a number that is no member.
    template <typename Enum, size_t Count>
    static constexpr std::string_view NameIn(const std::array<std::string_view, Count>& names, Enum value) {
        const auto place = static_cast<size_t>(value);
        return place < Count ? names[place] : std::string_view();
    }

    template <typename Enum>
    static std::string_view GetEnumStr(Enum value) {
        return NameOf(value);
    }

    // None where the name is no member's.
    template <typename Enum>
    static std::optional<Enum> GetEnum(std::string_view name) {
        for (int i = 0; !NameOf(static_cast<Enum>(i)).empty(); ++i)
            if (NameOf(static_cast<Enum>(i)) == name) return static_cast<Enum>(i);
        return std::nullopt;
    }
};
