/*
 * Keeps a pool of rows that grows but never shrinks. Show fills the rows that exist at once and
 * hides the surplus; OnUpdate clones the missing ones from the first row and fills them with the
 * stored action.
 */
#include "ui/ListRows.h"

#include <algorithm>

#include "engine/scene/ScrollView.h"

engine::Ref<ListRows> ListRows::Of(engine::Object first) {
    const auto rows = first.Parent().Add<ListRows>();
    rows->m_rows = {first};
    return rows;
}

void ListRows::Show(size_t count, Fill fill) {
    // Compares with the count of the last call while storing the new one.
    const bool isShorter = count < std::exchange(m_count, count);
    m_fill = std::move(fill);
    for (size_t i = 0; i < m_rows.size(); ++i) {
        m_rows[i].SetActive(i < count);
        if (i < count) m_fill(m_rows[i], i);
    }
    Owner().Get<engine::Grid>()->Reposition();
    const auto view = Owner().Parent().Get<engine::ScrollView>();
    if (isShorter && view) view->Settle();
}

void ListRows::OnUpdate() {
    constexpr size_t PerFrame = 2;
    if (m_rows.size() >= m_count) return;
    // From one row to a count of 4: three rows after this frame, four after the next.
    const size_t count = std::min(m_count, m_rows.size() + PerFrame);
    while (m_rows.size() < count) {
        m_rows.push_back(m_rows[0].CloneInPlace());
        m_rows.back().SetActive(true);
        m_fill(m_rows.back(), m_rows.size() - 1);
    }
    Owner().Get<engine::Grid>()->Reposition();
}
