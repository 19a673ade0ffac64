#include "rewards/UIDailyTasks.h"

#include <algorithm>

#include "anim/AgileManager.h"
#include "core/GA.h"
#include "core/GameAudio.h"
#include "core/LoginState.h"
#include "core/PlayerDay.h"
#include "core/StringHelper.h"
#include "core/Timer.h"
#include "economy/UINewItem.h"
#include "engine/scene/Sprite.h"
#include "leveldata/CustomConfig.h"
#include "map/MapController.h"
#include "map/MapRoles.h"
#include "map/MapWindows.h"
#include "profile/LocalUser.h"
#include "rewards/RefreshReward.h"
#include "ui/ScrollingList.h"
#include "ui/SideBoard.h"

namespace {

constexpr const char* BigBox = "task_Treasure_";

DailyTasksManager& Tasks() {
    return *DailyTasksManager::Instance;
}

std::string Name(const char* before, int number, const char* after = "") {
    return before + std::to_string(number) + after;
}

}  // namespace

void UIDailyTasks::OnCreate() {
    UIWindow::OnCreate();
    AddButtonClick("CancelBtn", [this] { Close(); });
    m_timeLabel = GetChildComponent<engine::Label>("Time");
    m_progressBar = GetChildComponent<engine::TweenBar>("ProgressBar");
    m_rewardBoard = mUIObject.Find("GiftForDailyTasks");
    m_mask = mUIObject.Find("Mask");
    m_boxBtn = AddButtonClick("BoxBtn", [this] { OnBoxClicked(); });
    for (int box = 0; box < DailyTasksManager::BoxCount; ++box) MakeBox(box);

    m_grid = GetChildComponent<engine::Grid>("Rows");
    const engine::Object first = m_grid->Owner().Child("Tasks");
    for (int task = 0; task < DailyTasksManager::TaskCount; ++task) MakeRow(task, first.CloneInPlace());
    first.SetActive(false);
}

void UIDailyTasks::MakeRow(int task, engine::Object object) {
    object.SetName(Name("Tasks", task));
    object.Get<engine::Label>("TaskScore")->SetText("+" + std::to_string(DailyTasksManager::TaskScore));
    object.Get<engine::Sprite>("TaskSprite")->SetSprite(DailyTasksManager::TaskSpriteName(task));
    const Row row{object, object.Find("CollectFinish"), object.Get<engine::Button>("UnFinish"),
                  object.Get<engine::Label>("FinishCount")};
    row.go->SetClick([this, task] { GoTo(static_cast<DailyTask>(task)); });
    row.go->Owner().SetName(Name("UnFinish", task));
    m_rows.push_back(row);
}

void UIDailyTasks::MakeBox(int box) {
    m_boxes[box] = {mUIObject.Find(Name("Reward", box)), mUIObject.Find(Name("BoxCollected", box)),
                    mUIObject.Find(Name("SeeReward", box))};
    PlaceBox(box);
    AddButtonClick(Name("Reward", box), [this, box] { OpenView(m_boxes[box].view.IsActive() ? -1 : box); });
}

// Each stands where the bar ends when it is earned, but the last one, which would stand out.
void UIDailyTasks::PlaceBox(int box) {
    constexpr int Last = DailyTasksManager::BoxCount - 1;
    if (box == Last) return;
    const float part = static_cast<float>(Tasks().Threshold(box)) / static_cast<float>(Tasks().Threshold(Last));
    const float x = (part - 0.5f) * m_progressBar->Owner().Get<engine::Widget>()->Width();
    for (engine::Object object : {m_boxes[box].button, m_boxes[box].taken, m_boxes[box].view}) object.SetLocalX(x);
}

// The board is as wide as what lies on it, and stays within the window.
void UIDailyTasks::FillView(engine::Object view, const GameRewards& rewards) {
    constexpr float Frame = 52, RightEdge = 290;
    const auto grid = view.Get<engine::Grid>("Cells");
    const int count = static_cast<int>(rewards.Items.size());
    for (int i = 0; i < grid->Owner().ChildCount(); ++i) {
        const engine::Object cell = grid->Owner().Child(i);
        cell.SetActive(i < count);
        if (i < count) RefreshReward(cell, rewards.Items[i]);
    }
    const float width = grid->CellWidth * static_cast<float>(count) + Frame;
    view.Get<engine::Widget>()->SetWidth(width);
    view.SetLocalX(std::min(view.LocalPosition().x, RightEdge - width / 2));
    grid->Reposition();
}

void UIDailyTasks::OnOpen() {
    UIWindow::OnOpen();
    Tasks().NoteShown();
}

void UIDailyTasks::OnShow() {
    UIWindow::OnShow();
    GA::LogEvent("DailyTask:mission_pop");
    ++m_showing;
    ShowTasks();
    ShowEnergy();
    ShowBoxes();
    GetChildComponent<ScrollingList>("TaskList")->ResetPosition();
}

void UIDailyTasks::OnRecordChanged() {
    Tasks().NoteShown();  // they may be those of a new day
    ++m_showing;          // a box that was offered may be gone
    ShowTasks();
    ShowEnergy();
    ShowBoxes();
}

void UIDailyTasks::OnHide() {
    UIWindow::OnHide();
    ++m_showing;
}

void UIDailyTasks::ShowTasks() {
    for (int task = 0; task < DailyTasksManager::TaskCount; ++task) {
        const Row& row = m_rows[task];
        const bool isFinished = Tasks().GetFinished(task);
        row.object.SetActive(DailyTasksManager::IsOffered(static_cast<DailyTask>(task)));
        row.go->Owner().SetActive(!isFinished);
        row.done.SetActive(isFinished);
        row.object.Get<engine::Label>("TaskLabel")->SetText(DailyTasksManager::GetTaskLabel(task));
        row.progress->SetText(Tasks().GetTaskProgress(task));
    }
    SinkFinishedRows();
}

// What is left to do stands first, in the order of the tasks.
void UIDailyTasks::SinkFinishedRows() {
    std::erase_if(m_sunkRows, [](int task) { return !Tasks().GetFinished(task); });
    int place = 0;
    for (int task = 0; task < DailyTasksManager::TaskCount; ++task) {
        if (!Tasks().GetFinished(task))
            m_rows[task].object.SetSiblingIndex(place++);
        else if (std::ranges::find(m_sunkRows, task) == m_sunkRows.end())
            m_sunkRows.push_back(task);
    }
    for (const int task : m_sunkRows) m_rows[task].object.SetSiblingIndex(place++);
    m_grid->Reposition();
}

void UIDailyTasks::ShowEnergy() {
    const int energy = Tasks().GetCurrentEnergy(), most = Tasks().Threshold(DailyTasksManager::BoxCount - 1);
    GetChildComponent<engine::Label>("ProgressLabel")->SetText(std::to_string(energy) + " / " + std::to_string(most));
    // From where it stood when it was seen last.
    m_progressBar->From = m_progressBar->To;
    m_progressBar->To = std::min(1.0f, static_cast<float>(energy) / static_cast<float>(most));
    m_progressBar->Restart();
}

void UIDailyTasks::ShowBoxes() {
    OpenView(-1);
    m_rewardBoard.SetActive(false);
    for (int box = 0; box < DailyTasksManager::BoxCount; ++box) {
        const bool isTaken = Tasks().GetRewardCollected(box);
        m_boxes[box].button.SetActive(!isTaken);
        m_boxes[box].taken.SetActive(isTaken);
    }
    if (!Tasks().EnergyEnough()) return;
    constexpr double Pause = 0.7;
    Timer::AddDelayFunc(Pause, Tied([this, showing = m_showing] {
                            if (showing == m_showing) BringBox(Tasks().RewardIndex);
                        }));
}

// What lies in a box; -1 closes the view.
void UIDailyTasks::OpenView(int box) {
    for (int i = 0; i < DailyTasksManager::BoxCount; ++i) m_boxes[i].view.SetActive(i == box);
    if (box >= 0) FillView(m_boxes[box].view, DailyTasksManager::RewardsOf(box));
}

void UIDailyTasks::BringBox(int box) {
    constexpr std::array<float, DailyTasksManager::BoxCount> boxSpSize{100, 120, 140};
    constexpr int Depth = 4;
    OpenView(-1);
    m_rewardBoard.SetActive(true);
    m_boxBtn->Owner().SetActive(false);
    m_boxes[box].button.SetActive(false);
    AgileManager::Mode2("UIDailyTasksMaskAlpha", m_mask)->Play();
    AgileManager::Mode1("UIDailyTasksBoxFly")
        ->Image(AgileAtlas::UIActivity, Name("TimeStage_Box", box + 1), {boxSpSize[box], boxSpSize[box]})
        .Depth(m_rewardBoard, Depth)
        .FromTo(m_boxes[box].button.Position(), m_boxBtn->Owner().Position())
        .OnAllComplete(Tied([this, box, showing = m_showing] {
            if (showing != m_showing) return;
            m_boxBtn->SetSprites(Name(BigBox, box + 1, "_1"));
            m_boxBtn->SetTakesTaps(true);
            mUIObject.Find("OpenIt").SetActive(true);
            m_boxBtn->Owner().SetActive(true);
        }))
        .Play();
}

void UIDailyTasks::OnBoxClicked() {
    constexpr double Look = 0.5;
    m_isOpening = true;
    m_boxBtn->SetTakesTaps(false);
    m_boxBtn->SetSprites(Name(BigBox, Tasks().RewardIndex + 1, "_2"));
    m_boxBtn->Owner().Get<engine::TweenScale>()->Restart();
    mUIObject.Find("OpenIt").SetActive(false);
    GameAudio::PlaySound("GetBigStar1");
    Tasks().CollectedReward(Tasks().RewardIndex);
    Timer::AddDelayFunc(Look, Tied([this] {
                            m_isOpening = false;
                            UINewItem::ShowItems();
                        }));
}

// To where the task can be done. What isn't there yet leads to the next level.
void UIDailyTasks::GoTo(DailyTask task) {
    const LocalUser& user = LocalUser::Current;
    switch (task) {
        case DailyTask::ClaimDailyBonus:
            if (MapWindows::PopUp("UIDailyRewards")) return;
            break;
        case DailyTask::AskHeartsFromFriend3Times:
            if (const engine::Call& openFriends = SideBoard::Of("SocialBoard").OnTap) return openFriends();
            break;
        case DailyTask::PlayTournament2Times:
            if (ChallengeOffer::Current().HasOpenChallenge()) return LoginState::Instance->PopChallengeListUI();
            break;
        case DailyTask::PlayTreasureStage1Time:
            if (MapRiddles::Current().MostStars() > 0 && MapWindows::PopUp("UIRiddleRetry")) return;
            break;
        case DailyTask::SpinWheel2Times:
            if (user.FinishedStageCount >= CustomConfig::OpenLuckyDrawStage && MapWindows::PopUp("UIActivityDraw"))
                return;
            break;
        default:
            break;
    }
    Close();
    MapController::OfferNext();
}

// Until midnight, with the second that has begun.
void UIDailyTasks::OnUpdate() {
    UIWindow::OnUpdate();
    const engine::DateTime now = PlayerDay::Now();
    if (std::exchange(m_shownSecond, now.Second()) == now.Second()) return;
    const engine::DateTime second(now.Ticks - now.Ticks % engine::TimeSpan::PerSecond);
    m_timeLabel->SetText(StringHelper::GetTimeCountDownString(now.Date().AddDays(1) - second));
}
