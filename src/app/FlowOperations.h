// The application's part in the ways between the screens.
#pragma once

#include "core/ScreenFlow.h"

class FlowOperations : public ScreenFlow {
public:
    bool HasLevel() const override;
    bool IsComicVisible() const override;
};
