// Asks the player whether he wants to watch a video, before it starts. Until the ads take the role nobody is asked, and
// the video starts at once.
#pragma once

#include <string>

#include "engine/base/Life.h"
#include "engine/base/Role.h"

class VideoTip : public engine::Role<VideoTip> {
public:
    struct Offer {
        std::string Title = {}, Text = {};  // as they are shown
        std::string Icon = {};              // a picture of UISingle
        bool IsSubWindow = true;
        bool IsApart = false;  // who asks is no pop-up, and would go with the one that he belongs to
    };
    // One of the two actions runs, once.
    virtual void ShowADTip(const Offer&, const engine::Call& watch, const engine::Call& /*cancel*/ = {}) { watch(); }
};
