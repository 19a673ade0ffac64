/*
 * Turns the members of the build enums into their names. Each overload has a constant table in the
 * order of its enum and leaves the lookup to EnumHelper::NameIn, so a member added to an enum
 * needs its name at the same place here.
 */
#include "core/BuildEnums.h"

#include "core/EnumHelper.h"

std::string_view NameOf(SkinName title) {
    // The 23 titles take the places 0 to 22, and Max, whose value is 23, takes the last.
    static constexpr std::array<std::string_view, 24> Names{
        "Ambertide", "Belvista",  "Corallume", "Dunmarra",  "Elmshade", "Fernhollow", "Glimmerby", "Hazelmoor",
        "Ivoryn",    "Juniperel", "Kestrelle", "Lumenvale", "Marisquo", "Nimbrel",    "Opaliss",   "Pennarow",
        "Quillane",  "Rosmarel",  "Saffrel",   "Tamberlo",  "Umbrisk",  "Velloran",   "Dunmarra2", "Max"};
    return EnumHelper::NameIn(Names, title);
}

std::string_view NameOf(Language language) {
    // BaseAppLauncher hands this name to the engine's localization, so a new spelling changes
    // which language is asked for there.
    static constexpr std::array<std::string_view, 11> Names{"Chinese",  "English", "Thailand",          "German",
                                                            "Russian",  "French",  "Portuguese",        "Spanish",
                                                            "Japanese", "Korean",  "ChineseTraditional"};
    return EnumHelper::NameIn(Names, language);
}

std::string_view NameOf(Channel channel) {
    // Number 0 has the name "None", which is not an empty text.
    static constexpr std::array<std::string_view, 7> Names{"None",       "GooglePlay", "IOS",   "应用宝",
                                                           "oppo_India", "vivo",       "Pontar"};
    return EnumHelper::NameIn(Names, channel);
}

std::string_view NameOf(PlacementID placement) {
    // The array's length doesn't catch a forgotten name: the places left over are filled with
    // empty texts. Only a name too many fails to compile.
    static constexpr std::array<std::string_view, 28> Names{
        "levelEnd", "spin",        "spinReward",    "tournament", "discount", "giftBox",   "hardLevelReward",
        "cdReduce", "dailyReward", "fiveMoves",     "freeCoins",  "oneMove",  "freeEntry", "freeSpin",
        "freeItem", "freeLife",    "freeGame",      "freeShop",   "mission",  "halloween", "piggy",
        "rainbow",  "christmas",   "chasingReward", "OnShop",     "LevelTo",  "banner",    "ProfileScreen"};
    return EnumHelper::NameIn(Names, placement);
}

std::string_view NameOf(AdPlatform platform) {
    // Here the first name is a lower-case "none", unlike the "None" of channels and servers.
    static constexpr std::array<std::string_view, 12> Names{"none",     "caldrix", "heyzap",   "admob",
                                                            "adtiming", "vungle",  "fb",       "mobpub",
                                                            "toutiao",  "pontar",  "applovin", "Max"};
    return EnumHelper::NameIn(Names, platform);
}

std::string_view NameOf(CloudServerType type) {
    static constexpr std::array<std::string_view, 3> Names{"None", "Kii", "Hestor"};
    return EnumHelper::NameIn(Names, type);
}
