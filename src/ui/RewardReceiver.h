// Whoever gives the player rewards, for rooms below the economy.
#pragma once

#include <string>

#include "engine/base/Role.h"
#include "leveldata/GameRewards.h"

class RewardReceiver : public engine::Role<RewardReceiver> {
public:
    virtual void Grant(const GameRewards& rewards, const std::string& source) {}
};
