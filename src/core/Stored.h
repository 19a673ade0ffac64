// A value that the game keeps on the device between two runs. It is declared once, with its key, its default, and how
// the cloud keeps it; whoever changes it stores it:
//
//     class PiggyManager : public Manager<PiggyManager> {
//         Stored<int> m_level{"PiggyLevel", 1};
//         StoredList m_taken{"PiggyTaken", 7};
//     };
//     m_level += 1;
//     m_taken.Set(3, 1);
//
// It is read when it is first asked for. One that can't be read is logged, and has its default. A log-out deletes it,
// unless its key says otherwise (core/LogOut.h).
#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <type_traits>
#include <utility>
#include <variant>
#include <vector>

#include "core/CloudRule.h"
#include "engine/base/DateTime.h"
#include "engine/base/Errors.h"
#include "engine/services/JsonForward.h"

class StoredValue {
public:
    StoredValue(const StoredValue&) = delete;
    StoredValue& operator=(const StoredValue&) = delete;

    const std::string& Key() const { return m_key; }
    const CloudRule& Cloud() const { return m_cloud; }

    // All that the cloud keeps too, in the order of their declaration.
    static const std::vector<StoredValue*>& InCloud();
    // Every value is read again, since the key store was changed past them.
    static void ReadAnew() { ++s_round; }

    // How this value and the cloud's come together. `kept` is what the player's record has under the rule's key. Where
    // that is null or can't be read, the cloud has nothing, and the device's holds. What their owners merge
    // (`Customer`) stays untouched by the first two.

    // What the record shall have instead; none where it keeps what it has.
    std::optional<engine::Json> ForCloud(const engine::Json& kept) const;
    // Answers whether this value has changed.
    bool MergeFromCloud(const engine::Json& kept);
    // The record's holds, whatever the rule is; for nothing, the default.
    void TakeFromCloud(const engine::Json& kept);

protected:
    // The forms that the cloud can keep.
    using CloudForm = std::variant<int, std::vector<int>, std::string>;

    // Without a key the value lives for this run alone.
    StoredValue(std::string key, CloudRule cloud);
    ~StoredValue();

    // Once in every round: the caller reads its value then.
    bool IsDue() const { return std::exchange(m_round, s_round) != s_round; }

    virtual CloudForm Present() const = 0;
    virtual CloudForm Initial() const = 0;
    virtual void Take(CloudForm value) = 0;

private:
    static inline int s_round = 1;

    std::string m_key;
    CloudRule m_cloud;
    mutable int m_round = 0;
};

// The forms in which the key store has them. Reading leaves the value where the key is missing, and throws where it
// can't be read.
namespace StoredForm {

void Read(const std::string& key, int& value);
void Read(const std::string& key, bool& value);  // as 0 or 1
void Read(const std::string& key, float& value);
void Read(const std::string& key, int64_t& value);
void Read(const std::string& key, std::string& value);
void Read(const std::string& key, engine::DateTime& value);  // in ticks
void Read(const std::string& key, std::vector<int>& value);
void Write(const std::string& key, int value);
void Write(const std::string& key, bool value);
void Write(const std::string& key, float value);
void Write(const std::string& key, int64_t value);
void Write(const std::string& key, const std::string& value);
void Write(const std::string& key, engine::DateTime value);
void Write(const std::string& key, const std::vector<int>& value);

}  // namespace StoredForm

template <typename T>
class Stored : public StoredValue {
public:
    explicit Stored(std::string key, T otherwise = {}, CloudRule cloud = {})
        : StoredValue(std::move(key), cloud), m_default(std::move(otherwise)) {}

    const T& Get() const {
        if (IsDue()) Read();
        return m_value;
    }
    operator const T&() const { return Get(); }
    const T* operator->() const { return &Get(); }

    const T& operator=(const T& value) {
        Assume(value);
        if (Key().empty()) return m_value;
        if constexpr (std::is_enum_v<T>)
            StoredForm::Write(Key(), static_cast<int>(m_value));
        else
            StoredForm::Write(Key(), m_value);
        return m_value;
    }
    const T& operator=(const Stored& other) { return *this = other.Get(); }
    const T& operator+=(const T& more) { return *this = Get() + more; }
    const T& operator-=(const T& less) { return *this = Get() - less; }
    const T& operator++() { return *this += 1; }
    const T& operator--() { return *this -= 1; }
    // For this run only: the store keeps what it has.
    void Assume(T value) {
        Get();
        m_value = std::move(value);
    }

    friend bool operator==(const Stored& stored, const T& value) requires std::is_class_v<T> {
        return stored.Get() == value;
    }

private:
    static CloudForm FormOf(const T& value) {
        if constexpr (std::is_same_v<T, int> || std::is_same_v<T, std::string>) return value;
        if constexpr (std::is_same_v<T, engine::DateTime>) return value.ToIso();
        return {};
    }
    CloudForm Present() const override { return FormOf(Get()); }
    CloudForm Initial() const override { return FormOf(m_default); }
    void Take(CloudForm value) override {
        if constexpr (std::is_same_v<T, int> || std::is_same_v<T, std::string>) *this = std::get<T>(value);
        if constexpr (std::is_same_v<T, engine::DateTime>)
            engine::Guard("moment from the cloud",
                          [&] { *this = engine::DateTime::Parse(std::get<std::string>(value)); });
    }

    void Read() const {
        m_value = m_default;
        if (Key().empty()) return;
        engine::Guard("stored " + Key(), [this] {
            if constexpr (std::is_enum_v<T>) {
                int number = static_cast<int>(m_default);
                StoredForm::Read(Key(), number);
                m_value = static_cast<T>(number);
            } else {
                StoredForm::Read(Key(), m_value);
            }
        });
    }

    T m_default;
    mutable T m_value{};
};

// The numbers of what waits, each once. What came first is first.
class StoredQueue : public Stored<std::vector<int>> {
public:
    using Stored::Stored;

    bool Contains(int number) const;
    void Add(int number);
    void Remove(int number);
};

// Whole numbers in a row, at least so many; the missing ones are 0.
class StoredList : public StoredValue {
public:
    StoredList(std::string key, int size, CloudRule cloud = {})
        : StoredList(
              std::move(key), [size] { return size; }, cloud) {}
    StoredList(std::string key, std::function<int()> size, CloudRule cloud = {})
        : StoredValue(std::move(key), cloud), m_size(std::move(size)) {}

    // How many the list has at least, by its declaration.
    int LeastSize() const { return m_size(); }
    const std::vector<int>& Get() const;
    operator const std::vector<int>&() const { return Get(); }
    // 0 beyond the end.
    int operator[](size_t index) const { return index < size() ? Get()[index] : 0; }
    size_t size() const { return Get().size(); }
    auto begin() const { return Get().begin(); }
    auto end() const { return Get().end(); }

    void operator=(std::vector<int> values);
    void Set(size_t index, int value);

private:
    CloudForm Present() const override { return Get(); }
    CloudForm Initial() const override { return std::vector<int>(); }
    void Take(CloudForm value) override { *this = std::get<std::vector<int>>(std::move(value)); }

    std::function<int()> m_size;
    mutable std::vector<int> m_values;
};
