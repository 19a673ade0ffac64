// The application's part in the ways between the screens: cameras, music and the loading cover, the map and the
// heads-up display, which it makes when they are first needed.
#pragma once

#include <memory>

#include "core/ScreenFlow.h"
#include "engine/base/Life.h"
#include "map/MapController.h"
#include "map/VornicHudManager.h"

class FlowOperations : public ScreenFlow, public engine::Living {
public:
    void GotoMap() override;
    void BackToMap() override;
    void EnterGame() override;
    void EnterLoading() override;
    void EnterToMapStep1() override;
    void EnterToMapStep2() override;
    void BackToLoginUIStep1() override;
    void BackToLoginUIStep2() override;
    void BackToTitle() override;
    void EnterChallengeScreen() override;

    bool HasMap() const override { return m_map != nullptr; }
    bool HasLevel() const override;
    const char* MapMusic() const override;

    // After loading: the title screen, or the game itself.
    void ShowFirstScreen();
    // The map, made when it is first shown; null where it can't be loaded.
    MapController* CheckMapInit();
    // Tells the story of an area that the player has just come to.
    void ShowDueStory() const;

    // For the time when there is no map: behind the loading cover into the stage that GlobalVars::CurStageNum says.
    static void StartStage();

private:
    void SwitchToMap();
    void HideMap() const;

    std::unique_ptr<VornicHudManager> m_hud;
    std::unique_ptr<MapController> m_map;
};
