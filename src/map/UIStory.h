// An area's story: what those who live there say, letter by letter. A press shows the next line, and after the last one
// the story goes on in the way that the caller wants; the window stays until it is closed.
#pragma once

#include <deque>

#include "engine/scene/Label.h"
#include "engine/scene/Sprite.h"
#include "leveldata/TableRecords.h"
#include "ui/PressReceiver.h"
#include "ui/UIWindow.h"

class UIStory : public UIWindow {
public:
    // The lines of the area that the player has reached. The action runs at the press after the last one.
    void ShowAreaText(engine::Call afterDialog);
    // A single line of a story.
    void ShowBlockText(const StoryData& line, engine::Call afterDialog);

    void OnCreate() override;
    void OnOpen() override;
    // The back key turns the page, too: a story is heard to its end.
    bool OnBackKey() override;

private:
    void Begin(engine::Call afterDialog);
    void OnTouchBegin();
    void ShowNextLine();

    engine::Ref<engine::Typewriter> m_dialogTypeWriter;
    engine::Ref<engine::Label> m_dialogLabel;
    engine::Ref<engine::Sprite> m_headSprite;
    engine::Call m_afterDialogFunc;
    std::deque<StoryData> m_Tips;  // still to come
};
