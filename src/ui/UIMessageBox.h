// The one message box: a text with an OK button, or with two buttons to choose from. A new message takes the place of
// the old one.
//
//     UIMessageBox::Show(Localization::Get("NoNetwork"), true);
//     UIMessageBox::ShowConfirm(text, true, [] { UIWindow::ClosePopUp(); }, [] { … });
//
// The box closes itself after OK. After the two buttons, their actions close it.
#pragma once

#include "core/PurchasedItem.h"
#include "engine/scene/Label.h"
#include "engine/scene/Sprite.h"
#include "ui/UIWindow.h"

class UIMessageBox : public UIWindow {
public:
    using Action = engine::Call;

    enum class ButtonMode { LeftOk_RightCancle, LeftCancel_RightOK, JustOK };

    static constexpr const char* DefaultTitle = "UIMessageTitle";

    // Pops the box up through the current state: over the pop-up, which comes back afterwards, or in its place. The
    // action runs when the box begins to hide. `title` is the key of a text.
    static void Show(const std::string& msg, bool issub, Action func = {}, const std::string& title = DefaultTitle);
    // An empty caption leaves the one that the button has.
    static void ShowConfirm(const std::string& msg, bool issub, Action left, Action right,
                            const std::string& leftTxt = {}, const std::string& rightTxt = {},
                            const std::string& title = DefaultTitle);
    // The same, apart from the pop-ups of the state.
    static void ShowConfirmAsWindow(const std::string& msg, Action left, Action right, const std::string& leftTxt = {},
                                    const std::string& rightTxt = {}, const std::string& title = DefaultTitle);

    // Runs once at OK, before the box hides; never where the box is closed otherwise.
    static void SetMidButtonAction(Action mid);
    // Of the text, until the box is hidden.
    static void SetFontSize(int size);
    // An answer takes something from the player for good, so none counts before he could see the question. Call it
    // after ShowConfirm.
    static void MustBeSeen();
    // Shows an item beside the text, until the box is hidden. Call it after Show.
    static void SetItemIcon(PurchasedItem item);

    void SetString(const std::string& str);
    void SetFunc(Action func) { m_finishedFunc = std::move(func); }
    ButtonMode MessageMode() const { return m_btmode; }
    void SetMessageMode(ButtonMode mode);

    void OnMidButton();
    void OnLeftButton();
    void OnRightButton();

    bool OnBackKey() override;
    void OnCreate() override;
    void OnShow() override;
    void OnHide() override;
    void OnCloseWindow() override;
    void OnShowEffectPlayOver() override;
    void OnHideEffectPlayOver() override;
    void OnShowEffectPlayOver(const std::string& effectName) override;
    void OnHideEffectPlayOver(const std::string& effectName) override;

private:
    void Ask(const std::string& msg, Action left, Action right, const std::string& leftTxt,
             const std::string& rightTxt);
    void SetTitle(const std::string& key);
    void SetMustBeSeen(bool must) const;
    void LogWith(const char* event) const;

    engine::Ref<engine::Label> m_msgLabel, m_titleLabel, m_leftTxt, m_rightTxt;
    engine::Ref<engine::Sprite> spriteGetItem;
    engine::Object m_leftBtn, m_rightBtn, m_midBtn;
    engine::Vector3 m_leftBtnPos, m_rightBtnPos;  // as the template has them
    Action m_finishedFunc, m_left, m_right, m_mid;
    ButtonMode m_btmode = ButtonMode::LeftCancel_RightOK;
    float m_storeSize = 0;  // the text's own size while it has another; 0 while it has not
};
