// Sums what is gained and spent, by where it comes from or goes, until the sums are reported to analytics. Every kind
// of resource has one.
#pragma once

#include <functional>
#include <optional>
#include <string>

#include "core/GA.h"
#include "engine/base/OrderedMap.h"

class ResourceTally {
public:
    // How the events call the resource.
    struct Names {
        std::string Currency;
        std::string ItemId;
        bool DesignEvents = true;                 // "GameResources:Get:Heart:Store" beside the resource event
        std::optional<std::string> AppType = {};  // of the app's analytics, which isn't told of the others
    };

    explicit ResourceTally(Names names) : m_names([names](int) { return names; }) {}
    // For a resource of many kinds, each with names of its own.
    explicit ResourceTally(std::function<Names(int kind)> names) : m_names(std::move(names)) {}

    // Nothing is counted without a source.
    void Add(GA::Flow flow, int amount, const std::string& source, int kind = 0);
    // Reports the sums and starts new ones. False when there was nothing to report.
    bool Submit();

private:
    using Sums = engine::OrderedMap<std::string, engine::OrderedMap<int, int64_t>>;
    void Submit(GA::Flow flow, Sums& sums) const;

    std::function<Names(int)> m_names;
    Sums m_get;
    Sums m_consume;
    int m_analyticsCounter = 0;
};
