/*
 * Shows the three pets taken into a challenge, with their charge and their tip bubble. Nothing
 * about the pets is stored here: each call looks them up by slot or by colour in PetManager, and a
 * slot of -1 means that no pet fits. Collected colours come in through TakePower, which throws a
 * booster to the bar when the pet is charged and then redraws its progress. The tip shares one
 * bubble among all slots.
 */
#include "levelui/ChallengePets.h"

#include "anim/AgileManager.h"
#include "engine/scene/Label.h"
#include "engine/scene/Localization.h"
#include "levelui/UIGameBottom.h"
#include "play/ChallengeRun.h"
#include "play/GameLogic.h"
#include "rewards/PetManager.h"
#include "ui/PartName.h"
#include "ui/UIWindowManager.h"

namespace {

using engine::Localization::Get;

// Null without a manager, so callers that can meet an empty slot have to test the result.
PetObj* PetIn(int slot) {
    PetManager* pets = PetManager::Instance;
    return pets == nullptr ? nullptr : pets->GetPetObj(pets->PetsUsedInChallenge[static_cast<size_t>(slot)]);
}

int SlotOf(const PetObj* pet) {
    // A pet that isn't null came from the manager, so the manager needs no test of its own here.
    return pet == nullptr ? -1 : PetManager::Instance->Places.GetUsedIndexInChallenge(pet->petData->id);
}
int SlotOf(TBlockColor color) {
    return PetManager::Instance == nullptr ? -1 : SlotOf(PetManager::Instance->Power.GetInGamePetByColor(color));
}

// The joke pet works in as many levels of a run as it has levels itself.
bool IsJokeOver(const PetObj& pet) {
    // A joke pet of level 3 works at progress 0, 1 and 2, and is over from 3 on.
    return pet.petData->id == PetEnum::Pet_Joke && pet.level <= ChallengeRun::Current().CurrChallengeProgress;
}

}  // namespace

ChallengePets::ChallengePets(UIWindow& head) : m_tipScale(head.GetChildComponent<engine::TweenScale>("UITip")) {
    for (int i = 0; i < 3; ++i) {
        const auto pet = head.AddButtonClick(PartName("PetImg", i), [this, i] {
            // Looked up at the click and not when the button is set up, because the pet in the
            // slot may have changed since.
            const PetObj* shown = PetIn(i);
            if (shown == nullptr) return;
            ShowTip(i, PetManager::Instance->Skills.GetPetSkillDescription(shown->petData->id).current,
                    PetManager::Instance->Power.GetCurrentCollectPowerStr(i));
        });
        m_slots[i] = {pet, pet->Owner().Get<engine::ClipPlayer>(),
                      head.GetChildComponent<engine::Sprite>(PartName("Progress", i)),
                      head.GetChildComponent<engine::Sprite>(PartName("CollectImg", i))};
        head.AddButtonClick(PartName("PetSlot", i), [this, i] { ShowTip(i, Get("UIPetSlot"), Get("UIPetSlotIntro")); });
    }
    head.AddButtonClick("UITip", [this] { HideTip(); });
    ClearPetProgress();
}

void ChallengePets::Show() const {
    for (int i = 0; i < 3; ++i) {
        const Slot& slot = m_slots[i];
        const PetObj* pet = PetIn(i);
        slot.pet->Owner().Parent().SetActive(pet != nullptr);
        // The outer object is the place itself. It also shows when empty, as long as the player
        // has that many places, while the inner one needs a pet.
        slot.pet->Owner().Parent().Parent().SetActive(pet != nullptr || i < PetPlaces::PlacesInChallenge());
        if (pet == nullptr) continue;
        const std::string color = std::to_string(ToNumber(pet->petData->collectColor));
        const bool collects = pet->petData->type == PetType::PetType_UseInCampaign;
        slot.pet->SetSprites("Block" + std::to_string(static_cast<int>(pet->petData->id)));
        // A joke pet that is over keeps its place but is switched off as a button.
        slot.pet->SetEnabled(!IsJokeOver(*pet));
        slot.collects->Owner().SetActive(collects);
        slot.progress->Owner().SetActive(collects);
        // Pets of other types have no charge, so the colour sprites below would have nothing to
        // show.
        if (!collects) continue;
        slot.collects->SetSprite("GamePetCollect" + color);
        slot.progress->SetSprite("ChargeBar" + color);
    }
}

void ChallengePets::ClearPetProgress() const {
    // Empties the bars only; the power that a pet has collected is not touched.
    for (const Slot& slot : m_slots) slot.progress->FillAmount = 0;
}

void ChallengePets::TakePower(TBlockColor color) {
    const int slot = SlotOf(color);
    // No pet in the challenge takes this colour.
    if (slot < 0) return;
    FlyItemAnim(slot);
    RefreshProgress(slot);
    m_slots[slot].taking->Play();
}

void ChallengePets::RefreshProgress(int slot) const {
    // The slot must hold a pet, which the callers make sure of by getting it from SlotOf.
    const PetObj& pet = *PetIn(slot);
    const float need = static_cast<float>(PetManager::Instance->Power.GetNeedPower(pet));
    // Power beyond the need doesn't overfill the bar: 15 of 20 gives 0.75, and 30 of 20 gives 1.
    m_slots[slot].progress->FillAmount = std::min(static_cast<float>(pet.collectPower) / need, 1.0f);
}

void ChallengePets::RefreshPetCollectPorgress(PurchasedItem lent) const {
    // Finds the pet that lends this booster. If it isn't in the challenge, no bar changes.
    const int slot = SlotOf(PetManager::Instance->Power.GetPetByItem(lent));
    if (slot >= 0) RefreshProgress(slot);
}

engine::Vector3 ChallengePets::PlaceOf(TBlockColor color) const {
    // Falls back to the first slot when no pet takes the colour, so the caller gets a usable
    // position in any case.
    return m_slots[std::max(SlotOf(color), 0)].pet->Owner().Position();
}

// Throws the booster of a pet that has just become strong enough.
void ChallengePets::FlyItemAnim(int slot) const {
    constexpr engine::Vector2 Size{90, 90};
    PetObj& pet = *PetIn(slot);
    // The order matters: the flag is set only once the power is enough. If it was set before, the
    // booster has already been thrown, and further pieces of the colour don't throw it again.
    if (pet.collectPower < PetManager::Instance->Power.GetNeedPower(pet) || std::exchange(pet.waitingToUseItem, true))
        return;
    auto* bar = UIWindowManager::Singleton->GetUIWindow<UIGameBottom>();
    const PurchasedItem item = PetManager::Instance->Power.GetItemByPet(pet.petData->id);
    const engine::Object target = bar->GetItemTransByItem(item);
    // The bar has no button for this booster, so nothing flies. The pet still counts as waiting.
    if (!target) return;
    AgileManager::Mode1("stepanim")
        ->Image(AgileAtlas::UISingle, NameOf(item), Size)
        .Camera(AgileManager::UIType::Game)
        .FromTo(m_slots[slot].pet->Owner().Position(), target.Position())
        .OnAllComplete(bar->Tied([bar] { bar->UpdateItemButtons(); }))
        .Play();
}

void ChallengePets::PlayAddPetJokeStepAnim(const engine::Vector3& counter) const {
    constexpr engine::Vector2 Size{90, 90};
    constexpr int Steps = 2;
    const PetObj* joke = PetManager::Instance == nullptr ? nullptr : PetManager::Instance->GetPetObj(PetEnum::Pet_Joke);
    const int slot = SlotOf(joke);
    // A null pet gives slot -1, so this test has to come before the pet is read.
    if (slot < 0 || IsJokeOver(*joke)) return;
    AgileManager::Mode1("MoveToPiggy")
        ->Object()
        .Camera(AgileManager::UIType::Game)
        .Merge("ItemToPiggy", AgileAtlas::UISingle, "JokeAddStep", Size)
        .FromTo(m_slots[slot].pet->Owner().Position(), counter)
        .OnAllComplete(Tied([] {
            // The steps are added when the animation arrives, so the counter changes at the moment
            // it is reached. The counter is then set from the new limit.
            GameLogic& logic = *GameLogic::Singleton;
            logic.AddStep(Steps);
            logic.Head().OnChangeStep(logic.PlayingStageData.StepLimit);
        }))
        .Play();
}

void ChallengePets::ShowTip(int slot, const std::string& what, const std::string& more) {
    constexpr float Below = 100;
    const engine::Object bubble = m_tipScale->Owner();
    // The bubble and the pet have different parents, so the pet's position is converted to the
    // bubble's coordinates before the bubble is set 100 below it.
    const engine::Vector3 place = bubble.Parent().ToLocal(m_slots[slot].pet->Owner().Position());
    bubble.SetActive(true);
    bubble.SetLocalPosition({place.x, place.y - Below, place.z});
    bubble.Get<engine::Label>("TipContent1")->SetText(what);
    bubble.Get<engine::Label>("TipContent2")->SetText(more);
    // Removes the callback that HideTip set, which would switch the bubble off at the end of its
    // opening.
    m_tipScale->ClearFinished();
    m_tipScale->Restart();
    m_isPopTip = true;
}

bool ChallengePets::HideTip() {
    // Tells the caller whether a tip was open. A second call answers false and doesn't play the
    // closing again.
    if (!std::exchange(m_isPopTip, false)) return false;
    m_tipScale->SetFinished([bubble = m_tipScale->Owner()] { bubble.SetActive(false); });
    m_tipScale->PlayReverse();
    return true;
}
