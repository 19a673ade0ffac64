/*
 * Shows the first unread notice of the cloud store, marks it as read and sizes the board to its
 * text. FitBoard leaves in m_hidden how much of the text doesn't fit, and OnUpdate compares this
 * with the scroll position to switch the arrow. OnOk acts on the kept copy of the notice.
 */
#include "notices/UIServerNotice.h"

#include <algorithm>

#include "cloud/CloudStore.h"
#include "core/StoreFront.h"
#include "engine/scene/Label.h"
#include "engine/scene/Sprite.h"
#include "engine/services/Device.h"
#include "ui/LayoutParts.h"

int UIServerNotice::UnreadCount() {
    const CloudStore* const store = CloudStore::Instance;
    return store == nullptr ? 0 : static_cast<int>(std::ranges::count(store->LocalNotice, false, &NoticeItem::IsRead));
}

void UIServerNotice::OnCreate() {
    UIWindow::OnCreate();
    m_text = GetChildComponent<engine::ScrollView>("View");
    m_more = mUIObject.Find("More");
    AddButtonClick("OKBtn", [this] { OnOk(); });
    AddButtonClick("CloseBtn", [this] { Close(); });
}

void UIServerNotice::OnShow() {
    UIWindow::OnShow();
    std::vector<NoticeItem>& notices = CloudStore::Instance->LocalNotice;
    const auto notice = std::ranges::find(notices, false, &NoticeItem::IsRead);
    if (notice == notices.end()) return;
    // Marked before the player answers, so UnreadCount in OnOk counts the other notices only.
    notice->IsRead = true;
    CloudStore::Instance->KeepNotices();
    m_notice = *notice;
    GetChildComponent<engine::Label>("MessageLabel")->SetText(m_notice.DialogContent);
    // The label must have its text by now, because FitBoard measures it.
    FitBoard();
}

// An arrow tells that there is more.
void UIServerNotice::OnUpdate() {
    constexpr float Little = 20;
    UIWindow::OnUpdate();
    m_more.SetActive(m_text->Scrolled().y < m_hidden - Little);
}

void UIServerNotice::FitBoard() {
    constexpr float Margin = 10, Most = 520;
    const engine::Ref<engine::Panel> view = GetChildComponent<engine::Panel>("View");
    const engine::Ref<engine::Sprite> inset = GetChildComponent<engine::Sprite>("Inset");
    const float text = GetChildComponent<engine::Label>("MessageLabel")->Size().y + 2 * view->ClipSoftness.y;
    const float shown = std::min(text, Most);
    // A text of 700 with its soft edges shows 520 and hides 180, so the arrow goes out once 160 is
    // scrolled. A text of 300 hides 0, and the arrow stays off at rest.
    m_hidden = text - shown;
    view->ClipSize = {inset->Width() - 2 * Margin, shown};
    inset->SetHeight(shown + 2 * Margin);
    m_more.SetLocalY(-inset->Height() / 2);
    GetChildComponent<FittedBoard>("Content")->Fit();
    m_text->ResetPosition();
}

void UIServerNotice::OnOk() {
    if (m_notice.OKType == "url") {
        if (!engine::Device::OpenAddress(m_notice.OKContent)) Close();
    } else if (m_notice.OKType != "ui") {
        Close();
    } else if (m_notice.OKContent == "UIStore") {
        // The window comes back after the store where there is another one to be read.
        StoreFront::Current().PopUp(StoreTab::COIN, UnreadCount() > 0, "ServerNotice");
    }
}
