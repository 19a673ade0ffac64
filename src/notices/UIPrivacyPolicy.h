// Asks the player to agree, and shows what to: on the map to what ads do with his data, and by itself, before the first
// level, to the title's terms of use. Whoever leaves it without an answer is asked again another time.
#pragma once

#include "core/LogOut.h"
#include "core/Stored.h"
#include "ui/UIWindow.h"

class UIPrivacyPolicy : public UIWindow {
public:
    static inline Stored<bool> AreTermsAccepted{LogOut::Keeps("KEY_ShowPrivacyPolicy")};

    void OnCreate() override;
    void OnPreShow() override;
    bool IsOver() override;

private:
    void Accept();
    // A button for each address that can be shown.
    void ShowLink(const char* button, const std::string& address);

    bool isGdpr = false;  // it is about the ads
};
