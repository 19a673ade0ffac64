// Where the rows of the store stand, and how its tabs show which one is chosen: each title has a template of its own.
#pragma once

#include <string>

#include "engine/base/Math.h"

struct StoreLayout {
    int ItemColumns = 4;
    engine::Vector2 ItemStep{140, 200};
    engine::Vector2 FirstPack{-150, 270}, PackStep{300, 285};
    float BagStep = 220;
    const char* PackButton = "BtnMid";
    bool HasSlidingMark = false;  // else the chosen tab has another picture

    // Of the running title.
    static StoreLayout Current();
    // The picture of a tab, 0 to 2, where no mark slides.
    static std::string TabPicture(int tab, bool isChosen);
};
