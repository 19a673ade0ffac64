// Greets a player who has been away for five days or more. The longer it was, the more there is.
#pragma once

#include "ui/UIWindow.h"

class UIWelcomeBack : public UIWindow {
public:
    // The first log-in of a day. The window waits for the map, if the player was away long enough, now or before he was
    // greeted last.
    static void Offer(int daysAway);

    void OnCreate() override;
    void OnOpen() override;
    bool OnBackKey() override;

private:
    struct Gifts;
    struct Greeting;

    static const Greeting* GreetingAfter(int days);
    void Give(const Gifts& gifts);
};
