// Rows of a table that belong together by a number, in their order. The rows of a group stand together in the table.
#pragma once

#include <map>
#include <string>
#include <vector>

#include "engine/base/Errors.h"

template <typename Row>
class RowGroups {
public:
    using Group = std::vector<Row>;

    // Throws where the group has ended before another one.
    void Add(int number, Row row) {
        if (number != m_last && m_groups.contains(number))
            throw engine::Error("group " + std::to_string(number) + " has ended already");
        m_last = number;
        m_groups[number].push_back(std::move(row));
    }

    // Null where there is none. It stays where it is until the groups are cleared.
    const Group* Find(int number) const {
        const auto found = m_groups.find(number);
        return found == m_groups.end() ? nullptr : &found->second;
    }
    bool IsEmpty() const { return m_groups.empty(); }
    bool HasAfter(int number) const { return m_groups.upper_bound(number) != m_groups.end(); }
    void Clear() { m_groups.clear(); }

private:
    std::map<int, Group> m_groups;
    int m_last = 0;
};
