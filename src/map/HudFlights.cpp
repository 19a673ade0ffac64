#include "map/HudFlights.h"

#include "anim/AgileManager.h"
#include "core/GameAudio.h"
#include "engine/scene/Clip.h"
#include "engine/scene/ParticleSystem.h"
#include "ui/FlightEnd.h"

namespace {

constexpr float Interval = 0.05f;  // between two icons

engine::Vector3 Flat(const engine::Vector3& position) {
    return {position.x, position.y, 0};
}

}  // namespace

HudFlights::HudFlights(engine::Object hud)
    : Heart(hud.Get<engine::Sprite>("HeartBtn")),
      PetPoint(hud.Get<engine::Sprite>("PetPointIcon")),
      Gold(hud.Get<engine::Sprite>("StoreBtn")),
      m_flyBag(hud.Find("FlyBag")) {}

int HudFlights::IconCount(HudFlyEffect effect, int amount) {
    constexpr int Few = 100, Most = 20;
    if (effect == HudFlyEffect::Heart) return amount;
    if (amount <= Few) return amount / 2;
    return std::min(Most, amount / (effect == HudFlyEffect::Gold ? 10 : 2));
}

float HudFlights::FlyIcons(HudFlyEffect effect, const engine::Vector3& from, int amount) const {
    const engine::Ref<engine::Sprite>& target = effect == HudFlyEffect::Gold       ? Gold
                                                : effect == HudFlyEffect::PetPoint ? PetPoint
                                                                                   : Heart;
    float landed = 0;
    for (int i = 0; i < IconCount(effect, amount); ++i) {
        const auto flight = AgileManager::Mode1("ItemRewardFlyLeft");
        const float start = Interval * static_cast<float>(i);
        flight->Image(AgileAtlas::UIBoard, target->SpriteName())
            .Dely(start)
            .FromTo(Flat(from), Flat(target->Owner().Position()));
        landed = start + flight->GetDuration();
        flight->Play();
    }
    return landed;
}

float HudFlights::FlyPraise(const engine::Vector3& from) const {
    constexpr engine::Vector3 BesideIcon{15, 0, 0};
    const auto flight = AgileManager::Mode1("ItemRewardFlyLeft");
    flight->Image(AgileAtlas::UISingle, "AddPetPoint2")
        .FromTo(Flat(from), Flat(PetPoint->Owner().Position()) + BesideIcon);
    flight->Play();
    return flight->GetDuration();
}

void HudFlights::FlyItems(PurchasedItem item, const engine::Vector3& from, int count,
                          const engine::Call& landed) const {
    const FlightEnd end(landed);
    const bool isHeart = item == PurchasedItem::Item_InfiniteHeart;
    const engine::Vector3 target = isHeart ? Heart->Owner().Position() : m_flyBag.Position();
    for (int i = 0; i < count; ++i) {
        AgileManager::Mode1("ItemRewardFlyRight")
            ->Image(AgileAtlas::UISingle, NameOf(item))
            .FromTo(Flat(from), Flat(target))
            .Dely(Interval * static_cast<float>(i))
            .OnAllComplete(Tied([this, part = end.Part()] {
                Arrive();
                part();
            }))
            .Play();
    }
}

void HudFlights::Arrive() const {
    GameAudio::PlaySound("GetDiamond");
    m_flyBag.GetBelow<engine::ClipPlayer>()->Play();
    const auto sparks = m_flyBag.Get<engine::ParticleSystem>("ObtainItem");
    sparks->Owner().SetActive(true);
    sparks->Play();
}
