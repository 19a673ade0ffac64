/*
 * Adds to UIAddFriend a button that sends every suggested player a request, and leads whoever
 * declines on to the map's next offer.
 */
#include "social/UIAddFriendRecommend.h"

#include "engine/scene/Button.h"
#include "map/MapController.h"

void UIAddFriendRecommend::OnCreate() {
    UIAddFriend::OnCreate();
    AddButtonClick("OneKeyBtn", [this] { OneKeyAddBtn(); });
    AddButtonClick("CancelBtn", [this] { OnBackKey(); });
}

void UIAddFriendRecommend::OnShow() {
    UIAddFriend::OnShow();
    GetChildComponent<engine::Button>("OneKeyBtn")->SetEnabled(true);
}

bool UIAddFriendRecommend::OnBackKey() {
    Close();
    MapController::OfferNext();
    return true;
}

void UIAddFriendRecommend::OneKeyAddBtn() {
    // Asked once, before the loop; otherwise OnAddFriend would ask again for each row.
    if (!HasName()) return;
    for (size_t i = 0; i < m_friendNominations.size(); ++i) OnAddFriend(i);
    GetChildComponent<engine::Button>("OneKeyBtn")->SetEnabled(false);
    Close();
}
