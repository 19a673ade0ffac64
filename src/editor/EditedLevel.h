// The kind of a level that is open in the editor. It looks like the kind that was chosen, and belongs to the same file,
// but costs and counts for nothing.
#pragma once

#include "play/LevelKind.h"

class EditedLevel : public LevelKind {
public:
    EditedLevel() : LevelKind("Edited") {}

    // Takes the place of the chosen kind, and gives back what its level took.
    void Begin();
    // Goes on to another level of the same kind. False, and nothing changes, where there is none of that number.
    bool GoTo(int number);
    // Whether the chosen level is the edited one.
    bool IsCurrent() const { return &Current() == this; }
    // The level as its file has it, without what is changed for a player. Where the file can't be read here, as it was
    // loaded.
    std::unique_ptr<StageData> ReadAnew() const;

    TAppFlow Flow() const override { return m_origin->Flow(); }
    bool CountsForPlayer() const override { return false; }
    bool TakesChosenBoosters() const override { return false; }
    bool IsOfRun() const override { return m_origin->IsOfRun(); }
    std::string Title() const override { return m_origin->Title(); }
    bool IsHard() const override { return m_origin->IsHard(); }
    const char* TitleBoard() const override { return m_origin->TitleBoard(); }
    std::string Background() const override { return m_origin->Background(); }
    void Leave(bool withCover) override { m_origin->Leave(withCover); }
    void OnScreenLeft() override { m_origin->OnScreenLeft(); }

private:
    LevelKind* m_origin = &Plain();
};
