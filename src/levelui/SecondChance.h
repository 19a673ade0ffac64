// What may hold back a player who gives a lost level up: one window at most, which tells what else would be lost. Where
// none fits, the level ends.
#pragma once

class UIGameEnd;

struct SecondChance {
    static void Ask(UIGameEnd& offer);
};
