// Checks for developers, which play moves out on a board of their own and log what they find: a swap that would have
// won, a cascade that ends otherwise than forecast, a seed that brings a good board. They change nothing on the live
// board but, where they search for a better one, its seed.
#pragma once

#include "board/AIBlockArea.h"

class LevelClock;

class DeveloperChecks {
public:
    DeveloperChecks(GameArea& board, const LevelClock& clock);

    // Looks for a swap that would have met all targets.
    void AICheckFUUU();
    // Forecasts what the cascade that has just begun will leave.
    void AITest();
    // The cascade is over: compares the board with the forecast, if there is one.
    void CompareWithForecast();
    void ForgetForecast() { AIResultCode = 0; }
    // Where the build asks for it, gives the live board the seed that brings most of what the level still lacks.
    void AICalc();

private:
    // Whether the swap, which the live board holds already, would meet all targets.
    bool AICheckFUUU(Position curPos, Position targetPos);
    bool Settles();

    GameArea& m_blockArea;
    const LevelClock& m_clock;
    AIBlockArea m_aiBlockArea;
    int AIResultCode = 0;  // what the end of the running cascade should look like; 0 for no forecast
};
