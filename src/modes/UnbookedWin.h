// A won level whose end bonus still plays. It is stored, so that a game which ends meanwhile doesn't lose it: the next
// start takes it, and books it before anything is shown.
#pragma once

#include <optional>

#include "play/LevelListener.h"
#include "play/LevelResult.h"

class UnbookedWin : public LevelListener {
public:
    void OnTargetsMet() override;

    // The win is booked, or came to nothing.
    static void Forget();
    // The one that an earlier run has left behind; its level is the chosen one then.
    static std::optional<LevelResult> Take();
};
