// The player chooses a name and one of the game's heads, or logs in to the social platform, which knows both. What
// shows a player to others asks first:
//
//     if (LocalUser::Current.NeedChangeName())
//         return UIChangeName::ShowChangeNameUI(Localization::Get("UIAddFriendChangeName"), Tied([this] { Add(); }),
//                                               UIChangeName::Wanted::OwnName);
#pragma once

#include <string>

#include "engine/scene/TextInput.h"
#include "social/HeadChoice.h"
#include "ui/UIWindow.h"

class UIChangeName : public UIWindow {
public:
    // The name that the game has given him will do, unless friends shall know him by it.
    enum class Wanted { AnyName, OwnName };
    // `str` tells why. The action runs when the player has changed the name; never where he closes the window instead.
    static void ShowChangeNameUI(const std::string& str, engine::Call callback, Wanted wanted = Wanted::AnyName);

    void OnCreate() override;
    void OnShow() override;
    void OnHide() override;

private:
    void SelectHead(int index);
    void RefreshOKBtnState() const;
    void Tell(const char* text) const;
    bool IsRefused(std::string name) const;
    void Submit();
    void LogInSocially() const;
    static bool HasSocialButton();

    engine::Ref<engine::TextInput> m_nameTxt;
    std::array<engine::Object, HeadChoice::Count> m_heads;
    std::string m_headNum;
    engine::Object m_socialLoginBtn;
    Wanted m_wanted = Wanted::AnyName;
    engine::Call m_callback;
};
