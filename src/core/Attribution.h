// Tells the attribution service what players do whom a campaign may have brought. Callers name the event; a title
// counts those for which its build settings hold a token.
#pragma once

#include <string>
#include <string_view>

#include "core/LogOut.h"
#include "core/Stored.h"

class Attribution {
public:
    // Whether an install came by itself, by what its store tells about it: no campaign has brought the player.
    static bool IsOrganic(std::string_view referrer);

    // Whether this install did: 1 or 0, and -1 while nobody knows.
    static inline Stored<int> Organic{LogOut::Keeps("organic"), -1};
    // What its store has told, where it did.
    static inline Stored<std::string> Source{LogOut::Keeps("ads_source_url")};
    static inline Stored<std::string> Campaign{LogOut::Keeps("hestor_user_campaign")};

    static void Start();
    static void Track(const std::string& event);
    // A purchase, in US dollars.
    static void TrackRevenue(const std::string& event, float price);
};
