// Lists and maps that keep their entries inside themselves, so that a running level asks nothing of the heap.
#pragma once

#include <array>

#include "engine/base/Errors.h"

// A list with room for a fixed number of entries; adding one too many throws.
template <typename Value, int Capacity>
class InlineList {
public:
    int Count() const { return m_count; }
    bool Empty() const { return m_count == 0; }
    bool Full() const { return m_count == Capacity; }

    Value& Add(const Value& value) {
        if (Full()) throw engine::Error("a list of " + std::to_string(Capacity) + " entries is full");
        return m_entries[m_count++] = value;
    }
    bool Contains(const Value& value) const { return IndexOf(value) >= 0; }
    // The place of the first such entry, or -1.
    int IndexOf(const Value& value) const {
        for (int i = 0; i < m_count; ++i)
            if (m_entries[i] == value) return i;
        return -1;
    }
    // Removes an entry; those after it move up.
    void RemoveAt(int index) {
        for (int i = index + 1; i < m_count; ++i) m_entries[i - 1] = m_entries[i];
        --m_count;
    }
    // Removes the first such entry, if there is one.
    void Remove(const Value& value) {
        if (const int index = IndexOf(value); index >= 0) RemoveAt(index);
    }
    void Clear() { m_count = 0; }

    Value& operator[](int index) { return m_entries[index]; }
    const Value& operator[](int index) const { return m_entries[index]; }
    Value& Last() { return m_entries[m_count - 1]; }
    const Value& Last() const { return m_entries[m_count - 1]; }
    Value* begin() { return m_entries.data(); }
    Value* end() { return m_entries.data() + m_count; }
    const Value* begin() const { return m_entries.data(); }
    const Value* end() const { return m_entries.data() + m_count; }

private:
    std::array<Value, Capacity> m_entries{};
    int m_count = 0;
};

// A small map that enumerates its entries in the order in which they were added.
template <typename Key, typename Value, int Capacity>
class InlineMap {
public:
    struct Entry {
        Key key{};
        Value value{};
    };

    int Count() const { return m_entries.Count(); }
    bool Empty() const { return m_entries.Empty(); }
    bool Contains(const Key& key) const { return TryGet(key) != nullptr; }
    // The value, or null where the key is missing.
    Value* TryGet(const Key& key) {
        for (Entry& entry : m_entries)
            if (entry.key == key) return &entry.value;
        return nullptr;
    }
    const Value* TryGet(const Key& key) const { return const_cast<InlineMap*>(this)->TryGet(key); }
    // The value; a missing one is made first.
    Value& operator[](const Key& key) {
        Value* value = TryGet(key);
        return value != nullptr ? *value : m_entries.Add({key, Value()}).value;
    }
    void Clear() { m_entries.Clear(); }

    Entry* begin() { return m_entries.begin(); }
    Entry* end() { return m_entries.end(); }
    const Entry* begin() const { return m_entries.begin(); }
    const Entry* end() const { return m_entries.end(); }

private:
    InlineList<Entry, Capacity> m_entries;
};
