// Who a player is: how far he has come, his pets, and how many like him. The player chooses his own head and name here.
//
//     UIUserInfo::ShowDetailsByUserId(friend.FriendUserId);
#pragma once

#include <array>
#include <string>

#include "cloud/CloudGameUser.h"
#include "engine/base/Life.h"
#include "rewards/PetManager.h"
#include "ui/ListRows.h"
#include "ui/UIWindow.h"

class UIUserInfo : public UIWindow {
public:
    // The player himself without an id, or by his own or his account's name. Nothing happens in a level.
    static void ShowDetailsByUserId(const std::string& userId);

    void OnCreate() override;
    void OnShow() override;
    void OnHide() override;
    void OnRecordChanged() override;
    void OnCloseWindow() override;

private:
    void ShowMyDetials();
    void ShowOther();
    void ShowOtherUserDetials(const CloudGameUser& player);
    void ShowFigures(const std::string& name, const std::string& head, std::array<int, 4> figures);
    void ShowLikes(int likes) const;
    void RefreshPetList(const PetManager::PetMap& pets, bool isOwn);
    void ToggleHeads();
    void SelectHead(int index);
    void ShowTip(const char* key);
    void FoldAll() const;
    void Like();

    engine::Ref<ListRows> m_pets;
    std::string m_currendUserId;  // of another player; empty for the player himself
    engine::Living m_question;    // for that player's record
};
