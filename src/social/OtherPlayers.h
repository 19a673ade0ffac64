// Looks up other players on the back end. What one has shown is good for a minute.
#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>

#include "cloud/CloudGameUser.h"
#include "core/Freshness.h"
#include "engine/base/Life.h"

class OtherPlayers : public engine::Living {
public:
    static inline OtherPlayers* Instance = nullptr;
    OtherPlayers();
    ~OtherPlayers();

    using Player = std::shared_ptr<CloudGameUser>;
    // Null where there is no such player, or no answer.
    using Found = engine::Callback<void(const Player& player)>;

    // With `whole`, also his friends and his public record. What a friend has reached since comes into the list of
    // friends, too.
    void GetOtherUserInfo(const std::string& userId, bool whole, const Found& found);
    // By the number that players tell each other.
    void GetOtherUserInfo(int numberId, const Found& found);

private:
    void Fetch(const Player& player, const Found& found);
    void LoadWhole(const Player& player, const Found& found);
    static void RefreshFriend(CloudGameUser& player);

    // Null for who hasn't been seen lately, or not as a whole.
    Player Known(const std::string& userId, bool whole) const;

    struct Seen {
        Player Record;
        Freshness Fresh;
        bool IsWhole = false;
    };
    std::map<std::string, Seen> m_otherUserMap;
};
