// Friends of the player on the social platform who don't play yet, drawn at random. He chooses whom to invite.
#pragma once

#include <string>
#include <vector>

#include "engine/scene/Toggle.h"
#include "ui/ListRows.h"
#include "ui/UIWindow.h"

class UIInviteFriendsPop : public UIWindow {
public:
    // At most so many. The action runs when the window closes.
    void ShowFriends(int limitCount, engine::Call callback);

    void OnCreate() override;
    void OnOpen() override;
    void OnCloseWindow() override;

private:
    void ShowHead(engine::Object head, size_t place, const std::string& name, const std::string& picture);
    void SelectAll();

    engine::Ref<ListRows> m_socialHeads;
    engine::Ref<engine::Toggle> m_selectAllToggle;
    engine::Call m_callBack;
};
