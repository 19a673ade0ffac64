// How the screen behind a pop-up looks, on the map and in a level: which counters of the heads-up display stay, and
// whether the picture blurs and dims. One table knows every window that wants something of its own.
#pragma once

#include <string_view>

class ModalWindow;

class PopUpLook {
public:
    enum class Screen { Map, Level };

    // Before the state shows or hides the window: what waited for it to come or go no longer does.
    static void ForgetShowAction(ModalWindow& window);
    static void ForgetHideAction(ModalWindow& window);

    // `isFocused` draws the map closer.
    static void Show(std::string_view window, Screen screen, bool isFocused);
    // The pop-up closes.
    static void Clear();
};
