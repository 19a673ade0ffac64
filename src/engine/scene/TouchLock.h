// While it is closed, no touch goes to anything on its object and below it, whatever is added meanwhile, nor past them
// to what lies behind. Only what has been opened since is touched all the same.
#pragma once

#include "engine/scene/Component.h"

namespace engine {

class TouchLock : public Component {
public:
    void Close() { Turn(true); }
    void Open() { Turn(false); }
    // All turns of all locks are counted: whichever was turned later has the higher number.
    int LastTurn() const { return m_lastTurn; }

private:
    void Turn(bool closed) {
        m_lastTurn = NextTurn();
        SetEnabled(closed);
    }
    static int NextTurn() {
        static int turns = 0;
        return ++turns;
    }

    int m_lastTurn = NextTurn();
};

}  // namespace engine
