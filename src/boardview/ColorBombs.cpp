/*
 * Lends out clones of one original, eight made ahead and another whenever none is free. Take hangs
 * a clone on a picture, and GiveBack hides it for the next borrower.
 */
#include "boardview/ColorBombs.h"

namespace {

constexpr int DepthOverPicture = 20;
constexpr int FirstOnes = 8;  // more are rarely on a board at a time

}  // namespace

ColorBombs::ColorBombs(engine::Object original, engine::Object pool) : m_original(original), m_pool(pool) {
    if (!m_original) return;
    for (int i = 0; i < FirstOnes; ++i) m_free.push_back(&Make());
}

ColorBombs::One& ColorBombs::Make() {
    // A deque doesn't move its elements when it grows at the end, so the pointers in m_free and
    // with borrowers stay good.
    One& one = m_all.emplace_back();
    one.object = m_original.Clone(m_pool);
    one.object.SetActive(false);
    one.object.GetAll(one.parts);
    for (const engine::Ref<engine::Sprite>& part : one.parts) part->SetDepth(part->Depth() + DepthOverPicture);
    return one;
}

ColorBombs::One* ColorBombs::Take(engine::Object picture) {
    if (!m_original) return nullptr;
    if (m_free.empty()) m_free.push_back(&Make());
    One& one = *m_free.back();
    m_free.pop_back();
    one.object.SetParent(picture);
    one.object.SetLocalPosition({});
    one.object.SetLocalScale(1);
    one.object.SetActive(true);
    return &one;
}

void ColorBombs::GiveBack(One& one) {
    // It stays below its last picture until Take moves it.
    one.object.SetActive(false);
    m_free.push_back(&one);
}
