// Finds out whether there is a network: it asks a few well-known web sites, or the back end where the title names none,
// and the first that answers proves it. From then on the back end and the ads can begin, and a log-in that has failed
// goes on.
#pragma once

#include "engine/base/Life.h"

class NetworkProbe : public engine::Living {
public:
    // Asks all sites at once. To be called whenever the player may have come to a place with a network.
    void TryToLogin();

private:
    // Once in a run, however many sites answer.
    void StartConnectGameServer();

    bool m_startToConnect = false;
};
