#include "core/BaseApplication.h"

#include <atomic>
#include <vector>

#include "core/BaseManager.h"
#include "core/GameEnviroment.h"
#include "core/State.h"
#include "core/Timer.h"
#include "engine/app/Input.h"
#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "engine/base/Time.h"
#include "engine/render/Screen.h"
#include "engine/services/Jobs.h"

namespace {

// A completion that waits for its job, or for the next frame.
struct ThreadBind {
    std::function<void()> callback;
    std::shared_ptr<bool> isEnd = std::make_shared<bool>(false);
};

std::vector<ThreadBind> s_threadBinds;

}  // namespace

BaseApplication::BaseApplication() {
    if (BaseSingleton != nullptr) throw engine::Error("there is an application already");
    BaseSingleton = this;
    CalcWH();
}

BaseApplication::~BaseApplication() { BaseSingleton = nullptr; }

void BaseApplication::CalcWH() {
    constexpr float FullHeight = 1136;
    Width = engine::Screen::Width();
    Height = engine::Screen::Height();
    IsWideMode = engine::Screen::IsWide();
    Factor3D = FullHeight / static_cast<float>(Height);
    engine::Log::Info("Width = " + std::to_string(Width) + "Height = " + std::to_string(Height) +
                      "Factor = " + std::to_string(Factor3D));
}

void BaseApplication::ChangeState(StateEnum state) {
    if (mCurGameState != nullptr) mOldGameState = mCurGameState;
    mCurGameState = CreateState(state);
    if (mCurGameState != nullptr) mCurGameState->InitState();
}

State* BaseApplication::CreateState(StateEnum state) {
    CurStateEnum = state;
    std::unique_ptr<State>& cached = m_stageMap[state];
    if (cached == nullptr) {
        cached = DoCreateState(state);
        if (cached != nullptr) cached->OnCreate();
    }
    return cached.get();
}

void BaseApplication::Update() {
    BaseManager::ReleaseReplaced();
    if (State* left = std::exchange(mOldGameState, nullptr)) left->DeInitState();
    if (mCurGameState != nullptr) mCurGameState->Update();
    DoUpdate();
    WindowSteps.Run();

    if (engine::Input::WentDown(engine::Input::Key::Back)) backKeyPress = true;
    if (backKeyPress && engine::Input::CameUp(engine::Input::Key::Back)) {
        backKeyPress = false;
        if (mCurGameState != nullptr) mCurGameState->OnBackKey();
    }
    RunCompletions();
}

void BaseApplication::DoUpdate() {
    if (const auto requested = std::exchange(m_changeStateNextFrame, std::nullopt)) ChangeState(*requested);
    Timer::Advance(engine::Time::FrameTime());
    Timer::Update();
    FrameSteps.Run();
}

void BaseApplication::FixedUpdate() {
    if (mCurGameState != nullptr) mCurGameState->FixedUpdate();
    DoFixedUpdate();
}

void BaseApplication::DoFixedUpdate() {
    FixedSteps.Run();
    if (m_bLoadingFinished) GameFixedSteps.Run();
}

void BaseApplication::RunAsync(std::function<void()> threadProc, std::function<void()> threadEndCb) {
    if (!GameEnviroment::Instance().EnableAsyncOperation) {
        if (threadProc) engine::Guard("job", threadProc);
        if (threadEndCb) threadEndCb();
        return;
    }
    const ThreadBind& bind = s_threadBinds.emplace_back(ThreadBind{std::move(threadEndCb)});
    engine::Jobs::Run(std::move(threadProc), [isEnd = bind.isEnd] { *isEnd = true; });
}

void BaseApplication::RunInMainThread(std::function<void()> threadEndCb) { RunAsync({}, std::move(threadEndCb)); }

void BaseApplication::RunCompletions() {
    // From the end, so that what a completion adds waits for the next frame.
    for (size_t i = s_threadBinds.size(); i-- > 0;) {
        if (!*s_threadBinds[i].isEnd) continue;
        const std::function<void()> callback = std::move(s_threadBinds[i].callback);
        s_threadBinds.erase(s_threadBinds.begin() + static_cast<std::ptrdiff_t>(i));
        if (callback) engine::Guard("completion of a job", callback);
    }
}
