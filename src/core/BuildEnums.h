// What tells one build from another. The numbers are stored and sent; the names are folders, placements and settings.
#pragma once

#include <string_view>

// The title of the build.
enum class SkinName : int {
    Ambertide,
    Belvista,
    Corallume,
    Dunmarra,
    Elmshade,
    Fernhollow,
    Glimmerby,
    Hazelmoor,
    Ivoryn,
    Juniperel,
    Kestrelle,
    Lumenvale,
    Marisquo,
    Nimbrel,
    Opaliss,
    Pennarow,
    Quillane,
    Rosmarel,
    Saffrel,
    Tamberlo,
    Umbrisk,
    Velloran,
    Dunmarra2,
    Max,  // the number of titles, no title
};

enum class Language : int {
    Chinese,
    English,
    Thailand,
    German,
    Russian,
    French,
    Portuguese,
    Spanish,
    Japanese,
    Korean,
    ChineseTraditional,
};

// The store that a build is made for.
enum class Channel : int { None, GooglePlay, IOS, 应用宝, oppo_India, vivo, Pontar };

// The places in the game where an ad can be shown.
enum class PlacementID : int {
    levelEnd,
    spin,
    spinReward,
    tournament,
    discount,
    giftBox,
    hardLevelReward,
    cdReduce,
    dailyReward,
    fiveMoves,
    freeCoins,
    oneMove,
    freeEntry,
    freeSpin,
    freeItem,
    freeLife,
    freeGame,
    freeShop,
    mission,
    halloween,
    piggy,
    rainbow,
    christmas,
    chasingReward,
    OnShop,
    LevelTo,
    banner,
    ProfileScreen,
};

// The ad networks, as the native ad layer numbers and names them.
enum class AdPlatform : int {
    none,
    caldrix,
    heyzap,
    admob,
    adtiming,
    vungle,
    fb,
    mobpub,
    toutiao,
    pontar,
    applovin,
    Max,
};

// The kind of back end that a title speaks to.
enum class CloudServerType : int {
    None,
    Kii,
    Hestor,  // the maker's own
};

// The members' names; empty for a number that is no member.
std::string_view NameOf(SkinName title);
std::string_view NameOf(Language language);
std::string_view NameOf(Channel channel);
std::string_view NameOf(PlacementID placement);
std::string_view NameOf(AdPlatform platform);
std::string_view NameOf(CloudServerType type);
