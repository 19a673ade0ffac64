#include "notices/UIComment.h"

#include "core/GameAudio.h"
#include "core/ServerFlag.h"
#include "engine/scene/Label.h"
#include "engine/scene/Localization.h"
#include "engine/scene/Sprite.h"
#include "map/MapUI.h"

namespace {

constexpr int StarCount = 5;

}  // namespace

void UIComment::OnCreate() {
    UIWindow::OnCreate();
    for (int i = 0; i < StarCount; ++i)
        m_stars.push_back(AddButtonClick("Star" + std::to_string(i + 1), [this, i] { OnStarClick(i); }));
    AddButtonClick("OKBtn", [this] { OnOk(); });
}

void UIComment::OnOpen() {
    UIWindow::OnOpen();
    GetChildComponent<engine::Label>("CommentInfoTxt")->SetText(engine::Localization::Get("UICommentInfo1"));
    GameAudio::PlaySound("BoardIn");
    OnStarClick(-1);
}

void UIComment::OnStarClick(int index) {
    m_StarIndex = index;
    for (int i = 0; i < StarCount; ++i)
        m_stars[i]->Owner().Get<engine::Sprite>()->SetSprite(i <= index ? "starComment" : "starComment1");
    GetChildComponent<engine::Button>("OKBtn")->SetEnabled(index >= 0);
}

void UIComment::OnOk() {
    constexpr int GoodFrom = 3;
    const bool isRewarded = ServerFlag::Instance().GetIntFlag("OpenGoldRate") == 1;
    if (!isRewarded) MapUI::NeedPopRate = 1;
    Close();
    GetChildComponent<engine::Label>("CommentInfoTxt")->SetText(engine::Localization::Get("UICommentInfo2"));
    if (isRewarded && m_StarIndex >= GoodFrom) MapUI::PopRate();
}
