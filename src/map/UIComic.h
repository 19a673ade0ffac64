// The comic that a new player sees first. It leads straight into level 1. Seen again from the map, it leads back there.
#pragma once

#include "engine/scene/BoxCollider.h"
#include "engine/scene/Clip.h"
#include "engine/scene/Label.h"
#include "engine/services/Routine.h"
#include "ui/UIWindow.h"

class UIComic : public UIWindow {
public:
    // Level 1 for a new player, with the comic or without it.
    static void EnterGame();
    // The same for the players who are to begin with the newest settings: a few seconds are left for them to come.
    static engine::Routine WaitConfigLoading();

    void OnCreate() override;
    void OnShow() override;
    void OnUpdate() override;
    void OnHideEffectPlayOver() override;
    // Before the first level there is nothing behind it yet.
    bool OnBackKey() override;

private:
    void Finish();

    engine::Ref<engine::ClipPlayer> m_ani;
    engine::Ref<engine::Label> m_skipLbl;
    engine::Ref<engine::BoxCollider> m_box;  // of the skip button; at the end it takes a touch anywhere
    double finishTime = 0;                   // when the last picture had come, on the application clock; 0 before
    bool m_isLeft = false;
};
