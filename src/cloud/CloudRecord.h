// The keys of something that the back end keeps, a player or a record of a bucket, and what the maker's own back end is
// known to hold of them, so that only changes need to be sent.
#pragma once

#include <string>

#include "engine/services/Json.h"

class CloudRecord {
public:
    CloudRecord() = default;
    virtual ~CloudRecord() = default;
    CloudRecord(const CloudRecord&) = delete;
    CloudRecord& operator=(const CloudRecord&) = delete;

    bool Has(const std::string& key) const { return m_keys.contains(key); }
    // A missing key reads as 0, nothing, or the first of all times.
    template <typename Value>
    Value Get(const std::string& key) const {
        const auto found = m_keys.find(key);
        return found == m_keys.end() || found->is_null() ? Value() : engine::JsonAs<Value>(*found);
    }
    // The value as it is; throws where the key is missing.
    const engine::Json& Item(const std::string& key) const { return m_keys.at(key); }
    void Set(const std::string& key, engine::Json value) { m_keys[key] = std::move(value); }
    // All keys, as text.
    std::string ToJson() const { return engine::PrintJson(m_keys); }
    // Whether the back end has the present value. Only the maker's own is remembered.
    bool IsSaved(const std::string& key) const {
        return m_keys.value(key, engine::Json()) == m_serverKeys.value(key, engine::Json());
    }

    // The key has again what the back end is known to hold.
    void TakeBack(const std::string& key) {
        if (m_serverKeys.contains(key))
            m_keys[key] = m_serverKeys[key];
        else
            m_keys.erase(key);
    }

protected:
    // What the back end doesn't know yet, or knows otherwise.
    engine::Json Changes() const {
        engine::Json changes = engine::Json::object();
        for (const auto& [key, value] : m_keys.items())
            if (!m_serverKeys.contains(key) || m_serverKeys[key] != value) changes[key] = value;
        return changes;
    }

    engine::Json m_keys = engine::Json::object();
    engine::Json m_serverKeys = engine::Json::object();
};
