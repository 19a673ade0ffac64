// What flies to the heads-up display: coins, pet points and hearts to their counters, items into the bag.
#pragma once

#include "engine/scene/Sprite.h"
#include "leveldata/GameRewards.h"
#include "ui/HudManager.h"

class HudFlights : public engine::Living {
public:
    explicit HudFlights(engine::Object hud);

    // So many icons as stand for that amount. Answers the seconds until the last one has landed, 0 where none flies.
    float FlyIcons(HudFlyEffect effect, const engine::Vector3& from, int amount) const;
    // The picture for having liked somebody. Answers its flight time.
    float FlyPraise(const engine::Vector3& from) const;
    // The items fly one after the other; the action runs when the last one has landed.
    void FlyItems(PurchasedItem item, const engine::Vector3& from, int count, const engine::Call& landed) const;

    // 100 coins fly as 50 icons, but 101 as 10.
    static int IconCount(HudFlyEffect effect, int amount);

private:
    void Arrive() const;

    engine::Ref<engine::Sprite> Heart, PetPoint, Gold;
    engine::Object m_flyBag;
};
