// A player with windows.
#pragma once

#include "economy/PlayerFixture.h"
#include "engine/scene/Button.h"
#include "engine/scene/Label.h"
#include "ui/WindowFixture.h"

// The windows are the first base, so they are built before the profile and outlive it.
class ShopWindowTest : public TestWindows, public PlayerFixture {
protected:
    void SetUp() override {
        // Switched off so that the items are loaded when SetUp returns.
        GameEnviroment::Instance().EnableAsyncOperation = false;
        CapsConfig::LoadItems();
        GameEnviroment::Instance().EnableAsyncOperation = true;
    }

    template <typename T>
    T& Window() {
        return *Windows->GetUIWindow<T>();
    }
    template <typename T>
    void Tap(const char* button) {
        // Clicks at once, without waiting for the window to come in.
        Window<T>().template GetChildComponent<engine::Button>(button)->Click();
    }
    template <typename T>
    std::string TextOf(const char* label) {
        return Window<T>().template GetChildComponent<engine::Label>(label)->Text();
    }
    template <typename T>
    bool IsSeen(const char* object) {
        // Something inside a hidden parent counts as unseen, even if it is active itself.
        return Window<T>().mUIObject.Find(object).IsActiveInHierarchy();
    }
    static void SetCoins(int coins) { LocalUser::Current.Coins = coins; }
};
