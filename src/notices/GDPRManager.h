// Whether the player lives in the European Union, where he decides in the settings what becomes of his data. Two
// outside services tell his country; a title that names none asks nobody.
#pragma once

#include <string>

#include "core/LogOut.h"
#include "core/Stored.h"
#include "engine/base/Role.h"

// The phone's own record of what the player has decided, which other programs of the maker read. A phone's build takes
// this role.
class ConsentRecord : public engine::Role<ConsentRecord> {
public:
    virtual void SetOpenGDPR(bool /*agrees*/) {}
    // Shows the page on which the player decides.
    virtual void SetOpenGDPR(const std::string& /*page*/) {}
};

class GDPRManager {
public:
    static bool IsEuropn();
    // Looks the player's country up, until it has once been found to be in the Union. A look-up that fails changes
    // nothing, and isn't repeated.
    static void CheckUserIsEuropn();

    static inline Stored<bool> UseGDPR{LogOut::Keeps("UseGDPR")};  // what he has decided
    static void SetGDPR(bool agrees) {
        UseGDPR = agrees;
        ConsentRecord::Current().SetOpenGDPR(agrees);
    }
    static void ShowGDPR_Setting(const std::string& page) { ConsentRecord::Current().SetOpenGDPR(page); }
};
