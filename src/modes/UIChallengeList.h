// The lobby of the daily challenge: the player's room by rank, the pets that he takes along, and the way into a run,
// for a ticket, for coins or for a video. It stands in place of the map.
#pragma once

#include <optional>
#include <string>

#include "engine/base/DateTime.h"
#include "engine/scene/Label.h"
#include "modes/ChallengeRanks.h"
#include "modes/PetChoice.h"
#include "ui/UIWindow.h"
#include "ui/VideoButton.h"

class UIChallengeList : public UIWindow {
public:
    // Brings the player there from the map, behind the loading cover, as soon as the back end has the room's ranking. A
    // reward that is due comes first.
    static void Open();
    // The player's room, or a new one, and its ranking.
    static void InitCloudData();

    void OnCreate() override;
    void OnShow() override;
    void OnHide() override;
    void OnUpdate() override;
    void OnRecordChanged() override;
    bool OnBackKey() override;

    // Shows the ranking that is there.
    void RefreshList();
    // Back to the map. The action comes when the player is there.
    void LeaveToMap(engine::Call action);

    // A panel of the lobby lies over it: one at a time, and none while a run begins.
    bool CanOpenPanel() const { return !m_isClick && m_openPanel.empty(); }
    const std::string& PresentPanel() const { return m_openPanel; }
    void OpenPanel(const char* name);
    void ClosePanel();

private:
    void RefreshNotice() const;
    void RefreshChances() const;
    void LeaveWithDay();

    void OnStartClicked();
    void TryToStartChallenge();
    static void ShowCoins();
    void PopStartPanel();
    void RefreshStartPanel() const;
    void StartWithCoin();
    void StartByVideo();
    // Runs `pay` once the first level is loaded, unless another start is under way or the day is over; where it
    // refuses, the player may try again.
    template <typename Pay>
    void Start(const Pay& pay);
    void StartChallenge();

    std::optional<ChallengeRanks> m_ranks;
    std::optional<VideoButton> m_video;  // that begins a run
    std::optional<PetChoice> m_pets;
    engine::Object m_ribbon;
    std::string m_openPanel;          // over the lobby; empty for none
    engine::DateTime m_day;           // that it shows
    bool m_isCovered = false;         // by a pop-up
    bool m_isClick = false;           // a start is under way
    bool m_isWaitingForExit = false;  // the cover comes, and the map after it
};
