/*
 * Lets the player fill the pet places of the challenge from its lobby. A tap on a place goes to
 * ChooseFor, which offers to buy it or opens the panel; taps in the list change only the
 * candidate, and Confirm writes it to PetManager and saves. Until then m_place and m_chosen hold
 * the pending choice, so cancelling needs no undoing. Refresh draws the places from PetManager's
 * data, and the list as well while the panel is open.
 */
#include "modes/PetChoice.h"

#include "core/GameEnviroment.h"
#include "engine/scene/Label.h"
#include "engine/scene/Localization.h"
#include "engine/scene/Sprite.h"
#include "modes/UIChallengeList.h"
#include "profile/LocalUser.h"
#include "rewards/UIBuyPetPosition.h"
#include "rewards/UIPetList.h"
#include "ui/UIWindowManager.h"

namespace {

using engine::Localization::Get;

constexpr const char* Panel = "PetPanel";

std::string LevelOf(const PetObj& pet) {
    return Get("PetLevel", {std::to_string(pet.level)});
}

}  // namespace

// Slots count from 0 and the buttons from 1, so slot 0 is "Pet1Btn". The clicks capture this
// object, which therefore has to stay at its address while the lobby's buttons can be tapped.
PetChoice::PetChoice(UIChallengeList& lobby)
    : m_lobby(lobby), m_choices(ListRows::Of(lobby.mUIObject.Find("PetItem"))) {
    for (int slot = 0; slot < PetManager::SlotCount; ++slot)
        m_places[static_cast<size_t>(slot)] =
            lobby.AddButtonClick("Pet" + std::to_string(slot + 1) + "Btn", [this, slot] { ChooseFor(slot); });
    lobby.AddButtonClick("SelectPetBtn", [this] { Confirm(); });
    lobby.AddButtonClick("CancelPetBtn", [&lobby] { lobby.ClosePanel(); });
}

void PetChoice::Refresh() {
    const PetManager* const pets = PetManager::Instance;
    if (pets == nullptr) return;
    const bool isOpen = GameEnviroment::Instance().OpenPet;
    const int places = PetPlaces::PlacesInChallenge();
    m_lobby.GetChildComponent<engine::Label>("SelectPetTxt")
        ->SetText(!isOpen ? "" : Get(places == 0 ? "ChoosePetForFight1" : "UITitleDetailsPet"));
    m_lobby.mUIObject.Find("Places").SetActive(isOpen);
    for (int slot = 0; slot < PetManager::SlotCount; ++slot) {
        const engine::Ref<engine::Button>& button = m_places[static_cast<size_t>(slot)];
        const PetEnum id = pets->PetsUsedInChallenge[static_cast<size_t>(slot)];
        // A closed slot is treated as empty even if an id is stored for it. Of the three pictures
        // below exactly one is on: closed, blinking for an open place without a pet, or the pet.
        // With two places, slots 0 and 1 are open, slot 2 is closed but takes taps, and later ones
        // take none.
        const PetObj* const pet = slot < places ? pets->GetPetObj(id) : nullptr;
        const engine::Object object = button->Owner();
        object.Find("Closed").SetActive(slot >= places);
        object.Find("BlinkAnim").SetActive(slot < places && pet == nullptr);
        object.Find("PetTrans").SetActive(pet != nullptr);
        // The next place can be bought.
        button->SetTakesTaps(places > 0 && slot <= places);
        if (pet == nullptr) continue;
        object.Get<engine::Sprite>("PetTrans")->SetSprite("Block" + std::to_string(static_cast<int>(id)));
        object.Get<engine::Label>("Lv")->SetText(LevelOf(*pet));
    }
    // The pets may have changed while the panel is open, so its list is drawn again, too.
    if (m_lobby.PresentPanel() == Panel) ShowChoices();
}

// Starts from the pet that has the place now. ShowChoices may replace it by another candidate, and
// fills the list before the panel opens.
void PetChoice::ChooseFor(int slot) {
    if (!m_lobby.CanOpenPanel()) return;
    if (slot >= LocalUser::Current.ChallengeTakePetCount) return UIBuyPetPosition::BuyPosition(slot);
    m_place = slot;
    m_chosen = PetManager::Instance->PetsUsedInChallenge[static_cast<size_t>(slot)];
    ShowChoices();
    m_lobby.OpenPanel(Panel);
}

void PetChoice::ShowChoices() {
    PetManager& pets = *PetManager::Instance;
    std::vector<PetEnum> choices;
    for (const auto& [id, pet] : pets.MyPets)
        if (pet.petData->canUseInChallenge == PetData::TakesPlace) choices.push_back(id);
    // A candidate in the list is kept, so that a redraw doesn't lose the player's tap. Otherwise
    // the first pet without a place is taken, then the first of all, then None. With A, B and C to
    // choose from and A already along, an empty place starts with B.
    if (std::ranges::find(choices, m_chosen) == choices.end()) {
        // One who comes along already would leave this place empty.
        const auto stranger = std::ranges::find_if(
            choices, [&pets](PetEnum pet) { return pets.Places.GetUsedIndexInChallenge(pet) < 0; });
        m_chosen = stranger != choices.end() ? *stranger : choices.empty() ? PetEnum::None : choices.front();
    }
    m_lobby.GetChildComponent<engine::Label>("SkillContent")
        ->SetText(m_chosen == PetEnum::None ? Get("ChoosePetForFight")
                                            : pets.Skills.GetPetSkillDescription(m_chosen).current);
    // The list is copied into the callback, which so doesn't depend on this local vector.
    m_choices->Show(choices.size(), [this, choices](engine::Object button, size_t index) {
        if (const PetObj* const pet = PetManager::Instance->GetPetObj(choices[index])) ShowChoice(button, *pet);
    });
}

void PetChoice::ShowChoice(engine::Object button, const PetObj& pet) {
    const PetEnum id = pet.petData->id;
    const int color = static_cast<int>(pet.petData->collectColor);
    // Keeps the id and not the reference to the pet. The whole list is drawn again, since the mark
    // has to leave the row chosen before.
    button.Get<engine::Button>()->SetClick([this, id] {
        m_chosen = id;
        ShowChoices();
    });
    button.Find("Select").SetActive(id == m_chosen);
    button.Get<engine::Sprite>("Background")->SetSprite("Block" + std::to_string(static_cast<int>(id)));
    button.Find("Color").SetActive(color > 0);
    // With a color of 0 the picture is hidden and no sprite name is made for it.
    if (color > 0) button.Get<engine::Sprite>("Color")->SetSprite("GamePetCollect" + std::to_string(color));
    button.Get<engine::Label>("PetLevelTxt")->SetText(LevelOf(pet));
    const bool canGrow = PetManager::Instance->Shop.CanLevelUpByPetPoint(id);
    button.Find("LevelUp").SetActive(canGrow);
    const auto level = button.Get<engine::Button>("PetLevel");
    level->SetTakesTaps(canGrow);
    level->SetClick([id] {
        // The pet is set before the window pops up, so that it can open on this one.
        UIPetList::SetShowPet(id);
        UIWindowManager::Singleton->GetUIWindow<UIPetList>()->PopUp(true);
    });
}

// Does nothing unless the pets' panel is open. A pet that already has a place stays there and
// isn't entered twice: choosing the pet of slot 0 for slot 1 changes and saves nothing.
void PetChoice::Confirm() {
    PetManager& pets = *PetManager::Instance;
    if (m_lobby.PresentPanel() != Panel) return;
    m_lobby.ClosePanel();
    if (m_chosen != PetEnum::None && pets.Places.GetUsedIndexInChallenge(m_chosen) < 0) {
        pets.PetsUsedInChallenge[static_cast<size_t>(m_place)] = m_chosen;
        pets.Save();
    }
    Refresh();
}
