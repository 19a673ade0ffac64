// What becomes of the stored values when the player logs out. All are deleted but those that the device's next player
// shall find: what was bought and can be spent, the settings, and what the game knows of the device and of the
// operator. The key of such a value says so where it is declared:
//
//     static inline Stored<int> HeartCount{LogOut::Keeps("HeartCount"), 5};
//
// What marks something as paid belongs to the account: it waits until that comes back, or it would be paid again.
//
//     Stored<bool> UsedEndVideo{LogOut::KeepsForAccount("UsedEndVideo")};
//
// Whoever has played as a guest, and then logs in to an account that is new on the device, is still the same player.
// What he does for himself, such as the tasks of the day, he takes along. That something was paid, both accounts know
// from then on; what he can still take is in the new one alone.
//
//     Stored<bool> IsBoxOpened{LogOut::KeepsForPlayer("BoxOpened")};
//     Stored<int> CoinsInBox{LogOut::GoesWithPlayer("CoinsInBox")};
//
// A log-out must find it declared: as a variable that is there from the start, or in a manager.
#pragma once

#include <string>

class LogOut {
public:
    // Each answers the key. Those with "All" stand for every key that begins so, unless a longer name says otherwise.
    static std::string Keeps(const std::string& key);
    static std::string KeepsAll(const std::string& beginning);
    static std::string KeepsForAccount(const std::string& key);
    static std::string KeepsForPlayer(const std::string& key);
    static std::string KeepsAllForPlayer(const std::string& beginning);
    static std::string GoesWithPlayer(const std::string& key);

    // As declared, in the order from above; nobody keeps what isn't.
    enum class Keeper { Nobody, Device, Account, Player, NewAccount };
    static Keeper KeeperOf(const std::string& key);
};
