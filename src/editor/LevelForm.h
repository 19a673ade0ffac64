// The level's settings in the editor's window: limits, targets, what drops, and the small boards behind them. It shows
// the drawn level, and what is typed changes it; the board follows with its next change.
#pragma once

#include <array>
#include <vector>

#include "engine/scene/TextInput.h"
#include "leveldata/StageData.h"
#include "ui/UIWindow.h"

class LevelForm {
public:
    explicit LevelForm(UIWindow& window);

    // The links are taken from the level when the window comes up.
    void TakeLinks();
    void RefreshControlls();
    void RefreshCollectImg(const StageData& level) const;

    // What was typed, put into the level. Throws where something isn't what it should be; then the level is spoilt.
    void ReadInto(StageData& level) const;
    int LevelNumber() const { return NumberIn("LevelInput"); }

private:
    using Links = engine::OrderedMap<TBlockColor, SpecialEditorDropConfig::RelationConfig>;

    engine::Ref<engine::TextInput> Input(const std::string& name) const;
    int NumberIn(const std::string& name) const;
    void Write(const std::string& name, int64_t number) const { Input(name)->SetText(std::to_string(number)); }
    void ShowBoard(const char* name, bool isShown, bool hasDimmer = true) const;

    // Puts what was typed into the drawn level, once all of it can be read.
    void TakeTyped() const;

    void MakeFields();
    void MakeDropRows();
    void ShowDrops() const;
    void ReadDrops(StageData& level) const;
    void ReadTargets(StageData& level) const;

    void BindRandomBoxes();
    void ShowRandomBoxes() const;
    void BindAreas();
    void ShowAreas() const;
    void BindLinks();
    void ShowDropLinkBoard();
    void BindTargets();
    void ShowCollectSelector();
    void TakeTarget();
    void CollectJelly() const;
    void BindColorWeight();
    void ShowColorWeight() const;

    UIWindow& m_window;
    bool m_isFilling = false;
    std::vector<engine::Object> m_specialDrops;
    std::array<Links, ToNumber(TSpecialBlock::Max)> m_tmpRelation;
    TSpecialBlock m_currentSelectSpecial = TSpecialBlock::Normal;  // whose small board is open
    TBlockColor m_select = TBlockColor::None;                      // the target that was ticked
    int m_selectNum = 0;
    int m_selectIndex = -1;  // the slot that it goes to
};
