// Shows what the operator tells the players: one notice that wasn't read yet with each opening.
#pragma once

#include "cloud/NoticeItem.h"
#include "engine/scene/ScrollView.h"
#include "ui/UIWindow.h"

class UIServerNotice : public UIWindow {
public:
    // How many wait to be read.
    static int UnreadCount();

    void OnCreate() override;
    void OnShow() override;
    void OnUpdate() override;
    bool IsOver() override { return UnreadCount() == 0; }

private:
    // The board is as high as the notice; a long one scrolls.
    void FitBoard();
    void OnOk();

    NoticeItem m_notice;
    engine::Ref<engine::ScrollView> m_text;
    engine::Object m_more;  // the arrow
    float m_hidden = 0;     // of the text, below the board
};
