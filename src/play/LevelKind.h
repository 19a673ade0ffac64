// What kind of level the player has chosen: a stage of the road, a festival's level, a riddle's, one of the challenge.
// Whoever has to know asks the chosen level, from the moment it is chosen until the next one is:
//
//     LevelKind::Road().Choose(12);
//     State::PopUpStageInfo();
//     …
//     if (LevelKind::Current().TakesHeart()) HeartManager::EnterStage();
//
// Each kind is one object, made by its room, and overrides what is different with it. The answers here are those of a
// level that costs nothing and counts for nothing, such as one from a file. A kind also hears what happens in its
// levels, before all other listeners.
#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "core/AppFlow.h"
#include "play/LevelListener.h"

class StageData;

class LevelKind : public LevelListener {
public:
    // The name stays: it is stored with a level that is still to be booked.
    explicit LevelKind(std::string name);
    ~LevelKind() override;
    LevelKind(const LevelKind&) = delete;
    LevelKind& operator=(const LevelKind&) = delete;

    // That of the level which was chosen last; before the first one, the road's.
    static LevelKind& Current();
    // The kind with this name. Where nobody has it, the plain one.
    static LevelKind& Of(std::string_view name);
    static LevelKind& Road() { return Of("Road"); }
    // That of a level of no kind in particular.
    static LevelKind& Plain();

    const std::string& Name() const { return m_name; }

    // The player has chosen this level. Its number is the kind's own: the road counts its stages, a festival its
    // levels.
    void Choose(int number);
    virtual int Number() const;
    // The same for a level that stands in no list, such as one from a file.
    static void ChooseLoaded(std::shared_ptr<StageData> level);
    // Puts the chosen level into GlobalVars::CurStageData, unless it is there already. One that can't be read has no
    // cells.
    void Load() const;
    bool IsLoaded() const;

    // The screen on which it is played.
    virtual TAppFlow Flow() const { return TAppFlow::GameMode_Normal; }
    // Tutorials that belong to its number are told.
    virtual bool HasTutorials() const { return true; }
    // Its end is shown, and booked with that.
    virtual void ShowResult(bool isLost);

    // Play takes a heart, which a win gives back.
    virtual bool TakesHeart() const { return false; }
    // A booster that was won with a video before the level helps in it.
    virtual bool TakesFreeBooster() const { return true; }
    // So many moves fewer than its file says.
    virtual int FewerMoves() const { return 0; }
    // It is one of several in a row. The head shows what goes on from one to the next: the points, the rank among the
    // players, and the pets that were taken along, which gather power.
    virtual bool IsOfRun() const { return false; }

protected:
    virtual void SetNumber(int number);
    virtual void Read(StageData& level) const;

private:
    const std::string m_name;
};
