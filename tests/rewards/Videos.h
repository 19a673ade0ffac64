// Advertising whose videos are all there, and are watched to their end at once.
#pragma once

#include "core/IAdsAdapter.h"

struct Videos : IAdsAdapter {
    Videos() { Take(); }
    bool CanPlayVideo(const std::string&) override { return true; }
    void ShowVideo(engine::Call callBack, const std::string&) override { Watch(callBack); }
    bool IsGiftAdAvailable(const std::string&) override { return true; }
    void ShowGiftAd(engine::Call callBack, const std::string&) override { Watch(callBack); }

    int Watched = 0;
    std::function<void()> Meanwhile;

private:
    void Watch(const engine::Call& reward) {
        ++Watched;
        if (Meanwhile) Meanwhile();
        reward();
    }
};
