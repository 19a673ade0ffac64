#include "rewards/UIUnlockPet.h"

#include "core/LoginState.h"
#include "engine/scene/Label.h"
#include "engine/scene/Localization.h"
#include "engine/scene/Sprite.h"
#include "map/MapRoles.h"
#include "map/MapWindows.h"
#include "profile/LocalUser.h"
#include "rewards/ArchivementManager.h"
#include "rewards/PetManager.h"

const PetData* UIUnlockPet::NewestPet() {
    const PetData* newest = nullptr;
    for (const PetData& pet : PetManager::Instance->PetsList) {
        const bool isReached = pet.openStage <= LocalUser::Current.FinishedStageCount;
        if (isReached && (newest == nullptr || pet.openStage > newest->openStage)) newest = &pet;
    }
    return newest;
}

void UIUnlockPet::Offer() {
    if (!ChallengeOffer::Current().Exists() || PetManager::Instance == nullptr) return;
    const PetData* pet = NewestPet();
    if (pet != nullptr && PetManager::Instance->GetPetObj(pet->id) == nullptr)
        MapWindows::Remind("UIUnlockPet", MapWindows::OfferSlot);
}

void UIUnlockPet::OnCreate() {
    UIWindow::OnCreate();
    AddButtonClick("OKBtn", [this] { Close(); });
    AddButtonClick("CancelBtn", [this] { Close(); });
}

void UIUnlockPet::OnOpen() {
    constexpr float Large = 1, Small = 0.8f;
    UIWindow::OnOpen();
    const bool hadGoat = PetManager::Instance->MyPets.Contains(PetEnum::Pet_Goat);
    PetManager::Instance->UnlockNormalPet();
    if (!hadGoat && PetManager::Instance->MyPets.Contains(PetEnum::Pet_Goat))
        ChallengeOffer::Current().RefreshTickets();
    const PetData* const pet = NewestPet();
    m_pet = pet == nullptr ? PetEnum::None : pet->id;
    if (pet == nullptr) return;
    using engine::Localization::Get;
    const PetSkills& skills = PetManager::Instance->Skills;
    const int from = skills.HelpsFrom(m_pet);
    GetChildComponent<engine::Label>("MessageLabel")
        ->SetText(from > 0 ? Get("PetUnlock", {std::to_string(from)}) : skills.GetPetSkillDescription(m_pet).current);
    GetChildComponent<engine::Label>("PetLevel")->SetText(Get("PetUnlockLevel", {"1", pet->name}));
    const auto picture = GetChildComponent<engine::Sprite>("UnlockitemImg");
    picture->SetSprite("BlockBig" + std::to_string(static_cast<int>(m_pet)));
    const bool isLarge = m_pet == PetEnum::Pet_Bear || m_pet == PetEnum::Pet_Pirate;
    picture->Owner().SetLocalScale(isLarge ? Small : Large);
}

void UIUnlockPet::OnCloseWindow() {
    UIWindow::OnCloseWindow();
    ArchivementManager::RefreshArchivement();
    const bool bringsChallenge = m_pet == PetEnum::Pet_Goat;
    if (bringsChallenge && ChallengeOffer::Current().HasOpenChallenge()) LoginState::Instance->PopChallengeListUI();
}
