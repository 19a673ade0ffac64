// The small boards that open over the level's settings: what comes out of random boxes, what syrup leaves around it, on
// what the drops of a kind depend, which pieces are a target, and how often each colour comes.
#pragma once

#include <array>

#include "engine/scene/TextInput.h"
#include "leveldata/StageData.h"
#include "ui/UIWindow.h"

class LevelFormBoards {
public:
    using Links = engine::OrderedMap<TBlockColor, SpecialEditorDropConfig::RelationConfig>;

    explicit LevelFormBoards(UIWindow& window) : m_window(window) {}
    // Once the window has its buttons.
    void Bind();

    void ShowRandomBoxes() const;
    void ShowAreas(TSpecialBlock kind);
    void ShowLinks(TSpecialBlock kind);

    // The links of each kind are taken from the level when the window comes up, and kept here until they are read.
    void TakeLinks();
    const Links& LinksOf(TSpecialBlock kind) const { return m_links[ToNumber(kind)]; }

private:
    engine::Ref<engine::TextInput> InputOf(int slot) const;  // of a target
    void ShowBoard(const char* name, bool isShown, bool hasDimmer = true) const;

    void BindRandomBoxes();
    void BindAreas();
    void BindLinks();
    void BindTargets();
    void ShowTargets();
    void TakeTarget();
    void CollectJelly() const;
    void BindColorWeight();
    void ShowColorWeight() const;

    UIWindow& m_window;
    std::array<Links, ToNumber(TSpecialBlock::Max)> m_links;
    TSpecialBlock m_kind = TSpecialBlock::Normal;  // whose board is open
    TBlockColor m_target = TBlockColor::None;      // that was ticked
    int m_count = 0;
    int m_slot = -1;  // to which it goes
};
