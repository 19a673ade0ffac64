// The collect targets in the head of a level: a picture each, what is still missing, and a tick once nothing is. In
// some titles the board that they are on is a bottle, which swings when something drops in.
#pragma once

#include <array>
#include <string_view>

#include "engine/scene/Label.h"
#include "engine/scene/Panel.h"
#include "engine/scene/Sprite.h"
#include "ui/NumberDrawer.h"

class CollectBoard {
public:
    // What differs between the two heads.
    struct Ways {
        std::string_view Appears;  // the animation of a target that has flown in
        bool GlowsWithEachNut;     // or with the last one alone
        bool Swings;
    };

    CollectBoard(engine::Object head, Ways ways);

    // For a new level: nothing is collected.
    void Reset();
    // Shows the targets of the loaded level. They come later, by ShowTarget, where the intro still runs.
    void Show(bool isIntro);
    void RefreshTarget();
    void ShowTarget(int slot) const;
    // One more piece has arrived.
    void Collect(int slot);
    engine::Vector3 PlaceOf(int slot) const { return m_slots.at(slot).icon->Owner().Position(); }

    // A push to the bottle, in degrees per second.
    void AddBottleImpact(float impact);
    // Once a frame.
    void Swing();
    // Above the mask of a tutorial, or back.
    void SetHighLight(bool bHighLight);

    engine::Object Board() const { return m_collectBoard; }

private:
    struct Slot {
        engine::Ref<NumberDrawer> count;
        engine::Ref<engine::Sprite> icon;
        engine::Object state;     // the tick
        engine::Object feedback;  // flashes when a piece arrives
    };

    static int Wanted(int slot);
    void PlayCollectAnim(const Slot& slot) const;
    void Finish(const Slot& slot) const;

    Ways m_ways;
    engine::Object m_collectBoard;
    std::array<Slot, 4> m_slots;
    std::array<int, 4> m_collectCountToShow{};
    bool m_isHighLit = false;
    float m_bottleRotZ = 0;      // degrees
    float m_bottleRotSpeed = 0;  // degrees per second
};
