// The pets that the player takes along into the challenge: their places in the lobby, and the panel that chooses one.
#pragma once

#include <array>

#include "engine/scene/Button.h"
#include "rewards/PetManager.h"
#include "ui/ListRows.h"

class UIChallengeList;

class PetChoice {
public:
    explicit PetChoice(UIChallengeList& lobby);

    // Shows who is taken along, and who could be.
    void Refresh();

private:
    // Opens the panel for that place; or the offer to buy the place.
    void ChooseFor(int slot);
    void ShowChoices();
    void ShowChoice(engine::Object button, const PetObj& pet);
    void Confirm();

    UIChallengeList& m_lobby;
    std::array<engine::Ref<engine::Button>, PetManager::SlotCount> m_places;
    engine::Ref<ListRows> m_choices;
    int m_place = 0;  // for which the panel chooses
    PetEnum m_chosen = PetEnum::None;
};
