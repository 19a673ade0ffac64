// What the timed events pay: granted in one step, seen to arrive in another, so that nothing is lost when the game ends
// in between. A window that shows such a list has a slot for each of its entries: "Item1", "Item2" and so on, made of
// Parts/EventReward.xml, in a grid named "Table".
//
//     EventRewards::Show(mUIObject, rewards);
//     RewardGranter::Grant(rewards, "Chasing");
//     EventRewards::Fly(mUIObject, rewards, Tied([this] { Close(); }));
#pragma once

#include "engine/base/Life.h"
#include "engine/scene/Object.h"
#include "leveldata/GameRewards.h"

struct EventRewards {
    // Fills the window's slots and hides those that are left over.
    static void Show(engine::Object window, const GameRewards& rewards);
    // Flies what has been granted from the slots to the heads-up display. The action runs once, when all has landed,
    // and also where the list is empty.
    static void Fly(engine::Object window, const GameRewards& rewards, engine::Call landed);
};
