// The wait box: it stands while something outside the game finishes, such as a payment. Whoever starts a wait gets its
// number, and ends it with that:
//
//     UIWait& box = *UIWindowManager::Singleton->GetUIWindow<UIWait>();
//     m_wait = box.StartWait(60, Localization::Get("UIPayWait"));
//     …
//     box.EndWait(m_wait);
//
// A wait is also over when the player closes the box, or at its time-out. Its number ends nothing then. It runs on
// while another window covers the box, and when a second one begins, whose text the box shows meanwhile.
#pragma once

#include <optional>
#include <string>
#include <variant>
#include <vector>

#include "core/BackEnd.h"
#include "engine/scene/Label.h"
#include "ui/CloudAnswers.h"
#include "ui/UIWindow.h"

class UIWait : public UIWindow {
public:
    using Action = engine::Call;

    // After `sec` seconds the wait is given up: the time-out action runs in the place of the finish action. A box that
    // stands apart from the pop-ups and has no such action stays, and tells the player.

    // Over the current pop-up, which comes back. The player can cancel after 5 s.
    int StartWait(float sec, const std::string& textStr, Action finishCallBack = {}, Action timeOutCallBack = {});
    // Apart from the pop-ups, and without cancelling.
    int StartWaitWithoutPop(float sec, const std::string& textStr, Action finishCallBack = {},
                            Action timeOutCallBack = {});
    // In the place of the current pop-up.
    int StartWaitWithParam(float sec, const std::string& textStr, engine::Callback<void(KiiLoginState)> finishCallBack,
                           Action timeOutCallBack = {});
    // Apart from the pop-ups. There is no reward where the code is not good for one.
    int StartWaitRewardCode(float sec, const std::string& textStr,
                            engine::Callback<void(RewardState, const CloudReward*)> finishCallBack,
                            Action timeOutCallBack = {});

    // Each ends a wait of its kind and runs its finish action.
    void EndWait(int wait);
    void EndWait(int wait, KiiLoginState state);
    void EndWait(int wait, RewardState state, const CloudReward* reward);

    // Of the latest wait.

    void SetString(const std::string& str);
    // Seconds after which the player can cancel; 0 for never.
    void SetCancelDisplayTime(float second);
    // Runs where the player closes the box before this wait is over.
    void SetCancelAction(Action action);

    void OnCancel();

    void OnCreate() override;
    void OnShow() override;
    void OnCloseWindow() override;
    void OnUpdate() override;

private:
    using FinishAction = std::variant<Action, engine::Callback<void(KiiLoginState)>,
                                      engine::Callback<void(RewardState, const CloudReward*)>>;
    struct Wait {
        int Number = 0;
        std::string Text;
        bool IsPopUp = false;
        double Start = 0;
        float TimeOut = 0, CancelTime = 0;
        FinishAction OnFinish;
        Action OnTimeOut, OnCancel;
    };

    int Begin(float sec, const std::string& textStr, FinishAction finish, Action timeOut, bool isPopUp);
    bool HasTimedOut(int number) const;
    void GiveUp(int number);
    std::optional<Wait> Take(int number);
    template <typename... Answer>
    void Finish(int number, Answer... answer);
    void ShowLatest();
    void ShowBusy(bool isBusy);

    engine::Ref<engine::Label> m_msgLabel;
    engine::Object m_CancelBtn, m_timeout, m_loading;
    std::vector<Wait> m_waits;  // the latest one at the end
    int m_lastNumber = 0;
};
