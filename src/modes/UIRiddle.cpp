#include "modes/UIRiddle.h"

#include <algorithm>

#include "anim/AgileManager.h"
#include "anim/CameraEffectManager.h"
#include "core/GameAudio.h"
#include "core/GlobalVars.h"
#include "core/LoginState.h"
#include "core/StringHelper.h"
#include "core/Timer.h"
#include "economy/HeartManager.h"
#include "economy/UINoMoreHearts.h"
#include "economy/UIUnlockItem.h"
#include "engine/base/Log.h"
#include "engine/render/Screen.h"
#include "engine/scene/Layout.h"
#include "engine/scene/Localization.h"
#include "engine/scene/Sprite.h"
#include "map/MapController.h"
#include "map/MapWindows.h"
#include "modes/UIRiddleBottom.h"
#include "modes/UIRiddleReduceTime.h"
#include "play/LevelKind.h"
#include "profile/LocalUser.h"
#include "ui/HudManager.h"
#include "ui/UIWindowManager.h"

namespace {

std::string NumberedName(const char* before, int number) {
    return before + std::to_string(number);
}

RiddleManager& Riddles() {
    return *RiddleManager::Instance;
}
int Riddle() {
    return RiddleManager::CurStageNum;
}

UIRiddleBottom& Strip() {
    return *UIWindowManager::Singleton->GetUIWindow<UIRiddleBottom>();
}

}  // namespace

void UIRiddle::OnCreate() {
    UIWindow::OnCreate();
    m_currentBox = AddButtonClick("BoxCurrent", [this] { OnOpenBox(); });
    AddButtonClick("BoxOpenBtn", [this] { OnOpenBox(); });
    m_totalStar = GetChildComponent<engine::Label>("TotalStar");
    m_openCountDown = GetChildComponent<engine::Label>("OpenCountDown");
    m_boxOpen = mUIObject.Find("BoxOpen");
    m_ftuePointer = mUIObject.Find("FTUEPointer");
    m_dark = mUIObject.Find("Dark");
    for (int i = 0; i < RiddleManager::LEVEL_NUM; ++i) {
        const auto button = AddButtonClick(NumberedName("Stage", i + 1), [this, i] { OnStageBtn(i + 1); });
        const engine::Object object = button->Owner();
        m_boards[i] = {button,
                       object.Find("Pass"),
                       object.Find("NoPass"),
                       {object.Find("Star1"), object.Find("Star2"), object.Find("Star3")}};
    }
    AddButtonClick("CancelBtn", [this] { HideWindow(true); });
}

// The map stays to be seen behind it, and rests.
void UIRiddle::OnShow() {
    constexpr double BeforeBlur = 0.01;
    constexpr float StripHeight = 124;
    UIWindow::OnShow();
    // In the middle of what the strip leaves of the screen.
    mUIObject.Find("Body").SetLocalY((StripHeight - static_cast<float>(engine::Screen::Height())) / 2);
    GlobalVars::SetCurAppFlow(TAppFlow::RiddleScreen);
    if (MapController* map = MapController::Instance) {
        map->DeActiveMap();
        map->ShowMapObj();
        map->OpenFog(true, false);
    }
    m_isMoving = false;
    Refresh();
    Timer::AddDelayFunc(BeforeBlur, WhileOpen([] { CameraEffectManager::Singleton->BlurGameArea(true, true, false); }));
    Strip().ShowWindow();
    HudManager::Current().HideAllItem(false);
}

// Into a level it goes without giving the map back.
void UIRiddle::OnHide() {
    UIWindow::OnHide();
    Strip().HideWindow(true);
    if (GlobalVars::CurAppFlow() != TAppFlow::RiddleScreen) return;
    CameraEffectManager::Singleton->BlurGameArea(false, false, false);
    GlobalVars::SetCurAppFlow(TAppFlow::Map);
    if (MapController::Instance != nullptr) MapController::Instance->Show();
    HudManager::Current().ShowMapItems();
}

bool UIRiddle::OnBackKey() {
    HideWindow(true);
    return true;
}

void UIRiddle::OnUpdate() {
    UIWindow::OnUpdate();
    const bool isCovered = MapWindows::IsPopUpOpen();
    m_dark.SetActive(isCovered);
    Strip().ShowDark(isCovered);
    if (m_isMoving || !Visible() || m_shownSeconds == 0) return;
    const int seconds = Riddles().GetCountDownLeftTime(Riddle());
    if (std::exchange(m_shownSeconds, seconds) == seconds) return;
    if (seconds == 0) return Refresh();
    m_openCountDown->SetText(StringHelper::GetTimeCountDownString(seconds, true));
}

void UIRiddle::Refresh() {
    if (RiddleManager::Instance == nullptr) return engine::Log::Error("RiddleManager.Singleton == null");
    if (m_isMoving) return;
    const LevelState state = Riddles().GetLevelState(Riddle());
    const int taken = RiddleManager::GetCurrentRewardProgress(Riddle()), boxes = Riddles().GetStageBoxCount(Riddle());
    const bool isEmpty = state == LevelState::EMPTY;
    GetChildComponent<engine::Label>("Title")->SetText(
        engine::Localization::Get("UIRiddleTitle", {std::to_string(Riddle())}));
    mUIObject.Find("Table").SetActive(!isEmpty);
    mUIObject.Find("TableFinished").SetActive(isEmpty);
    m_ftuePointer.SetActive(false);
    for (int i = 0; i < RiddleManager::BOX_NUM; ++i) {
        mUIObject.Find(NumberedName("Place", i + 1)).SetActive(i < boxes);
        mUIObject.Find(NumberedName("EmptyBox", i + 1)).SetActive(i < taken);
        if (i > 0) mUIObject.Find(NumberedName("WaittingBox", i)).SetActive(i > taken && i < boxes);
    }
    GetChildComponent<engine::Grid>("Places")->Reposition();
    m_shownSeconds = 0;
    if (!isEmpty) RefreshBox(state);
    RefreshButtonState();
    Strip().Refresh();
}

void UIRiddle::RefreshBox(LevelState state) {
    const int box = RiddleManager::GetCurrentRewardProgress(Riddle()) + 1;
    const bool isReady = state == LevelState::CAN_OPEN || state == LevelState::CAN_GET;
    const bool isOpening = state == LevelState::OPENING;
    m_currentBox->SetTakesTaps(true);
    m_currentBox->Owner().SetActive(true);
    m_currentBox->SetSprites(NumberedName("PuzzleBox", box));
    GetChildComponent<engine::Sprite>("BoxNo")->SetSprite(NumberedName("TxtBox", box));
    m_totalStar->SetText(std::to_string(LocalUser::Current.TotalStar) + "/" +
                         std::to_string(Riddles().GetTotalStar(Riddle())));
    m_totalStar->Owner().Parent().SetActive(!isReady && !isOpening);
    m_boxOpen.SetActive(isReady);
    m_boxOpen.Get<engine::Label>("BoxOpenTxt")
        ->SetText(engine::Localization::Get(state == LevelState::CAN_GET ? "UIRiddleTakeBox" : "UIRiddleOpenBox"));
    m_openCountDown->Owner().Parent().SetActive(isOpening);
    if (isReady) PlacePointer(mUIObject.Find("BoxImg"));
    if (!isOpening) return;
    m_shownSeconds = Riddles().GetCountDownLeftTime(Riddle());
    m_openCountDown->SetText(StringHelper::GetTimeCountDownString(m_shownSeconds, true));
}

// The next board alone can be played from here.
void UIRiddle::RefreshButtonState() {
    const int solved = Riddles().BoardsSolved(Riddle());
    mUIObject.Find("BoardsTxt").SetActive(solved < RiddleManager::LEVEL_NUM);
    for (int i = 0; i < RiddleManager::LEVEL_NUM; ++i) {
        const Board& board = m_boards[i];
        const int stars = Riddles().GetStar(Riddle(), i + 1);
        board.pass.SetActive(i < solved);
        board.noPass.SetActive(i >= solved);
        board.noPass.Find("Lock").SetActive(i > solved);
        for (int star = 0; star < 3; ++star) board.stars[star].SetActive(star < stars);
        board.button->SetTakesTaps(i == solved);
    }
    if (solved < RiddleManager::LEVEL_NUM) PlacePointer(m_boards[solved].button->Owner());
}

void UIRiddle::PlacePointer(engine::Object at) const {
    m_ftuePointer.SetPosition(at.Position());
    m_ftuePointer.SetActive(true);
}

void UIRiddle::OnStageBtn(int board) {
    if (MapWindows::IsPopUpOpen()) return;
    LevelKind::Of("Riddle").Choose((Riddle() - 1) * RiddleManager::LEVEL_NUM + board);
    HeartManager::RefreshHeart();
    if (!HeartManager::CanUseHeart()) return UINoMoreHearts::Open(UINoMoreHearts::NoStage);
    LoginState::Instance->PopUpStageInfo();
}

void UIRiddle::Pulse(engine::Object object) const {
    AgileManager::Mode2("RiddleScaleAlert", object)->Play();
}

void UIRiddle::OnOpenBox() {
    if (m_isMoving || MapWindows::IsPopUpOpen()) return;
    switch (Riddles().GetLevelState(Riddle())) {
        case LevelState::LOCKED:
            return Pulse(m_boards[Riddles().BoardsSolved(Riddle())].noPass);
        case LevelState::CAN_NOT_OPEN:
            return Pulse(m_totalStar->Owner());
        case LevelState::CAN_OPEN:
            return StartOpening();
        case LevelState::OPENING:
            return UIWindowManager::Singleton->GetUIWindow<UIRiddleReduceTime>()->PopUp(true);
        case LevelState::CAN_GET:
            return TakeBox();
        default:
            return;
    }
}

void UIRiddle::StartOpening() {
    if (!Riddles().OpenBox(Riddle())) return;
    GameAudio::PlaySound("BoardIn");
    const LevelState state = Riddles().GetLevelState(Riddle());
    RefreshBox(state);
    m_ftuePointer.SetActive(false);
    m_isMoving = true;
    if (state == LevelState::CAN_GET) return OpenBoxFlyTimeingItem();
    AgileManager::Mode2("RiddleBoxOpen", m_openCountDown->Owner())
        ->OnAllComplete(WhileOpen([this] { OpenBoxFlyTimeingItem(); }))
        .Play();
}

void UIRiddle::OpenBoxFlyTimeingItem() {
    const int box = RiddleManager::GetCurrentRewardProgress(Riddle()) + 1;
    const GameRewards rewards = Riddles().GetBoxRewards(Riddle(), box);
    float longest = 0;
    for (size_t i = 0; i < std::min(rewards.Items.size(), Strip().FreeSlots().size()); ++i) {
        const auto flight = AgileManager::Mode1("RiddleFlyRewards");
        flight->Image(AgileAtlas::UISingle, UIRiddleBottom::PictureOf(rewards.Items[i]))
            .FromTo(m_currentBox->Owner().Position(), Strip().FreeSlots()[i].Position())
            .Play();
        longest = std::max(longest, flight->GetDuration());
    }
    Timer::AddDelayFunc(longest, WhileOpen([this] {
                            m_isMoving = false;
                            Refresh();
                            if (Riddles().GetLevelState(Riddle()) == LevelState::CAN_GET) OnOpenBox();
                        }));
}

void UIRiddle::TakeBox() {
    const int taken = RiddleManager::GetCurrentRewardProgress(Riddle());
    const bool isLast = taken + 1 >= Riddles().GetStageBoxCount(Riddle());
    m_isMoving = true;
    m_ftuePointer.SetActive(false);
    m_boxOpen.SetActive(false);
    const auto showPlace = WhileOpen([this, taken] {
        const engine::Object place = mUIObject.Find(NumberedName("EmptyBox", taken + 1));
        place.SetActive(true);
        AgileManager::Mode2("DisplayRiddleEmptyBox", place)->OnAllComplete(WhileOpen([this] { ShowRewards(); })).Play();
    });
    if (isLast) {
        m_currentBox->Owner().SetActive(false);
        return showPlace();
    }
    m_currentBox->SetSprites(NumberedName("PuzzleBox", taken + 2));
    GetChildComponent<engine::Sprite>("BoxNo")->SetSprite(NumberedName("TxtBox", taken + 2));
    mUIObject.Find(NumberedName("WaittingBox", taken + 1)).SetActive(false);
    AgileManager::Mode2("NewBoxDisplay", m_currentBox->Owner())->OnAllComplete(showPlace).Play();
}

// The box is taken with the tap on "OK". Whoever closes the window before that finds it as it was.
void UIRiddle::ShowRewards() {
    m_isMoving = false;
    const int riddle = Riddle(), box = RiddleManager::GetCurrentRewardProgress(riddle) + 1;
    auto* window = UIWindowManager::Singleton->GetUIWindow<UIUnlockItem>();
    window->SetBox(Riddles().GetBoxRewards(riddle, box), engine::Free([riddle] {
                       return RiddleManager::Instance != nullptr && RiddleManager::Instance->GetReward(riddle);
                   }),
                   WhileOpen([this] { Refresh(); }));
    window->PopUp(true);
}
