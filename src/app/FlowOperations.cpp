/*
 * Leads from one screen to another by setting the flow, switching the two cameras, showing or
 * hiding the map and asking for the next state. The map and the display are made once and then
 * kept. Changes between map and title come in two steps: the first has both cameras ready, the
 * second turns off the one no longer needed. Longer changes happen behind the loading cover.
 */
#include "app/FlowOperations.h"

#include "app/LevelState.h"
#include "app/UILogin.h"
#include "core/BaseApplication.h"
#include "core/GameAudio.h"
#include "core/GameEnviroment.h"
#include "core/GlobalVars.h"
#include "core/Timer.h"
#include "engine/base/Errors.h"
#include "engine/scene/Camera.h"
#include "leveldata/FestivalFacts.h"
#include "map/MapOffers.h"
#include "map/UIComic.h"
#include "play/GameLogic.h"
#include "play/LevelKind.h"
#include "profile/LocalUser.h"
#include "social/SocialLoginManager.h"
#include "ui/UILoading.h"
#include "ui/UIWindowManager.h"

namespace {

// The game's camera draws over the map, or over nothing.
void ClearGameCamera(engine::ClearMode mode) {
    GlobalVars::cameraGame.Get<engine::Camera>()->Clear = mode;
}

void EnableMapCamera(bool enabled) {
    // The map's camera may be absent, while the game's camera is taken for granted.
    if (GlobalVars::cameraMap) GlobalVars::cameraMap.Get<engine::Camera>()->SetEnabled(enabled);
}

}  // namespace

void FlowOperations::ShowFirstScreen() {
    GlobalVars::SetCurAppFlow(TAppFlow::LoginScreen);
    // A level chosen beforehand skips title and map. The display is made first, then the game's
    // camera is set up, and the state changes in the next frame.
    if (LevelState::HasChoice()) {
        GlobalVars::InitFinished = true;
        EnterLoading();
        EnterGame();
        return BaseApplication::BaseSingleton->ChangeStateNextFrame(StateEnum::Game);
    }
    const GameEnviroment& build = GameEnviroment::Instance();
    const SocialLoginManager* login = SocialLoginManager::Instance;
    const bool isLoggedIn = login != nullptr && login->HasLogined();
    // A new player sees the title screen where his progress may be found from there.
    const bool isWorthIt =
        LocalUser::Current.StageAvailableCount > 1 || (login != nullptr && login->HasCreatedSocialLoginAdapter());
    // A player at stage 1 without a login adapter goes straight into the game. On the way through
    // the title screen InitFinished isn't set here.
    if (isWorthIt && !isLoggedIn && !GlobalVars::LowMemMode && build.useLoginUI) {
        UIWindowManager::Singleton->GetUIWindow<UILogin>()->ShowWindow();
        return GameAudio::AutoPlayMusic();
    }
    GlobalVars::InitFinished = true;
    UILogin::EnterGame({});
}

void FlowOperations::EnterLoading() {
    if (m_hud == nullptr) m_hud = std::make_unique<VornicHudManager>();
}

MapController* FlowOperations::CheckMapInit() {
    // Later calls return the same map. If its constructor throws, m_map stays null and a later
    // call tries again.
    if (m_map != nullptr) return m_map.get();
    engine::Guard("map", [this] {
        m_map = std::make_unique<MapController>();
        m_map->ShowMapObj();
        for (const char* window : {"UIStageInfo", "UIInGameNotice"}) UIWindowManager::Singleton->OpenByName(window);
    });
    return m_map.get();
}

void FlowOperations::ShowDueStory() const {
    if (m_map != nullptr && m_map->IsAreaFirstStage()) m_map->ShowMapStory();
}

void FlowOperations::HideMap() const {
    if (m_map != nullptr) m_map->Hide();
}

void FlowOperations::EnterGame() {
    GlobalVars::cameraGame.SetActive(true);
    ClearGameCamera(engine::ClearMode::Color);
    HideMap();
}

void FlowOperations::EnterToMapStep1() {
    if (GlobalVars::cameraMap) GlobalVars::cameraMap.SetActive(true);
    EnableMapCamera(true);
    // The game's camera is still on and must not wipe out the map beneath it. EnterToMapStep2 then
    // turns it off.
    ClearGameCamera(engine::ClearMode::DepthOnly);
    if (m_map != nullptr) {
        m_map->ShowMapObj();
        m_map->ActiveMap();
        m_map->OpenFog(true, true);
    }
    GameAudio::AutoPlayMusic();
}

void FlowOperations::EnterToMapStep2() {
    GlobalVars::cameraGame.SetActive(false);
    if (GameEnviroment::Instance().OffLineMode) MapOffers::AfterLogin();
}

void FlowOperations::BackToLoginUIStep1() {
    ClearGameCamera(engine::ClearMode::DepthOnly);
    GlobalVars::cameraGame.SetActive(true);
    // The cameras are set even without a map; only the map's own part is left out.
    if (m_map == nullptr) return;
    m_map->DeActiveMap();
    m_map->OpenFog(false, true);
}

void FlowOperations::BackToLoginUIStep2() {
    // With the map's camera off, nothing is drawn beneath, so the game's camera has to clear the
    // picture itself again.
    ClearGameCamera(engine::ClearMode::Color);
    EnableMapCamera(false);
}

void FlowOperations::EnterChallengeScreen() {
    GlobalVars::SetCurAppFlow(TAppFlow::ChallengeScreen);
    EnableMapCamera(false);
    HideMap();
}

// Without a cover the map must be there, and no story must be due.
void FlowOperations::BackToMap() {
    // If the map isn't ready or a story is due, the longer way through GotoMap makes the map under
    // the cover and tells the story afterwards.
    if (m_map == nullptr || m_map->IsAreaFirstStage() || !m_map->HasItsPictures()) return GotoMap();
    SwitchToMap();
}

void FlowOperations::GotoMap() {
    constexpr double CoverTime = 0.2;
    UILoading::ShowLoading(Tied([this] {
        GlobalVars::SetCurAppFlow(TAppFlow::Map);
        // Made while the cover hides the work, and before the change of state.
        CheckMapInit();
        SwitchToMap();
        // The cover stays a moment longer, and the story starts only when it has gone, so it isn't
        // told unseen.
        Timer::AddDelayFunc(CoverTime, Tied([this] { UILoading::HideLoading(Tied([this] { ShowDueStory(); })); }));
    }));
}

void FlowOperations::SwitchToMap() {
    BaseApplication::BaseSingleton->ChangeStateNextFrame(StateEnum::Login);
    GlobalVars::SetCurAppFlow(TAppFlow::Map);
    GameAudio::AutoPlayMusic();
}

bool FlowOperations::HasLevel() const {
    return GameLogic::Singleton != nullptr;
}

const char* FlowOperations::MapMusic() const {
    // The comic asks while it opens.
    UIWindowManager* windows = UIWindowManager::Singleton;
    // Looks only for a comic that already exists, so asking for the music doesn't make one. The
    // window manager itself may still be null.
    const UIComic* comic = windows != nullptr ? windows->GetUIWindowIfExist<UIComic>() : nullptr;
    return comic != nullptr && comic->Visible() ? "StartComic" : FestivalFacts::Current().MapMusic();
}

void FlowOperations::BackToTitle() {
    GlobalVars::SetCurAppFlow(TAppFlow::LoginScreen);
    // Both steps in a row, with no transition between them.
    BackToLoginUIStep1();
    BackToLoginUIStep2();
    UIWindowManager::Singleton->GetUIWindow<UILogin>()->ShowWindow();
    GameAudio::AutoPlayMusic();
}

void FlowOperations::StartStage() {
    // Captures nothing, as the method is static; the flow is looked up when the cover calls back.
    // It is set before the change of state, so the new state starts with the right one.
    UILoading::ShowLoading([] {
        ScreenFlow::Current().EnterGame();
        GlobalVars::SetCurAppFlow(LevelKind::Current().Flow());
        BaseApplication::BaseSingleton->ChangeStateNextFrame(StateEnum::Game);
    });
}
