// Offers the subscription, with its terms.
#pragma once

#include "ui/UIWindow.h"

class UISubscribe : public UIWindow {
public:
    void OnCreate() override;
    void OnShow() override;
    void OnRecordChanged() override { OnShow(); }

private:
    void OnSubscribe();

    bool clickSubscribe = false;  // the button acts once an opening
};
