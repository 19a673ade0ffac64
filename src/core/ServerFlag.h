// The switches and limits that the operator sets on the back end, by name. A run starts with those it received last and
// takes new ones at its log-in.
#pragma once

#include <string>
#include <string_view>

#include "engine/base/OrderedMap.h"

class ServerFlag {
public:
    // Loads the stored flags when it is first used.
    static ServerFlag& Instance();

    // Stores a new set, "name,value|name,value", and takes it.
    void LoadServerFlag(const std::string& flags);
    // Takes the stored set.
    void LoadServerExtend();

    // A value that is no whole number counts as absent.
    int GetIntFlag(std::string_view name, int otherwise = 0) const;
    std::string GetStringFlag(std::string_view name) const;
    bool ContainsKey(std::string_view name) const;
    const engine::OrderedMap<std::string, std::string>& GetDatas() const { return m_serverExtend; }

private:
    ServerFlag() { LoadServerExtend(); }

    engine::OrderedMap<std::string, std::string> m_serverExtend;
};
