#include "ui/UIInGameNotice.h"

#include "anim/AgileManager.h"
#include "core/Timer.h"
#include "core/TitleTraits.h"
#include "engine/scene/Label.h"
#include "engine/scene/Localization.h"
#include "engine/scene/Sprite.h"
#include "engine/scene/Tween.h"
#include "ui/FlightEnd.h"
#include "ui/HudManager.h"
#include "ui/NoticeContents.h"

void UIInGameNotice::OnCreate() {
    UIWindow::OnCreate();
    m_taskBoard = mUIObject.Find("TaskBoard");
    m_mask = mUIObject.Find("Mask");
    m_taskButton = mUIObject.Find("FakeSprite");
    if (TitleTraits::Current().WritesTasksInBlack)
        m_taskBoard.Get<engine::Label>("Content")->SetColor(engine::Color::Black());
}

void UIInGameNotice::ShowBoard(std::string_view board) {
    for (const char* name : {"AchivementBoard", "NoticeBoard", "NoticeMap", "CollectBoard"})
        mUIObject.Find(name).SetActive(name == board);
    const bool isTasks = board.empty();
    m_mask.SetActive(isTasks);
    m_taskButton.SetActive(isTasks);
}

void UIInGameNotice::PopText(const char* board, const std::string& text) {
    ShowBoard(board);
    mUIObject.Find(board).Get<engine::Label>("Content")->SetText(text);
    ShowWindow();
}

void UIInGameNotice::PopCollectBoard() {
    ShowBoard("CollectBoard");
    const CollectionNotices::State state = CollectionNotices::Current().GetState();
    GetChildComponent<engine::Sprite>("IconCollect")->SetSprite(state.Icon);
    const bool isReached = state.Count >= state.Needed;
    GetChildComponent<engine::Label>("LabelCollectCount")
        ->SetText(isReached ? engine::Localization::Get("CollectFinish")
                            : std::to_string(state.Count) + "/" + std::to_string(state.Needed));
    mUIObject.Find("SpriteCollectFinish").SetActive(isReached);

    const auto bar = GetChildComponent<engine::TweenBar>("SliderCollect");
    bar->From = state.ProgressBefore;
    bar->To = state.Progress;
    bar->Restart();
    ShowWindow();
}

void UIInGameNotice::PopTaskNotice(const std::vector<int>& tasks, const engine::Call& whenOver) {
    constexpr float Interval = 0.2f;
    constexpr double ReadingTime = 1.5;
    ShowBoard({});
    const float height = m_taskBoard.Get<engine::Widget>("Bg")->Height();
    const int count = static_cast<int>(tasks.size());
    // The more there are, the higher they begin.
    const float first = m_taskBoard.LocalPosition().y + height * static_cast<float>((count - 1) / 2);
    const FlightEnd end(whenOver);
    m_taskBoards.clear();
    for (int i = 0; i < count; ++i) {
        const engine::Object board = MakeTaskBoard(tasks[i], i, first - height * static_cast<float>(i));
        m_taskBoards.push_back(board);
        const auto send = Tied([this, board, part = end.Part()] { SendEnergy(board, part); });
        AgileManager::Mode2("NoticeFlyIn", board)
            ->Dely(Interval * static_cast<float>(i))
            .OnAllComplete(Tied([this, send] {
                m_taskButton.SetPosition(HudManager::Current().GetTaskBtnPos());
                Timer::AddDelayFunc(ReadingTime, send);
            }))
            .Play();
    }
    ShowWindow();
}

engine::Object UIInGameNotice::MakeTaskBoard(int task, int number, float y) const {
    const RewardNotices::Task content = RewardNotices::Current().GetTask(task);
    const engine::Object board = m_taskBoard.CloneInPlace();
    board.SetName("TaskBoard" + std::to_string(number));
    board.SetLocalY(y);
    board.Get<engine::Sprite>("TaskIcon")->SetSprite(content.Icon);
    board.Get<engine::Label>("TaskTitle")->SetText(content.Label);
    // The notice is seen when it flies in.
    board.Get<engine::Widget>()->SetAlpha(0);
    board.SetActive(true);
    return board;
}

void UIInGameNotice::DropTasks() {
    for (const engine::Object board : m_taskBoards)
        if (board) board.Destroy();
    HideWindow(true);
}

void UIInGameNotice::SendEnergy(engine::Object board, const engine::Call& arrived) const {
    constexpr int Depth = 20;
    if (!board) return;
    AgileManager::Mode1("ItemRewardFlyRight")
        ->Image(AgileAtlas::UIBoard, "task_energy")
        .Depth(mUIObject, Depth)
        .FromTo(board.Find("Content/SpriteSun").Position(), m_taskButton.Position())
        .OnStart([board](engine::Object) { AgileManager::Mode2("NoticeFlyOut", board)->Play(); })
        .OnAllComplete([board, arrived] {
            if (board) board.Destroy();
            arrived();
        })
        .Play();
}
