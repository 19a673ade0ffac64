// The button of a feature at the side of the map. The feature's room says what is on it, under the name of the button's
// object in the heads-up display; the display has it in its place and order, lets it pulse, and counts its time down:
//
//     SideBoard::Of("PiggyBoard") = {
//         .IsShown = Tied([this] { return IsPiggyOpen; }),
//         .TimeLeft = Tied([this] { return GetCountDown(); }),
//         .OnTap = Tied([] { UIWindowManager::Singleton->GetUIWindow<UIPiggyInfo>()->PopUp(false); }),
//     };
//
// A board that nobody fills stays hidden.
#pragma once

#include <map>
#include <string>

#include "engine/base/DateTime.h"
#include "engine/base/Life.h"

struct SideBoard {
    engine::Callback<bool()> IsShown{};
    engine::Callback<int()> Badge{};                  // the number on it, where above 0
    engine::Callback<bool()> IsCollectable{};         // something can be taken: it has a mark, and may pulse
    engine::Callback<bool()> TakeNews{};              // asked as the buttons come in: it may pulse this once
    engine::Callback<engine::TimeSpan()> TimeLeft{};  // counted down while above zero
    int DaysAsHours = 3;                              // the last ones; before, whole days are counted
    engine::Callback<std::string()> Text{};           // its caption, where it changes
    engine::Callback<std::string()> Icon{};           // its picture or player's head, where it changes
    engine::Call OnTap{};

    static SideBoard& Of(const std::string& object) { return All()[object]; }
    // All that were filled, by the names of their objects.
    static std::map<std::string, SideBoard>& All() {
        static std::map<std::string, SideBoard> boards;
        return boards;
    }

    // The answer of one of them; an empty one where nobody answers.
    template <typename Answer>
    static Answer Ask(const engine::Callback<Answer()>& question) {
        return question ? question() : Answer{};
    }
};
