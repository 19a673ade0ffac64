// One key of a record on the back end, read and written as if it were a field of its type:
//
//     class CloudMessageData : public CloudObject {
//     public:
//         CloudKey<std::string> DisplayName{*this, "Value3"};
//     };
//     message.DisplayName = "Ann";
//     const std::string name = message.DisplayName;
#pragma once

#include <algorithm>
#include <optional>
#include <string>
#include <type_traits>
#include <vector>

#include "cloud/CloudRecord.h"
#include "core/StringHelper.h"
#include "engine/services/Json.h"

template <typename Value>
class CloudKey {
public:
    CloudKey(CloudRecord& record, const char* key) : m_record(record), m_key(key) {}
    CloudKey(const CloudKey&) = delete;

    // A missing key reads as 0, nothing, or the first of all times.
    Value Get() const {
        if constexpr (std::is_enum_v<Value>)
            return static_cast<Value>(m_record.Get<int>(m_key));
        else
            return m_record.Get<Value>(m_key);
    }
    operator Value() const { return Get(); }
    CloudKey& operator=(const Value& value) {
        if constexpr (std::is_enum_v<Value>)
            m_record.Set(m_key, static_cast<int>(value));
        else if constexpr (std::is_same_v<Value, engine::DateTime>)
            m_record.Set(m_key, engine::JsonValue(value));
        else
            m_record.Set(m_key, value);
        return *this;
    }

    // Takes the value alone.
    CloudKey& operator=(const CloudKey& other) { return *this = other.Get(); }

private:
    CloudRecord& m_record;
    const char* m_key;
};

// A key that holds numbers as text: "3,0,1". It is read once.
class CloudNumbers {
public:
    // `count` tells how many numbers there are, when they are read.
    CloudNumbers(CloudRecord& record, const char* key, int (*count)()) : m_record(record), m_key(key), m_count(count) {}
    CloudNumbers(const CloudNumbers&) = delete;

    const std::vector<int>& Get() const {
        if (!m_numbers) m_numbers = Read();
        return *m_numbers;
    }
    CloudNumbers& operator=(std::vector<int> numbers) {
        m_record.Set(m_key, StringHelper::TransArrayIntToString(numbers));
        m_numbers = std::move(numbers);
        return *this;
    }

private:
    // A newer game may have written more of them.
    std::vector<int> Read() const {
        const auto text = m_record.Get<std::string>(m_key);
        const auto written = static_cast<int>(std::ranges::count(text, ',')) + 1;
        std::vector<int> numbers = StringHelper::TransStringToIntArray(text, std::max(written, m_count()));
        numbers.resize(static_cast<size_t>(m_count()));
        return numbers;
    }

    CloudRecord& m_record;
    const char* m_key;
    int (*m_count)();
    mutable std::optional<std::vector<int>> m_numbers;
};
