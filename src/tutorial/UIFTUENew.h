// Shows the items of a configured tutorial, one after the other: who speaks, what he says page by page, and then the
// hand, which points at an object of the screen or asks for a swap. It looks like UIFTUE, but knows nothing of it.
#pragma once

#include "engine/scene/BoxCollider.h"
#include "engine/scene/Label.h"
#include "engine/scene/Motion.h"
#include "tutorial/FtuePointer.h"
#include "tutorial/FtueProgress.h"
#include "tutorial/FtueTarget.h"
#include "ui/UIEffectPlayer.h"
#include "ui/UIWindow.h"

class LogicBlock;

class UIFTUENew : public UIWindow {
public:
    enum class State : int {
        None,
        PlayingDialog,
        WaittingDialogClick,  // more pages follow
        EndingDialog,         // a tap ends the item
        WaittingMoveBlock,    // the swap does
        WaittingPointClick,   // a tap on the object does
    };

    void OnCreate() override;
    void OnUpdate() override;

    void LoadFtueData(const FtueProgress::Items& items);
    // Shows the current item, as soon as the object that it points at is there. The call comes after the last item.
    void ShowFTUE(engine::Call whenOver = {});
    // False, once, when the object didn't come: the tutorial is over for this run, and holds nobody any more.
    bool FtueUpdate();
    void OnFtuePress();
    // What is shown is over.
    void EndFTUE();
    // The same, for one that can't go on; it doesn't come again in this run.
    void GiveUp();

    bool CheckMoveFrom(Position cell) const { return IsAtWork() && Item().from == cell; }
    bool CheckMoveTo(Position cell) const { return IsAtWork() && Item().to == cell; }
    State CurrentState() const { return m_state; }

private:
    bool IsAtWork() const { return m_FTUEIndex < m_ftueData.size(); }
    const FtueItem& Item() const { return m_ftueData[m_FTUEIndex]; }
    engine::Object FindObject() const;
    bool AsksForSwap() const;
    void LayOut();
    void StandBeforeWindow();
    void ShowPicture() const;
    void NextDialog();
    void OnPageTyped();
    void ShowPointer();
    void PointToGameObj();
    void FrameObject() const;
    void PlaceAtObject(const char* part, engine::Vector3 offset) const;
    void Animate();
    void HighLight(bool on) const;
    void UndoItem();
    void SetPrompt(const char* key) const;
    engine::Object Part(std::string_view name) const { return mUIObject.Find(name); }

    State m_state = State::None;
    FtueProgress::Items m_ftueData;
    size_t m_FTUEIndex = 0;
    std::vector<std::string> m_dialogContents;
    size_t m_curDialogIndex = 0;
    engine::Call m_ftueEndCallback;
    bool m_waittingObjDisplay = false;
    double m_waittingTime = 0, m_lastFindObjTime = 0;

    engine::Object m_pointObj;
    FtueTarget m_target;
    FtuePointer m_pointer;
    engine::Motion m_motion;  // of the raised object
    struct {
        engine::Vector3 scale, angles;
        float alpha = 1;
    } m_before;
    const LogicBlock* m_swapped = nullptr;  // the piece that has to change its place

    engine::Ref<engine::Label> m_dialogLabel, m_clickLabel;
    engine::Ref<engine::Typewriter> m_typewriter;
    engine::Ref<engine::BoxCollider> m_dialogCollider;
    engine::Ref<UIEffectPlayer> m_dialogEffect;
};
