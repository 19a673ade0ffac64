// Tells the attribution service what players do whom a campaign may have brought. Callers name the event; a title
// counts those for which its build settings hold a token.
#pragma once

#include <string>
#include <string_view>

class Attribution {
public:
    // Whether an install came by itself, by what its store tells about it: no campaign has brought the player.
    static bool IsOrganic(std::string_view referrer);

    static void Start();
    static void Track(const std::string& event);
    // A purchase, in US dollars.
    static void TrackRevenue(const std::string& event, float price);
};
