// The headers that the maker's own back end wants.
#pragma once

#include "cloud/IServerHead.h"

class HestorHead : public IServerHead {
protected:
    void Write(Kind kind, Request& request, const Values& values) const override;
};
