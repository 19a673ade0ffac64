// While it is enabled, nothing on its object and below it takes a touch, whatever is added meanwhile.
#pragma once

#include "engine/scene/Component.h"

namespace engine {

class TouchLock : public Component {};

}  // namespace engine
