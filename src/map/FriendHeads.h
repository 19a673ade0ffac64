// The heads of friends that stand on the stages that they have reached, up to nine on each.
#pragma once

#include <map>
#include <vector>

#include "engine/scene/Object.h"
#include "map/MapRoles.h"

class FriendHeads : public engine::Living {
public:
    static constexpr int Most = 9;
    static constexpr const char* Prefix = "SocialHead";  // of their objects' names, before the number

    // The group that all others are copies of.
    explicit FriendHeads(engine::Object original) : m_socialHeadItem(original) {}

    // Another area begins.
    void Clear(engine::Object area);
    // The friends of that stage, whose button is there. Nobody stands where the player does.
    void Refresh(int stage, engine::Object button);

    // A tap: a notice tells who it is. With the first head of a group, the others come out from behind it for a while.
    void OnTap(engine::Object head) const;

private:
    struct Group {
        engine::Object Heads;
        std::vector<MapFriend> Friends;
    };
    void ShowHead(engine::Object head, const MapFriend& who) const;
    static void Spread(engine::Object group, bool isSpread);
    const MapFriend* FriendAt(engine::Object head) const;

    engine::Object m_socialHeadItem, m_area;
    std::map<int, Group> m_SocialHeadsMap;
};
