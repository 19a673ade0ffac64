// The game's one map type. It enumerates its entries in the order they were added, which decides what a level's
// seeded random stream is drawn for, so the rule is exact: replacing a value keeps its place; after removals a new key
// takes the place that was freed last; without free places it goes to the end.
#pragma once

#include <cstdint>
#include <functional>
#include <initializer_list>
#include <iterator>
#include <optional>
#include <string>
#include <type_traits>
#include <utility>
#include <vector>

#include "engine/base/Errors.h"

namespace engine {

template <typename Key, typename Value>
class OrderedMap {
public:
    using Entry = std::pair<const Key, Value>;

    OrderedMap() = default;
    OrderedMap(std::initializer_list<Entry> entries) {
        for (const Entry& entry : entries) Add(entry.first, entry.second);
    }
    // A copy has the same order and no free places.
    OrderedMap(const OrderedMap& other) { *this = other; }
    OrderedMap& operator=(const OrderedMap& other) {
        if (this == &other) return *this;
        Clear();
        for (const auto& [key, value] : other) Insert(key, value);
        return *this;
    }
    OrderedMap(OrderedMap&&) noexcept = default;
    OrderedMap& operator=(OrderedMap&&) noexcept = default;

    int Count() const { return m_count; }
    bool Empty() const { return m_count == 0; }
    bool Contains(const Key& key) const { return Find(key) >= 0; }

    // The value, or null where the key is missing. Valid until the next insertion.
    Value* TryGet(const Key& key) {
        const int place = Find(key);
        return place < 0 ? nullptr : &m_places[place].entry->second;
    }
    const Value* TryGet(const Key& key) const { return const_cast<OrderedMap*>(this)->TryGet(key); }

    // The value; throws where the key is missing.
    Value& At(const Key& key) {
        Value* value = TryGet(key);
        if (value == nullptr) throw Error("no such key: " + Describe(key));
        return *value;
    }
    const Value& At(const Key& key) const { return const_cast<OrderedMap*>(this)->At(key); }

    // The value, or a default-made one where the key is missing; nothing is added.
    Value GetOr(const Key& key, Value otherwise = Value()) const {
        const Value* value = TryGet(key);
        return value == nullptr ? otherwise : *value;
    }

    // The value; a missing one is made first.
    Value& operator[](const Key& key) {
        const int place = Find(key);
        return m_places[place < 0 ? Insert(key, Value()) : place].entry->second;
    }

    // Adds a new entry; throws where the key is there already.
    Value& Add(const Key& key, Value value) {
        if (Contains(key)) throw Error("key is there already: " + Describe(key));
        return m_places[Insert(key, std::move(value))].entry->second;
    }

    // Adds or replaces.
    void Set(const Key& key, Value value) {
        if (Value* old = TryGet(key))
            *old = std::move(value);
        else
            Insert(key, std::move(value));
    }

    bool Remove(const Key& key) {
        if (m_buckets.empty()) return false;
        int* link = &m_buckets[BucketOf(key)];
        while (*link >= 0) {
            Place& place = m_places[*link];
            if (place.entry->first == key) {
                const int freed = *link;
                *link = place.next;
                place.entry.reset();
                place.next = m_lastFreed;
                m_lastFreed = freed;
                --m_count;
                return true;
            }
            link = &place.next;
        }
        return false;
    }

    void Clear() {
        m_places.clear();
        std::fill(m_buckets.begin(), m_buckets.end(), -1);
        m_lastFreed = -1;
        m_count = 0;
    }

    template <bool IsConst>
    class BasicIterator {
    public:
        using Map = std::conditional_t<IsConst, const OrderedMap, OrderedMap>;
        using value_type = Entry;
        using reference = std::conditional_t<IsConst, const Entry&, Entry&>;
        using pointer = std::conditional_t<IsConst, const Entry*, Entry*>;
        using difference_type = std::ptrdiff_t;
        using iterator_category = std::forward_iterator_tag;

        BasicIterator() = default;
        BasicIterator(Map* map, size_t index) : m_map(map), m_index(index) { SkipFree(); }
        reference operator*() const { return *m_map->m_places[m_index].entry; }
        pointer operator->() const { return &**this; }
        BasicIterator& operator++() {
            ++m_index;
            SkipFree();
            return *this;
        }
        BasicIterator operator++(int) {
            BasicIterator old = *this;
            ++*this;
            return old;
        }
        bool operator==(const BasicIterator& other) const { return m_index == other.m_index; }

    private:
        void SkipFree() {
            while (m_index < m_map->m_places.size() && !m_map->m_places[m_index].entry) ++m_index;
        }
        Map* m_map = nullptr;
        size_t m_index = 0;
    };
    using iterator = BasicIterator<false>;
    using const_iterator = BasicIterator<true>;

    iterator begin() { return {this, 0}; }
    iterator end() { return {this, m_places.size()}; }
    const_iterator begin() const { return {this, 0}; }
    const_iterator end() const { return {this, m_places.size()}; }

private:
    struct Place {
        std::optional<Entry> entry;
        int next = -1;  // in the bucket's chain, or in the chain of free places
    };

    static std::string Describe(const Key& key) {
        if constexpr (std::is_convertible_v<Key, std::string>)
            return key;
        else if constexpr (std::is_arithmetic_v<Key>)
            return std::to_string(key);
        else if constexpr (std::is_enum_v<Key>)
            return std::to_string(static_cast<long long>(key));
        else
            return "?";
    }

    size_t BucketOf(const Key& key) const { return std::hash<Key>{}(key) & (m_buckets.size() - 1); }

    int Find(const Key& key) const {
        if (m_buckets.empty()) return -1;
        int place = m_buckets[BucketOf(key)];
        while (place >= 0 && !(m_places[place].entry->first == key)) place = m_places[place].next;
        return place;
    }

    int Insert(const Key& key, Value value) {
        if (static_cast<size_t>(m_count) >= m_buckets.size()) Grow();
        int place = m_lastFreed;
        if (place >= 0) {
            m_lastFreed = m_places[place].next;
        } else {
            place = static_cast<int>(m_places.size());
            m_places.emplace_back();
        }
        m_places[place].entry.emplace(key, std::move(value));
        Link(place);
        ++m_count;
        return place;
    }

    void Link(int place) {
        int& bucket = m_buckets[BucketOf(m_places[place].entry->first)];
        m_places[place].next = bucket;
        bucket = place;
    }

    void Grow() {
        m_buckets.assign(m_buckets.empty() ? 8 : m_buckets.size() * 2, -1);
        for (int place = 0; place < static_cast<int>(m_places.size()); ++place)
            if (m_places[place].entry) Link(place);
    }

    std::vector<Place> m_places;
    std::vector<int> m_buckets;  // first place of each chain; a power of two of them
    int m_lastFreed = -1;
    int m_count = 0;
};

}  // namespace engine
