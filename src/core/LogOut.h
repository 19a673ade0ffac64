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
// A log-out must find it declared: as a variable that is there from the start, or in a manager.
#pragma once

#include <string>

class LogOut {
public:
    // Answers the key.
    static std::string Keeps(const std::string& key);
    // The same for all keys that begin so.
    static std::string KeepsAll(const std::string& beginning);
    static std::string KeepsForAccount(const std::string& key);
    static std::string KeepsAllForAccount(const std::string& beginning);

    static bool Deletes(const std::string& key);
    static bool IsOfAccount(const std::string& key);
};
