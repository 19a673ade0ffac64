// Picks the one who writes a request's headers, by the back end that the request goes to.
#pragma once

#include "cloud/IServerHead.h"

class HeadLoader : public IServerHead {
public:
    static const HeadLoader& Instance();
    // None where the game has no back end.
    static const IServerHead* GetHeader(const HeadParameters& parameters);

protected:
    // Throws without a back end, so that nothing is sent.
    void Write(Kind kind, Request& request, const Values& values) const override;
};
