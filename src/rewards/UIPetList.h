// All pets of the game: those that the player owns, with their levels and what the next one costs, and those still to
// be won. Hidden pets are drawn here.
//
//     UIPetList::SetShowPet(PetEnum::Pet_Bear);
//     UIWindowManager::Singleton->GetUIWindow<UIPetList>()->PopUp(true);
#pragma once

#include <vector>

#include "engine/scene/Button.h"
#include "engine/scene/Label.h"
#include "engine/scene/Layout.h"
#include "engine/scene/Sprite.h"
#include "engine/scene/Tween.h"
#include "rewards/PetManager.h"
#include "ui/NumberDrawer.h"
#include "ui/UIWindow.h"

class UIPetList : public UIWindow {
public:
    // The next showing begins with this pet.
    static void SetShowPet(PetEnum pet);

    void OnCreate() override;
    void OnShow() override;
    void OnRecordChanged() override;
    void OnUpdate() override;

private:
    // What the two buttons do with the chosen pet.
    enum class Offer { Nothing, LevelUp, Draw };

    void RefreshPetList();
    void ShowPet(size_t place);
    void Select(PetEnum pet);
    void ScrollTo(PetEnum pet) const;
    void HideTips() const;
    void ShowDetails();
    void ShowColor() const;
    void ShowPrice(const PetShop::Price& price, const char* text);
    void OnPay();
    void LevelUp();
    void Draw();
    // The big picture shows what has happened.
    void PlayEffect(const std::string& picture);
    void EnableButtons(bool isEnabled) const;
    Offer CurrentOffer() const;

    std::vector<engine::Object> m_pets;  // the buttons
    std::vector<PetEnum> m_showPets;     // what each of them shows
    PetEnum m_selectPet = PetEnum::None;
    engine::Ref<engine::Grid> m_grid;
    engine::Ref<engine::Button> m_levelUpBtn, m_levelUpGoldBtn;
    engine::Ref<engine::Sprite> m_bodyImg, m_bigimg1, m_cookiePic;
    engine::Ref<engine::TweenColor> m_colorBoard;
    engine::Ref<NumberDrawer> m_gold;
    bool m_refreshForCloud = false;  // the pets of the cloud are shown
};
