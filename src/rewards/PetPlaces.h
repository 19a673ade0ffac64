// The places for pets that come along to the challenge.
#pragma once

#include "rewards/PetData.h"

class PetManager;

class PetPlaces {
public:
    explicit PetPlaces(PetManager& pets) : m_pets(pets) {}

    // From so many finished stages on.
    static constexpr int StagesForFirstSlot = 40;

    // How many pets the player can take along.
    static int PlacesInChallenge();
    // Opens one more place for him.
    void UnlockPetPosition();

    // In the first free place.
    void UseInChallenge(PetEnum pet);
    int GetUsedIndexInChallenge(PetEnum pet) const;  // -1 for none
    void DischargeInChallenge(PetEnum pet);

private:
    PetManager& m_pets;
};
