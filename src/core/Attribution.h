// Tells the attribution service what players do whom a campaign may have brought. Callers name the event; a title
// counts those for which its build settings hold a token.
#pragma once

#include <string>

class Attribution {
public:
    static void Start();
    static void Track(const std::string& event);
    // A purchase, in US dollars.
    static void TrackRevenue(const std::string& event, float price);
};
