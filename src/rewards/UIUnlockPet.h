// Announces the pet that has come with the last stage.
#pragma once

#include "rewards/PetData.h"
#include "ui/UIWindow.h"

class UIUnlockPet : public UIWindow {
public:
    // Where a stage that was won has brought a pet, the window waits for the map.
    static void Offer();

    void OnCreate() override;
    void OnOpen() override;
    void OnCloseWindow() override;

private:
    // Of those that stages bring, the one that the player has come to last.
    static const PetData* NewestPet();

    PetEnum m_pet = PetEnum::None;
};
