// The level editor behind its window. It keeps the level as it is drawn, apart from the board: a brush changes the
// drawn level, and the board is set up from it anew. So what was drawn stays, whatever is played on it.
//
// While the editor is open, the board stands still. The first swap, or the first tap with the brush that eats, begins a
// game; undo, the next tap with another brush, and the end of the game bring the drawn board back.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "core/ConfigOperator.h"
#include "core/PuzzleEnums.h"
#include "editor/BrushSettings.h"
#include "editor/EditedLevel.h"
#include "editor/HiddenBlockDrawing.h"
#include "engine/base/Life.h"
#include "leveldata/StageData.h"
#include "play/LevelEditing.h"
#include "play/Partner.h"

class LevelEditor : public LevelEditing, public engine::Living {
public:
    static inline LevelEditor* Instance = nullptr;
    static inline bool EditStopDroping = false;  // nothing falls, not even in a game

    LevelEditor() { Instance = this; }
    ~LevelEditor() override { Instance = nullptr; }

    // Opens on the running level, which begins anew as its file has it.
    void Open();
    // The drawn board is played from here on.
    void Close();
    // The level is left.
    void Forget();
    bool IsOpen() const;
    // The running level is one that is edited, though the editor may be closed by now.
    bool IsEditing() const { return m_drawn != nullptr && m_kind.IsCurrent(); }
    // Something was drawn that no file has.
    bool HasEdits() const { return IsEditing() && Text() != m_savedText; }

    // Whose numbers go with the brushes; null for the usual ones.
    void SetSettings(BrushSettings* settings) { m_settings.Set(settings); }

    const StageData& Drawn() const { return *m_drawn; }
    // For settings that the board doesn't show.
    StageData& Level() { return *m_drawn; }
    // The drawn level, with other settings of that sort.
    void TakeSettings(std::unique_ptr<StageData> level) { m_drawn = std::move(level); }
    // What its file would hold.
    ConfigOperator Written() const;
    // Changes the drawn level and shows it. A change that fails is logged, and undone; then the answer is false.
    bool Change(const std::function<void(StageData&)>& change, bool hasIntro = false);

    // Changes of the whole board. Chance deals the pieces that the level doesn't name.
    void DealAnew(int seed);
    void Shuffle();
    void ClearGrid();
    void ClearLinks();
    // A board up to that column and row. Throws where there is no such one.
    void CreateArea(int lastColumn, int lastRow);

    // The level as its file has it.
    void Revert();
    // The same, with the seed that was chosen meanwhile.
    void Reload();
    // Writes the level to its file, and goes on with the level of that number. The hint tells what came of it.
    bool Save(int number);

    // How many of a target the drawn level has; of grass, how many cells it still can grow on.
    int GetBlockTypeCount(TBlockColor kind) const;

    // Keeps the drawn level as it is now, for CtrlZ.
    void AutoSave();
    // Ends a game, or takes the last change back.
    void CtrlZ();
    // The level has failed in a frame: takes the last change back, once until the next change.
    void OnFailure();

    // The hidden block being drawn.
    const std::optional<HiddenBlock>& EditedHiddenBlock() const { return m_hiddenBlock.edithiddenBlock; }
    void CreateEditHiddenBlock();
    void CancelEditHiddenBlock() { m_hiddenBlock.CancelEditHiddenBlock(); }

    bool HoldsBoard() const override { return IsOpen() && !m_isPlaying; }
    bool StopsFalls() const override { return EditStopDroping || HoldsBoard(); }
    bool HasBrush() const override;
    void OnSwap() override { m_isPlaying = true; }
    void OnTap(Position cell) override;
    bool TakesEnd() override;

private:
    void Begin(std::unique_ptr<StageData> level, bool hasIntro);
    bool Write() const;
    void TakePieces();
    void Show(bool hasIntro);
    void Eat(Position cell);
    void ForgetOtherLevel();
    std::string Text() const;

    EditedLevel m_kind;
    Partner<BrushSettings> m_settings;
    std::unique_ptr<StageData> m_drawn;
    std::vector<std::unique_ptr<StageData>> m_autoSave;
    std::string m_savedText;
    HiddenBlockDrawing m_hiddenBlock;
    bool m_isPlaying = false;
    bool m_hasFailed = false;  // since the last change
};
