#include "engine/app/Launch.h"

#include "engine/base/Errors.h"
#include "engine/base/Text.h"

namespace engine {

namespace {

int ReadNumber(std::string_view text, const std::string& word) {
    const std::optional<int> number = ParseNumber<int>(text);
    if (!number) throw Error("not a number in " + word);
    return *number;
}

}  // namespace

Launch Launch::Read(std::span<const std::string> words) {
    Launch launch;
    for (const std::string& word : words) {
        const size_t equals = word.find('=');
        if (equals == word.npos || equals == 0) throw Error("expected key=value instead of " + word);
        const std::string key = word.substr(0, equals), value = word.substr(equals + 1);
        if (key == "profile") {
            launch.Profile = value;
        } else if (key == "size") {
            const size_t cross = value.find('x');
            launch.Width = ReadNumber(std::string_view(value).substr(0, cross), word);
            launch.Height = cross == value.npos ? 0 : ReadNumber(std::string_view(value).substr(cross + 1), word);
            constexpr int LargestSide = 8192;
            if (std::min(launch.Width, launch.Height) <= 0 || std::max(launch.Width, launch.Height) > LargestSide)
                throw Error("not a size like 640x1136: " + word);
        } else if (key == "now") {
            launch.Now = DateTime::Parse(value);
        } else if (key == "seed") {
            launch.Seed = ReadNumber(value, word);
        } else if (key == "textures") {
            if (value != "on" && value != "off") throw Error("expected textures=on");
            launch.ReadsAhead = value == "on";
        } else {
            launch.Settings.Set(key, value);
        }
    }
    return launch;
}

}  // namespace engine
