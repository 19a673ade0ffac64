// The pet points of the player, which raise his pets.
#pragma once

#include <string>

#include "economy/ResourceTally.h"

class PetPoints {
public:
    void AddPetPoint(int points, const std::string& source);
    // False where the player has too few; he then keeps them.
    bool UsePetPoint(int points, const std::string& source);
    void SubmitDataToAnalytics() { m_tally.Submit(); }

private:
    ResourceTally m_tally{{"PetPoint", "PetPoint", false}};
};
