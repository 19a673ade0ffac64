// The festivals of the year. At most one of them runs; the manager knows which, opens its map, and answers those who
// ask whether the player is there.
//
//     if (FestivalActivity* festival = FestivalManager::Playing()) festival->LevelFail();
#pragma once

#include <memory>

#include "core/BaseManager.h"
#include "events/ChristmasActivity.h"
#include "events/HalloweenActivity.h"
#include "leveldata/FestivalFacts.h"
#include "map/MapRoles.h"

class FestivalManager : public Manager<FestivalManager>, public FestivalFacts, public FestivalOffer {
public:
    FestivalManager();

    // Each is null where its tables can't be used.
    std::unique_ptr<HalloweenActivity> halloweenActivity;
    std::unique_ptr<ChristmasActivity> christmasActivity;

    // The player is on a festival's map, on the way there, or in a level that he started there.
    bool isFestivalMode = false;
    bool isLevelUp = false;    // a level was finished, and the map has yet to show it
    bool isSeeReward = false;  // the player asks what the Halloween present holds

    // The first festival that becomes active is the current one until it has ended and the player has left it.
    FestivalType CurrentType() const { return m_currentType; }
    FestivalActivity* CurrentActivity() const;
    bool CanBeCurrent(FestivalType type) const { return m_currentType == FestivalType::None || m_currentType == type; }
    void SetCurrentActivity(FestivalType type) { m_currentType = type; }
    void Release(FestivalType type) {
        if (m_currentType == type && !isFestivalMode) m_currentType = FestivalType::None;
    }
    // The festival that the player is in; null where he is on the road.
    static FestivalActivity* Playing();

    // Opens the current festival's map behind the loading cover, from the map or from a level. Once the festival has
    // ended, the road is there instead.
    void ShowFestivalMap();
    void CloseFestivalMap() const;

    // What others ask.
    bool IsFestivalMode() const override { return isFestivalMode; }
    int StageId() const override;
    std::string StageFile(int stage) const override;
    std::string Background() const override;
    const char* MapMusic() const override;
    bool LoginPush() override;
    // The player has seen its announcement, which comes once a day.
    static void NoteAnnounced();

    // Reports.
    void FirstEnterAnalytics() const;
    void LevelPassAnalytics() const;

private:
    void FillBoards();
    void AnnounceOnceADay();
    void CoinConsumeAnalytics(int coin) const;

    FestivalType m_currentType = FestivalType::None;
};
