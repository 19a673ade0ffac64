// Finds out whether there is a network: it asks a few well-known web sites, or the back end where the title names none,
// and the first that answers proves it. From then on the back end and the ads can begin.
#pragma once

#include "engine/base/Life.h"

class NetworkProbe : public engine::Living {
public:
    // Asks all sites at once. It may run several times.
    void TryToLogin();

private:
    // Once in a run, however many sites answer.
    void StartConnectGameServer();

    bool m_startToConnect = false;
};
