#include "rewards/PetPlaces.h"

#include <algorithm>

#include "core/GameEnviroment.h"
#include "profile/LocalUser.h"
#include "rewards/PetManager.h"

int PetPlaces::PlacesInChallenge() {
    const LocalUser& user = LocalUser::Current;
    const bool isOpen = GameEnviroment::Instance().OpenPet && user.FinishedStageCount >= StagesForFirstSlot;
    return isOpen ? user.ChallengeTakePetCount.Get() : 0;
}

void PetPlaces::UnlockPetPosition() {
    ++LocalUser::Current.ChallengeTakePetCount;
}

void PetPlaces::UseInChallenge(PetEnum pet) {
    const int free = GetUsedIndexInChallenge(PetEnum::None);
    if (GetUsedIndexInChallenge(pet) >= 0 || free < 0) return;
    m_pets.PetsUsedInChallenge[static_cast<size_t>(free)] = pet;
    m_pets.Save();
}

int PetPlaces::GetUsedIndexInChallenge(PetEnum pet) const {
    const auto slot = std::find(m_pets.PetsUsedInChallenge.begin(), m_pets.PetsUsedInChallenge.end(), pet);
    return slot == m_pets.PetsUsedInChallenge.end() ? -1 : static_cast<int>(slot - m_pets.PetsUsedInChallenge.begin());
}

void PetPlaces::DischargeInChallenge(PetEnum pet) {
    const int slot = GetUsedIndexInChallenge(pet);
    if (slot < 0) return;
    m_pets.PetsUsedInChallenge[static_cast<size_t>(slot)] = PetEnum::None;
    m_pets.Save();
}
