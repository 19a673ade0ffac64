// The members of an enumeration by name. It works for every enumeration that has a NameOf function and counts from 0.
#pragma once

#include <optional>
#include <string_view>

class EnumHelper {
public:
    template <typename Enum>
    static std::string_view GetEnumStr(Enum value) {
        return NameOf(value);
    }

    // None where the name is no member's.
    template <typename Enum>
    static std::optional<Enum> GetEnum(std::string_view name) {
        // Past the last member, NameOf answers nothing, or a number.
        const auto isMember = [](std::string_view text) {
            return !text.empty() && !(text[0] >= '0' && text[0] <= '9');
        };
        for (int i = 0; isMember(NameOf(static_cast<Enum>(i))); ++i)
            if (NameOf(static_cast<Enum>(i)) == name) return static_cast<Enum>(i);
        return std::nullopt;
    }
};
