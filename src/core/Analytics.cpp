/*
 * Writes event parameters as text and finds out whether a real service has replaced one of the
 * silent defaults.
 */
#include "core/Analytics.h"

#include <typeinfo>

#include "core/TypeExtend.h"

namespace {

template <typename Service>
bool IsReal(const std::unique_ptr<Service>& service) {
    // Through a reference, typeid gives the type of the object itself, so only a derived service
    // differs. The pointer must not be null.
    const Service& present = *service;
    return typeid(present) != typeid(Service);
}

}  // namespace

std::string AppAnalytics::Parameter::Text() const {
    if (const std::string* text = std::get_if<std::string>(&Value)) return *text;
    if (const int64_t* whole = std::get_if<int64_t>(&Value)) return std::to_string(*whole);
    return TypeExtend::ToString(static_cast<float>(std::get<double>(Value)));
}

bool Analytics::IsHeard() {
    return IsReal(Events) || IsReal(App) || IsReal(Engine) || IsReal(Social) || IsReal(Installs);
}
