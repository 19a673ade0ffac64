// The level's settings in the editor's window: limits, targets and what drops. It shows the drawn level, and what is
// typed changes it; the board follows with its next change.
#pragma once

#include <vector>

#include "editor/LevelFormBoards.h"
#include "engine/scene/TextInput.h"
#include "leveldata/StageData.h"
#include "ui/UIWindow.h"

class LevelForm {
public:
    explicit LevelForm(UIWindow& window);

    // The window comes up.
    void TakeLinks() { m_boards.TakeLinks(); }
    void RefreshControlls();
    void RefreshCollectImg(const StageData& level) const;
    // A brush that paints colours switches them on.
    void ShowFixedColors() const;

    // What was typed, put into the level. Throws where something isn't what it should be; then the level is spoilt.
    void ReadInto(StageData& level) const;
    int LevelNumber() const { return NumberIn("LevelInput"); }

private:
    engine::Ref<engine::TextInput> Input(const std::string& name) const;
    int NumberIn(const std::string& name) const;
    void Write(const std::string& name, int64_t number) const { Input(name)->SetText(std::to_string(number)); }

    // Puts what was typed into the drawn level, once all of it can be read.
    void TakeTyped() const;

    void MakeFields();
    void MakeDropRows();
    void ShowDrops() const;
    void ReadDrops(StageData& level) const;
    void ReadTargets(StageData& level) const;

    UIWindow& m_window;
    LevelFormBoards m_boards;
    bool m_isFilling = false;
    std::vector<engine::Object> m_specialDrops;
};
