// The lobby of the daily challenge: the player's room by rank, the pets that he takes along, and the way into a run,
// for a ticket, for coins or for a video. It stands in place of the map.
#pragma once

#include <array>
#include <optional>
#include <string>
#include <vector>

#include "engine/base/DateTime.h"
#include "engine/scene/Button.h"
#include "engine/scene/Label.h"
#include "modes/ChallengeRanks.h"
#include "rewards/PetManager.h"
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

private:
    void RefreshNotice() const;
    void RefreshChances() const;
    void LeaveWithDay();

    void OnStartClicked();
    void TryToStartChallenge();
    void PopStartPanel();
    void RefreshStartPanel() const;
    void StartWithCoin();
    void StartByVideo();
    // Runs `pay` once the first level is loaded, unless another start is under way or the day is over; where it
    // refuses, the player may try again.
    template <typename Pay>
    void Start(const Pay& pay);
    void StartChallenge();

    void RefreshPetPosition();
    void OnPopPetList(int slot);
    void RefreshSelectPetPanel();
    void ShowChoice(engine::Object button, const PetObj& pet);
    void OnPetClick(PetEnum pet);
    void ConfirmPet();

    void OpenPanel(const char* name);
    void ClosePanel();

    std::optional<ChallengeRanks> m_ranks;
    std::optional<VideoButton> m_video;  // that begins a run
    std::array<engine::Ref<engine::Button>, PetManager::SlotCount> m_petPosBtns;
    std::vector<std::pair<PetEnum, engine::Object>> m_petToSelectBtns;
    engine::Object m_ribbon;
    std::string m_openPanel;  // over the lobby; empty for none
    engine::DateTime m_day;   // that it shows
    int m_curSelectPetPosition = 0;
    PetEnum m_curSelectPetID = PetEnum::None;
    bool m_isClick = false;           // a start is under way
    bool m_isWaitingForExit = false;  // the cover comes, and the map after it
};
