#include "social/UIAddFriendRecommend.h"

#include "engine/scene/Button.h"
#include "map/MapController.h"

void UIAddFriendRecommend::OnCreate() {
    UIAddFriend::OnCreate();
    AddButtonClick("OneKeyBtn", [this] { OneKeyAddBtn(); });
    AddButtonClick("CancelBtn", [] { MapController::Instance->OnStageClicked(0); });
}

void UIAddFriendRecommend::OnShow() {
    UIAddFriend::OnShow();
    GetChildComponent<engine::Button>("OneKeyBtn")->SetEnabled(true);
}

void UIAddFriendRecommend::OneKeyAddBtn() {
    if (!HasName()) return;
    for (size_t i = 0; i < m_friendNominations.size(); ++i) OnAddFriend(i);
    GetChildComponent<engine::Button>("OneKeyBtn")->SetEnabled(false);
    Close();
}
