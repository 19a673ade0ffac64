// The headers that the first kind of back end wants.
#pragma once

#include "cloud/IServerHead.h"

class KiiHead : public IServerHead {
protected:
    void Write(Kind kind, Request& request, const Values& values) const override;
};
