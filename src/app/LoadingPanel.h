// What the player sees first: the game's name, and a bar that fills while the game loads. A sweet rolls along at its
// end.
#pragma once

#include "engine/scene/Object.h"
#include "engine/scene/Sprite.h"

class LoadingPanel {
public:
    // Makes the panel, over everything.
    LoadingPanel();
    ~LoadingPanel();
    LoadingPanel(const LoadingPanel&) = delete;

    // From 0 to 100.
    void SetProgress(float progress);
    float Progress() const { return m_progress; }
    // Every frame while the game loads.
    void TurnHead() const;
    // The panel lets touches through from now on. When it has faded, whoever owns it destroys it.
    void FadeOut() const;
    static constexpr double FadeTime = 1;

private:
    engine::Object m_panel, m_head;
    engine::Ref<engine::Sprite> m_bar;
    float m_startX = 0;  // of the head
    float m_progress = 0;
};
