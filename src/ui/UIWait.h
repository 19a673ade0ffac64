// The wait box: it stands while something outside the game finishes, such as a payment. It ends when its owner says so,
// when the player cancels, or at its time-out.
//
//     UIWait* wait = UIWindowManager::Singleton->GetUIWindow<UIWait>();
//     wait->StartWait(60, Localization::Get("UIPayWait"));
//     …
//     wait->EndWait();
#pragma once

#include "core/BackEnd.h"
#include "engine/scene/Label.h"
#include "ui/CloudAnswers.h"
#include "ui/UIWindow.h"

class UIWait : public UIWindow {
public:
    using Action = engine::Call;

    // After `sec` seconds the wait is given up: the box goes, and the time-out action runs in the place of the finish
    // action. A box that stands apart from the pop-ups and has no such action stays, and tells the player.

    // Over the current pop-up, which comes back. The player can cancel after 5 s.
    void StartWait(float sec, const std::string& textStr, Action finishCallBack = {}, Action timeOutCallBack = {});
    // Apart from the pop-ups, and without cancelling.
    void StartWaitWithoutPop(float sec, const std::string& textStr, Action finishCallBack = {},
                             Action timeOutCallBack = {});
    // In the place of the current pop-up.
    void StartWaitWithParam(float sec, const std::string& textStr, engine::Callback<void(KiiLoginState)> finishCallBack,
                            Action timeOutCallBack = {});
    // Apart from the pop-ups. There is no reward where the code is not good for one.
    void StartWaitRewardCode(float sec, const std::string& textStr,
                             engine::Callback<void(RewardState, const CloudReward*)> finishCallBack,
                             Action timeOutCallBack = {});

    // Each ends the wait of its kind and runs its finish action. The first does nothing while the box is hidden.
    void EndWait();
    void EndWaitWithoutPop();
    void EndWait(KiiLoginState state);
    void EndWait(RewardState state, const CloudReward* reward);

    void SetString(const std::string& str);
    // Seconds after which the player can cancel; 0 for never.
    void SetCancelDisplayTime(float second) { m_cancelTime = second; }
    // Runs where the player closes the box before this wait is over.
    void SetCancelAction(Action action) { m_cancelFunc = std::move(action); }
    void OnCancel() { Close(); }

    void OnCreate() override;
    void OnShow() override;
    void OnHide() override;
    void OnCloseWindow() override;
    void OnUpdate() override;

private:
    void ShowBusy(bool isBusy);
    void Arm(float sec, const std::string& textStr, Action timeOutCallBack);
    void TimeOut();
    template <typename... Answer>
    void Finish(engine::Callback<void(Answer...)>& waiting, std::type_identity_t<Answer>... answer);

    engine::Ref<engine::Label> m_msgLabel;
    engine::Object m_CancelBtn, m_timeout, m_loading;
    double m_waitStartTime = 0;  // 0: no time-out is armed
    float m_timeOut = 0;
    float m_cancelTime = 0;
    Action m_finishFunc, m_timeOutFunc, m_cancelFunc;
    engine::Callback<void(KiiLoginState)> m_finishFuncWithParam;
    engine::Callback<void(RewardState, const CloudReward*)> m_finishFuncRewardCode;
};
