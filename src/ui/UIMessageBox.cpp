/*
 * Fills and shows the single message box that all callers share. The static methods write the
 * text, the buttons and the actions into it and then show it, so a new message overwrites what the
 * former one left there. OK runs m_mid and closes the box, while the left and right buttons only
 * run their actions. OnHide takes back what was lent to one message, that is the icon, the font
 * size and m_mid, and then runs m_finishedFunc.
 */
#include "ui/UIMessageBox.h"

#include "engine/base/Log.h"
#include "engine/scene/Button.h"
#include "engine/scene/Localization.h"
#include "ui/UIToolkits.h"
#include "ui/UIWindowManager.h"

namespace {

UIMessageBox& Box() {
    return *UIWindowManager::Singleton->GetUIWindow<UIMessageBox>();
}

std::string Text(const engine::Vector3& value) {
    return "(" + std::to_string(value.x) + ", " + std::to_string(value.y) + ", " + std::to_string(value.z) + ")";
}

void SetCaption(const engine::Ref<engine::Label>& label, const std::string& caption) {
    if (label && !caption.empty()) label->SetText(caption);
}

}  // namespace

void UIMessageBox::Show(const std::string& msg, bool issub, Action func, const std::string& title) {
    engine::Log::Info("MessageBox-Show");
    UIMessageBox& box = Box();
    box.SetMessageMode(ButtonMode::JustOK);
    box.SetString(msg);
    box.SetFunc(std::move(func));
    box.PopUp(issub);
    box.SetTitle(title);
}

void UIMessageBox::ShowConfirm(const std::string& msg, bool issub, Action left, Action right,
                               const std::string& leftTxt, const std::string& rightTxt, const std::string& title) {
    engine::Log::Info("MessageBox-ShowConfirm");
    UIMessageBox& box = Box();
    box.Ask(msg, std::move(left), std::move(right), leftTxt, rightTxt);
    box.PopUp(issub);
    box.SetTitle(title);
}

void UIMessageBox::ShowConfirmAsWindow(const std::string& msg, Action left, Action right, const std::string& leftTxt,
                                       const std::string& rightTxt, const std::string& title) {
    UIMessageBox& box = Box();
    box.Ask(msg, std::move(left), std::move(right), leftTxt, rightTxt);
    box.ShowWindow();
    box.SetTitle(title);
}

void UIMessageBox::Ask(const std::string& msg, Action left, Action right, const std::string& leftTxt,
                       const std::string& rightTxt) {
    SetMessageMode(ButtonMode::LeftCancel_RightOK);
    // Undoes what an earlier question may have asked for. This is why MustBeSeen has to come after
    // the question is shown.
    SetMustBeSeen(false);
    SetString(msg);
    m_left = std::move(left);
    m_right = std::move(right);
    SetCaption(m_leftTxt, leftTxt);
    SetCaption(m_rightTxt, rightTxt);
}

void UIMessageBox::MustBeSeen() {
    Box().SetMustBeSeen(true);
}
void UIMessageBox::SetMustBeSeen(bool must) const {
    // Concerns the two answers only; the OK button isn't held back. Both buttons must exist.
    for (const engine::Object& answer : {m_leftBtn, m_rightBtn}) answer.Get<engine::Button>()->MustBeSeen = must;
}

void UIMessageBox::SetMidButtonAction(Action mid) {
    // Kept until OK is tapped or the box hides, whichever comes first.
    Box().m_mid = std::move(mid);
}

void UIMessageBox::SetFontSize(int size) {
    UIMessageBox& box = Box();
    // Only the first change stores the text's own size. With 30 as its own, a call with 20 and
    // then one with 24 still leaves 30 to be restored in OnHide.
    if (box.m_storeSize == 0) box.m_storeSize = box.m_msgLabel->FontSize();
    box.m_msgLabel->SetFontSize(static_cast<float>(size));
}

void UIMessageBox::SetItemIcon(PurchasedItem item) {
    const engine::Ref<engine::Sprite>& icon = Box().spriteGetItem;
    if (!icon) return;
    icon->SetSprite(NameOf(item));
    icon->Owner().SetActive(true);
}

void UIMessageBox::SetString(const std::string& str) {
    m_msgLabel->SetText(str);
}

void UIMessageBox::SetTitle(const std::string& key) {
    // Looks the key up, so a finished text doesn't belong here. A box without a title label is
    // left as it is.
    if (m_titleLabel) m_titleLabel->SetText(engine::Localization::Get(key));
}

void UIMessageBox::SetMessageMode(ButtonMode mode) {
    m_btmode = mode;
    const bool hasChoice = mode != ButtonMode::JustOK;
    m_midBtn.SetActive(!hasChoice);
    m_leftBtn.SetActive(hasChoice);
    m_rightBtn.SetActive(hasChoice);
    if (!hasChoice) return;
    const bool isSwapped = mode == ButtonMode::LeftOk_RightCancle;
    // Only the places are swapped: the left button still runs m_left, even when it stands on the
    // right. The places come from the template and not from the buttons' present positions, so
    // repeated changes of mode don't mix them up.
    m_leftBtn.SetLocalPosition(isSwapped ? m_rightBtnPos : m_leftBtnPos);
    m_rightBtn.SetLocalPosition(isSwapped ? m_leftBtnPos : m_rightBtnPos);
}

void UIMessageBox::OnMidButton() {
    // Must run before Close, since hiding the box drops m_mid. The order at OK is therefore m_mid
    // first, then m_finishedFunc from OnHide.
    if (const Action action = std::exchange(m_mid, nullptr)) action();
    Close();
}
void UIMessageBox::OnLeftButton() {
    // Runs a copy, because the action may ask the next question and so replace m_left while it is
    // running. m_left is kept, since the box stays open unless the action closes it.
    if (const Action action = m_left) action();
}
void UIMessageBox::OnRightButton() {
    if (const Action action = m_right) action();
}
bool UIMessageBox::OnBackKey() {
    // Neither answer runs, and m_mid is dropped in OnHide, but the action given to Show still
    // comes when the box hides.
    Close();
    return true;
}

void UIMessageBox::OnCreate() {
    UIWindow::OnCreate();
    m_msgLabel = GetChildComponent<engine::Label>("MessageLabel");
    m_titleLabel = mUIObject.Get<engine::Label>("Title");
    spriteGetItem = mUIObject.Get<engine::Sprite>("SpriteGetItem");
    m_leftBtn = AddButtonClick("LeftBtn", [this] { OnLeftButton(); })->Owner();
    m_rightBtn = AddButtonClick("RightBtn", [this] { OnRightButton(); })->Owner();
    m_midBtn = AddButtonClick("MidBtn", [this] { OnMidButton(); })->Owner();
    m_leftTxt = UIToolkits::FindComponent<engine::Label>(m_leftBtn);
    m_rightTxt = UIToolkits::FindComponent<engine::Label>(m_rightBtn);
    // From now on the callers write the captions.
    for (const engine::Ref<engine::Label>& caption : {m_leftTxt, m_rightTxt})
        if (const auto text = caption ? caption->Owner().Get<engine::LocalizedText>() : nullptr) text->DestroyNow();
    // Taken before SetMessageMode below, which places the buttons by these values; in the other
    // order both would land on the same spot.
    m_leftBtnPos = m_leftBtn.LocalPosition();
    m_rightBtnPos = m_rightBtn.LocalPosition();
    SetMessageMode(m_btmode);
    UIToolkits::SetActive(spriteGetItem, false);
    engine::Log::Info("MessageBox-OnCreate");
}

void UIMessageBox::OnShow() {
    UIWindow::OnShow();
    engine::Log::Info("MessageBox-OnShow");
}

void UIMessageBox::OnHide() {
    UIWindow::OnHide();
    // Everything is put back before m_finishedFunc runs. If that action shows another message with
    // an icon or a font size, resetting afterwards would wipe them out.
    UIToolkits::SetActive(spriteGetItem, false);
    if (m_storeSize != 0) m_msgLabel->SetFontSize(std::exchange(m_storeSize, 0.0f));
    m_mid = nullptr;  // closed without OK; it isn't for the next message
    // The action may show the next message.
    if (const Action action = std::exchange(m_finishedFunc, nullptr)) action();
    engine::Log::Info("MessageBox-OnHide");
}

void UIMessageBox::OnCloseWindow() {
    UIWindow::OnCloseWindow();
    engine::Log::Info("MessageBox-OnCloseWindow");
}

void UIMessageBox::LogWith(const char* event) const {
    if (!mUIObject) return;
    // Numbers come with six decimals, as in "Position:(0.000000, 12.500000, 0.000000)".
    engine::Log::Info(std::string("MessageBox-") + event + "- Active:" + (mUIObject.IsActive() ? "True" : "False") +
                      " Position:" + Text(mUIObject.LocalPosition()) + " Scale:" + Text(mUIObject.LocalScale()) +
                      " Alpha:" + std::to_string(engine::AlphaOf(mUIObject)));
}

void UIMessageBox::OnShowEffectPlayOver() {
    UIWindow::OnShowEffectPlayOver();
    LogWith("OnShowEffectPlayOver");
}
void UIMessageBox::OnHideEffectPlayOver() {
    UIWindow::OnHideEffectPlayOver();
    LogWith("OnHideEffectPlayOver");
}
void UIMessageBox::OnShowEffectPlayOver(const std::string& effectName) {
    // The overloads that take an effect's name only log; they don't call those of UIWindow, unlike
    // the ones without a name.
    engine::Log::Info("MessageBox-OnShowEffectPlayOver:" + effectName);
}
void UIMessageBox::OnHideEffectPlayOver(const std::string& effectName) {
    engine::Log::Info("MessageBox-OnHideEffectPlayOver:" + effectName);
}
