// Listens to the log on the screen and does nothing with it.
#pragma once

#include <string>

#include "engine/base/Log.h"
#include "engine/scene/Component.h"

class AppOutLog : public engine::Component {
public:
    void HandleLog(const std::string& text, const std::string& stackTrace, engine::Log::Level type) {}
};
