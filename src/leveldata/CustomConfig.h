// Numbers and names of the game that its configuration may change, and the version numbers of every title.
#pragma once

#include <string>
#include <vector>

#include "leveldata/GameRewards.h"

class ConfigOperator;

class CustomConfig {
public:
    // The lucky draw's wheel.
    static inline float LukyDrawStartSpeed = 800;
    static inline float LuckyDrawAccelerate = -80;
    static inline int DrawCoin = 70;

    // Finished stages from which a feature is offered.
    static inline int OpenLuckyDrawStage = 25;
    static inline int OpenGiftStage = 0;
    static inline int OpenFailWatchVideoStage = 0;

    // Coins of the coin packs, and what a purchase adds to them; by pay index - 1.
    static inline std::vector<int> CoinBase;
    static inline std::vector<int> CoinExtra;

    static inline std::string BeeEatEffect = "MilkPotbrokenEffect";
    static inline std::vector<GameRewards> GuideRewards;

    // Takes its part of the game configuration: a missing number becomes 0.
    static void Init(const ConfigOperator& config);
    // Puts the title's version numbers into the build settings. It prepares a build; the running game doesn't call it.
    static void InitVersionCode();
};
