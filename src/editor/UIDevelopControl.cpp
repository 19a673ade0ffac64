/*
 * Binds the buttons of a window to direct changes of the running game: coins, pet points,
 * progress, the place on the map, global switches and the trial of a level. OnCreate wires them;
 * Bind serves the buttons that take whole numbers, from reading the inputs to emptying them. A
 * jump replaces the player's record first, then moves the map by what that record says.
 * LoadVariant leaves its level in GlobalVars::CurStageData, which is where PlayTestLevel looks for
 * one. A second, small window shows six counters.
 */
#include "editor/UIDevelopControl.h"

#include "anim/CameraEffectManager.h"
#include "cloud/CloudLoginManager.h"
#include "core/Attribution.h"
#include "core/BackEnd.h"
#include "core/BaseApplication.h"
#include "core/DB.h"
#include "core/GameAudio.h"
#include "core/GameState.h"
#include "core/GlobalVars.h"
#include "core/ScreenFlow.h"
#include "core/TypeExtend.h"
#include "economy/PaymentManager.h"
#include "engine/app/MainLoop.h"
#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "engine/scene/Sprite.h"
#include "engine/scene/TextInput.h"
#include "leveldata/MapAreas.h"
#include "leveldata/StageData.h"
#include "map/MapController.h"
#include "modes/ChallengeManager.h"
#include "play/LevelKind.h"
#include "profile/LocalUser.h"
#include "profile/PlayerRecord.h"
#include "rewards/PetManager.h"
#include "rewards/UIGiftGuide.h"
#include "ui/UILoading.h"
#include "ui/UIMessageBox.h"

namespace {

constexpr const char* Source = "Debug";

// The level that was loaded last, tried out. It costs and counts for nothing.
class TestLevel : public LevelKind {
public:
    static constexpr int Stage = 6999;

    TestLevel() : LevelKind("Test", Numbers::OfRoad) {}
    bool CountsForPlayer() const override { return false; }
    // No stage of the road has its number.
    void OnScreenLeft() override { Road().Choose(LocalUser::Current.StageAvailableCount); }
};

TestLevel& Test() {
    static TestLevel test;
    return test;
}

// The back end keeps nothing of the old progress; else the next log-in would merge it.
void ReplaceInCloud() {
    if (CloudLoginManager::Instance == nullptr || !CloudLoginManager::Instance->IsLoggedIn()) return;
    CloudLoginManager::Instance->CurrentUser()->ClearCustomerData(false);
    BaseApplication::RunInMainThread([] { BackEnd::Current().UploadUserData(); });
}

void ShowStage(int area, int stage) {
    if (MapController::Instance == nullptr) return;
    MapController::Instance->ChangeMapArea(area, true);
    MapController::Instance->MoveToStage(stage);
}

// Typed areas count from 1, indexes from 0, and what lies outside goes to the nearest end: with 5
// areas, 9 becomes index 4 and 0 becomes index 0. There must be at least one area, as std::clamp
// needs a lower bound that isn't above the upper.
void ShowArea(int number) {
    const int area = std::clamp(number, 1, MapAreas::Count()) - 1;
    ShowStage(area, MapAreas::FirstStage(area));
}

void ClearProgress() {
    if (CloudLoginManager::Instance == nullptr) return UIWindow::ClosePopUp();
    // The local data is deleted in the first callback only; the second is empty, so if that one is
    // called, the data stays and the program runs on. The quit is requested last, after the
    // emptied DB is saved.
    CloudLoginManager::Instance->CurrentUser()->Clear(
        [] {
            DB::DeleteAll();
            DB::Save();
            engine::MainLoop::RequestQuit();
        },
        {});
}

}  // namespace

// The handler outlives this call and keeps the bare pointers of the names, so they must be string
// literals or live as long as the button. The numbers arrive in the order of the names: with 12 in
// StageTxt1 and 3 in StarNum, OKBtn4 gets typed[0] = 12 and typed[1] = 3.
template <typename Action>
void UIDevelopControl::Bind(const char* button, std::vector<const char*> inputs, Action action) {
    AddButtonClick(button, [this, inputs = std::move(inputs), action] {
        std::vector<int> numbers;
        for (const char* name : inputs) {
            const std::string& text = GetChildComponent<engine::TextInput>(name)->Text();
            if (text.empty()) return;
            numbers.push_back(TypeExtend::ToInt(text));
        }
        action(numbers);
        // Emptied only after the action has returned: when it throws, as for stage 0, the typed
        // text stays to be corrected.
        for (const char* name : inputs) GetChildComponent<engine::TextInput>(name)->SetText("");
    });
}

void UIDevelopControl::OnCreate() {
    UIWindow::OnCreate();
    using Numbers = const std::vector<int>&;
    AddButtonClick("CancelBtn", ClosePopUp);
    Bind("OKBtn4", {"StageTxt1", "StarNum"}, [](Numbers typed) {
        if (typed[0] < 1) throw engine::Error("there is no stage " + std::to_string(typed[0]));
        ClosePopUp();
        JumpToStage(typed[0], typed[1]);
    });
    Bind("OKBtn1", {"StageTxt"}, [](Numbers typed) { ShowArea(typed[0]); });
    Bind("OKBtn2", {"GoldTxt"}, [](Numbers typed) { PaymentManager::GetInstance().AddCoins(typed[0], Source, true); });
    Bind("OKBtn3", {"PetPointTxt"}, [](Numbers typed) {
        if (PetManager::Instance != nullptr) PetManager::Instance->Points.AddPetPoint(typed[0], Source);
    });
    Bind("OKBtn5", {"HardScoreTxt"},
         [](Numbers typed) { LocalUser::Current.HardScore = static_cast<float>(typed[0]); });
    Bind("OKBtn6", {"AdSpaceTxt"}, [](Numbers typed) { GlobalVars::ShowFullScreenADInterval = typed[0]; });
    // Bind would turn the text into a number, but this one is a date. The answer goes to the log,
    // and the input keeps its text.
    AddButtonClick("OKBtn8", [this] {
        const std::string& day = GetChildComponent<engine::TextInput>("ChallengeDay")->Text();
        if (day.empty() || ChallengeManager::Instance == nullptr) return;
        engine::Log::Info(ChallengeManager::Instance->GetChallengeStageStr(engine::DateTime::Parse(day)));
    });
    AddButtonClick("TestABtn", [this] { LoadVariant(0); });
    AddButtonClick("TestBBtn", [this] { LoadVariant(1); });
    AddButtonClick("TestLevelBtn", [this] { PlayTestLevel(); });
    AddButtonClick("ClearDataBtn", AskToClear);
    const auto bindSwitch = [this](const char* name, auto turn) {
        AddButtonClick(name, [this, turn] {
            turn();
            ShowSwitches();
        });
    };
    bindSwitch("FtueOpen", [] { GlobalVars::UseFTUE = !GlobalVars::UseFTUE; });
    bindSwitch("OpenAutoJumpBtn", [] { GlobalVars::AutoJumpStage = !GlobalVars::AutoJumpStage; });
    // Only 1 counts as on, here and in ShowSwitches; another value is shown as off and turns to 1.
    bindSwitch("SetOrganic", [] { Attribution::Organic = Attribution::Organic == 1 ? 0 : 1; });
}

void UIDevelopControl::OnShow() {
    UIWindow::OnShow();
    ShowSwitches();
}

void UIDevelopControl::OnHide() {
    UIWindow::OnHide();
    if (GlobalVars::UseFTUE && MapController::Instance != nullptr) MapController::Instance->StartMapFtue();
}

void UIDevelopControl::ShowSwitches() const {
    const std::pair<const char*, bool> switches[] = {{"FtueOpen", GlobalVars::UseFTUE},
                                                     {"OpenAutoJumpBtn", GlobalVars::AutoJumpStage},
                                                     {"SetOrganic", Attribution::Organic == 1}};
    for (const auto& [name, on] : switches)
        GetChildComponent<engine::Sprite>(name)->SetSprite(on ? "switch-on" : "switch-off");
}

void UIDevelopControl::JumpToStage(int stage, int stars) {
    constexpr int MostStars = 3, Score = 99999;
    PlayerRecord::Replace([=] {
        if (stage <= UIGiftGuide::LastStage + 1) UIGiftGuide::BeginGroup(UIGiftGuide::GroupSize);
        LocalUser& user = LocalUser::Current;
        // The old scores go to zero in a list of the same length, so that none past the target
        // outlasts the jump.
        user.StageScores = std::vector<int>(user.StageScores.size());
        // For stage 11 with 5 stars, this asks for 10 stages with 3 stars each.
        user.JumpBehind(stage - 1, std::clamp(stars, 0, MostStars), Score);
        user.StageFTUEFinished = user.FinishedStageCount;
        ReplaceInCloud();
    });
    // Read after the replacement: from here the road and the map follow the record, not the typed
    // number.
    const int newest = LocalUser::Current.StageAvailableCount;
    LevelKind::Road().Choose(newest);
    ShowStage(MapAreas::GetMapAreaIndex(newest), newest);
}

void UIDevelopControl::LoadVariant(int group) const {
    GlobalVars::ABTest = group;
    GlobalVars::CurStageData = StageData::CreateStageData();
    GlobalVars::CurStageData->LoadCurrentStage();
    ClosePopUp();
}

void UIDevelopControl::AskToClear() {
    UIMessageBox::ShowConfirm("clear your server progress?", true, ClosePopUp, ClearProgress, "Cancel", "OK",
                              "UIMessageTitle");
    UIMessageBox::MustBeSeen();
}

void UIDevelopControl::PlayTestLevel() {
    constexpr double MusicFade = 1;
    // An owner of its own keeps the level alive, whatever Choose does to GlobalVars::CurStageData
    // before Take gets it.
    std::shared_ptr<StageData> level = GlobalVars::CurStageData;
    if (level == nullptr || !level->IsPlayable()) {
        LevelKind::Road().Load();
        level = GlobalVars::CurStageData;
    }
    Test().Choose(TestLevel::Stage);
    Test().Take(std::move(level));
    GlobalVars::UsingItem = PurchasedItem::None;
    // In the game already, the level is loaded in place. From elsewhere it takes the loading
    // screen and a change of state, which is put off to the next frame.
    if (BaseApplication::BaseSingleton->CurStateEnum == StateEnum::Game) {
        ClosePopUp();
        return GameState::Instance->OnLoadLevel();
    }
    EnableColliders(false);
    GameAudio::StopMusic(MusicFade);
    UILoading::ShowLoading([] {
        ScreenFlow::Current().EnterGame();
        GlobalVars::SetCurAppFlow(TAppFlow::GameMode_Normal);
        BaseApplication::BaseSingleton->ChangeStateNextFrame(StateEnum::Game);
        if (CameraEffectManager::Singleton != nullptr) CameraEffectManager::Singleton->EndBlurRapid();
    });
}

void UIDevTipInGame::OnCreate() {
    UIWindow::OnCreate();
    // Objects count from 1 and the array from 0: Counters[0] is the label in Collect1, Counters[5]
    // that in Collect6. OnShow writes to all six, so each must be found here.
    for (size_t i = 0; i < Counters.size(); ++i)
        Counters[i] = mUIObject.Find("Collect" + std::to_string(i + 1)).Get<engine::Label>("Label");
}

void UIDevTipInGame::OnShow() {
    UIWindow::OnShow();
    for (const engine::Ref<engine::Label>& counter : Counters) counter->SetText("0");
}
