// The pets that the player has taken into the challenge, in the head of its levels: what each collects, how strong it
// is, and what it does, told in a bubble. A pet that is strong enough throws its booster down to the bar.
#pragma once

#include <array>
#include <string>

#include "core/PurchasedItem.h"
#include "core/PuzzleEnums.h"
#include "engine/base/Life.h"
#include "engine/scene/Button.h"
#include "engine/scene/Clip.h"
#include "engine/scene/Sprite.h"
#include "engine/scene/Tween.h"

class UIWindow;

class ChallengePets : public engine::Living {
public:
    explicit ChallengePets(UIWindow& head);

    void Show() const;
    // A run begins: no pet has any power.
    void ClearPetProgress() const;
    // One unit of power for the pet of a colour has arrived.
    void TakePower(TBlockColor color);
    void RefreshPetCollectPorgress(PurchasedItem lent) const;
    engine::Vector3 PlaceOf(TBlockColor color) const;

    // The joke pet brings two moves into the first levels of a run, as many as its own level says.
    void PlayAddPetJokeStepAnim(const engine::Vector3& counter) const;

    // False where none was open.
    bool HideTip();

private:
    struct Slot {
        engine::Ref<engine::Button> pet;
        engine::Ref<engine::ClipPlayer> taking;
        engine::Ref<engine::Sprite> progress, collects;
    };

    void ShowTip(int slot, const std::string& what, const std::string& more);
    void RefreshProgress(int slot) const;
    void FlyItemAnim(int slot) const;

    std::array<Slot, 3> m_slots;
    engine::Ref<engine::TweenScale> m_tipScale;
    bool m_isPopTip = false;
};
