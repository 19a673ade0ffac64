// A button that plays a video and pays for it. It asks whether there is one when it appears, after each ad, and else
// once a second. Without one it is hidden, or grey:
//
//     std::optional<VideoButton> m_video;  // of a window
//     m_video.emplace(*this, "WatchBtn", VideoButton::Offer{.Placement = PlacementID::freeLife,
//                                                          .Reward = [this] { GiveHeart(); }});
//
// The reward comes once, when the video was watched and the game runs again, unless the window has closed meanwhile.
// Grant and store it before anything shows it. After a video that paid nothing the button is there again.
#pragma once

#include <functional>
#include <optional>
#include <string>

#include "core/BuildEnums.h"
#include "core/VideoTip.h"
#include "engine/scene/Button.h"
#include "ui/UIWindow.h"

class VideoButton : public engine::Living {
public:
    enum class Look { Hidden, Grey };  // a build without ads has no button in either case
    struct Offer {
        PlacementID Placement = PlacementID::levelEnd;
        std::function<void()> Reward = {};
        // What else must hold. Whoever changes it calls Refresh.
        std::function<bool()> IsOffered = {};
        Look WithoutVideo = Look::Hidden;
        std::string Board = {};  // the object that is hidden with the button, where it isn't the button itself
        // Asks the player before the video, where the operator wants that.
        std::function<VideoTip::Offer()> Question = {};
        std::function<void()> Declined = {};
        // The player wants the video: for reports, and for pauses that count from then.
        std::function<void()> Begins = {};
    };

    VideoButton(UIWindow& window, std::string_view button, Offer offer);
    // For a button that somebody else shows, and whose taps he hands over. Without a window, what it offers lasts as
    // long as this object.
    explicit VideoButton(Offer offer, UIWindow* window = nullptr);

    // Asks now, and shows the button accordingly.
    void Refresh();
    // There is a video, and it is offered.
    bool CanPlay();
    // What the button does.
    void Tap();

private:
    void Watch();
    void Show();
    bool HasVideo();
    void Play();
    engine::Call WhileThere(std::function<void()> call) const;

    const Offer m_offer;
    const std::string m_id;  // the placement's
    UIWindow* const m_window;
    engine::Ref<engine::Button> m_button;
    engine::Object m_board;
    bool m_wasSeen = false, m_hasVideo = false;
    std::optional<double> m_asked;  // on the application's clock
    int m_endedAds = 0;             // when it was asked
};
