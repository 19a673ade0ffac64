// What the maps of the festivals have in common: they fill the screen in the place of the road's map, tell how long the
// festival lasts and what energy is left, offer more of it, and lead to the levels.
//
// Once the festival has ended, the map leads back to the road. A map opens behind the loading cover. What has changed
// since the player last saw it is played when the cover has gone.
#pragma once

#include <array>

#include "core/BuildEnums.h"
#include "engine/scene/Button.h"
#include "engine/scene/Label.h"
#include "events/FestivalActivity.h"
#include "ui/VideoButton.h"

class UIFestivalMap : public UIWindow {
public:
    static constexpr int LevelCount = FestivalTables::MostLevels;

    void OnCreate() override;
    void OnShow() override;
    void OnHide() override;
    void OnUpdate() override;
    bool OnBackKey() override;

    // Shows everything as it stands, and goes on to what is due next.
    void Continue();
    // Back to the road.
    void Leave();

protected:
    // The report tells that the player wants to watch the video.
    UIFestivalMap(PlacementID video, const char* videoEvent) : m_video(video), m_videoEvent(videoEvent) {}

    virtual FestivalActivity& Activity() const = 0;
    virtual void RefreshView() = 0;
    virtual void PlayNews() = 0;
    // Until a video can bring energy again; zero or less when it can.
    virtual engine::TimeSpan VideoPause() const = 0;
    virtual void OnVideoWatched() {}
    // The time beside the energy, once a second.
    virtual void ShowEnergyTime() = 0;

    // The action, as long as the map shows without having been left in between.
    template <typename Action>
    auto WhileShown(Action action) const {
        return Tied([this, visit = m_visit, action] {
            if (visit == m_visit) action();
        });
    }

    // A present comes first: neither a level nor the way out can be taken.
    void LockForReward();
    // What comes by itself doesn't cover a board that the player has opened.
    void OfferLevel() const;
    void ShowBuyEnergy();
    // Energy has come back by itself.
    void OnEnergyReturned();

    // Boards that grow out of the map and shrink into it, one at a time.
    void OpenBoard(const char* name);
    void CloseBoard(std::string name);
    bool IsBoardOpen(std::string_view name) const { return m_openBoard == name; }

    struct Level {
        engine::Ref<engine::Button> button;
        engine::Ref<engine::Label> label;
    };
    std::array<Level, LevelCount> m_levels;

private:
    void OnClickLevel(int index);
    void OnClickAddEnergy();
    void OnClickBuyEnergy();
    void OnWatched();
    void OnEnergyCame();
    // The display's counters take the place of its own, while something is won or bought over the map.
    void MakeRoomForCounters();
    void PlaceButtons() const;
    void RefreshVideo();
    engine::Object MaskOf(const std::string& board) const;

    const PlacementID m_video;
    const char* const m_videoEvent;
    std::optional<VideoButton> m_videoButton;
    std::string m_openBoard;  // empty for none
    int m_visit = 0;          // changes whenever the player comes or leaves
    int64_t m_shownSeconds = -1;
};
