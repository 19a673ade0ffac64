// The back end that runs beside the game, for a title that names no other. The game holds the socket that it answers
// at: so requests can be sent before it has started, and one that died is started again where it was. It ends with the
// game, however that ends.
#pragma once

#include <string>

class LocalServer {
public:
    // Starts it where it doesn't run yet. Its data lie in the profile, and it keeps its address from run to run, since
    // records hold addresses of pictures.
    static std::string Address();
    static bool IsAt(const std::string& address);
    // Ends it. Waits until it has.
    static void Stop();

    // With every request comes the game's time.
    static constexpr const char* ClockHeader = "game-clock";
};
