#include "modes/UIRiddleRetry.h"

#include <algorithm>

#include "core/StringHelper.h"
#include "engine/scene/Button.h"
#include "engine/scene/Layout.h"
#include "engine/scene/Localization.h"
#include "engine/scene/Sprite.h"
#include "leveldata/CapsConfig.h"
#include "modes/RiddleManager.h"
#include "profile/LocalUser.h"
#include "ui/ScrollingList.h"

namespace {

using engine::Localization::Get;
using LevelState = RiddleManager::LevelState;

std::string CountDownOf(int riddle) {
    return StringHelper::GetTimeCountDownString(RiddleManager::Instance->GetCountDownLeftTime(riddle), true);
}

}  // namespace

void UIRiddleRetry::OnCreate() {
    UIWindow::OnCreate();
    m_riddles = mUIObject.Find("Riddles");
    AddButtonClick("CloseBtn", [this] { Close(); });
    const auto grid = GetChildComponent<engine::Grid>("Rows");
    const engine::Object first = grid->Owner().Child("Item");
    for (const RiddleData& riddle : RiddleManager::Instance->Riddles()) {
        if (riddle.unlockStage > CapsConfig::TotalStageCount) continue;
        const engine::Object row = m_items.empty() ? first : first.CloneInPlace();
        for (const char* name : {"PlayBtn", "Play2Btn"})
            row.Get<engine::Button>(name)->SetClick([this, level = riddle.level] { OnPlayClick(level); });
        m_items.push_back({row, row.Get<engine::Button>("PlayBtn"), riddle.level});
    }
    grid->Reposition();
}

void UIRiddleRetry::OnShow() {
    UIWindow::OnShow();
    Refresh();
    GetChildComponent<ScrollingList>("List")->ScrollTo(PlaceToShow());
}

int UIRiddleRetry::PlaceToShow() const {
    const RiddleManager& riddles = *RiddleManager::Instance;
    auto place = std::ranges::find_if(m_items, [&](const Row& row) { return riddles.SignOf(row.riddle).IsReady; });
    if (place == m_items.end())
        place = std::ranges::find_if(
            m_items, [&](const Row& row) { return riddles.GetLevelState(row.riddle) != LevelState::EMPTY; });
    return place == m_items.end() ? 0 : static_cast<int>(place - m_items.begin());
}

void UIRiddleRetry::Refresh() {
    m_refreshTime.clear();
    for (const Row& row : m_items) RefreshRow(row);
}

void UIRiddleRetry::RefreshRow(const Row& item) {
    constexpr int MostStars = 9;
    const auto& [row, play, riddle] = item;
    const RiddleManager& riddles = *RiddleManager::Instance;
    const LevelState state = riddles.GetLevelState(riddle);
    play->SetEnabled(state != LevelState::NOT_ARRIVED);
    row.Get<engine::Label>("NumberId")->SetText(Get("UIRiddleTitle", {std::to_string(riddle)}));
    row.Get<engine::Label>("NumberStar")
        ->SetText(std::to_string(riddles.GetStars(riddle)) + "/" + std::to_string(MostStars));
    const engine::Object place = row.Find("Riddle");
    for (const engine::Object child : place.Children()) child.DestroyNow();
    const engine::Object face = m_riddles.Child("Riddle" + std::to_string(static_cast<int>(state))).Clone(place);
    face.SetLocalPosition({});
    face.SetActive(true);
    FillFace(face, riddle);
}

void UIRiddleRetry::FillFace(engine::Object face, int riddle) {
    const RiddleManager& riddles = *RiddleManager::Instance;
    const auto write = [face](const char* label, const std::string& text) {
        face.Get<engine::Label>(label)->SetText(text);
    };
    const std::string box = "PuzzleBox" + std::to_string(RiddleManager::GetCurrentRewardProgress(riddle) + 1);
    if (const auto picture = face.Get<engine::Sprite>("Box")) picture->SetSprite(box);
    switch (riddles.GetLevelState(riddle)) {
        case LevelState::NOT_ARRIVED:
            return write("UnlockLevelTxt", Get("UIRiddleUnlockLevel", {std::to_string(riddles.GetOpenStage(riddle))}));
        case LevelState::LOCKED:
            return face.Get<engine::Sprite>("State")->SetSprite("MapPuzzleMark" +
                                                                std::to_string(riddles.BoardsSolved(riddle)));
        case LevelState::CAN_NOT_OPEN:
            write("StarCount",
                  std::to_string(LocalUser::Current.TotalStar) + "/" + std::to_string(riddles.GetTotalStar(riddle)));
            return write("UnlockTxt", Get("UIRiddleRetryNotEnoughStar"));
        case LevelState::OPENING:
            write("CountDown", CountDownOf(riddle));
            return m_refreshTime.push_back({face.Get<engine::Label>("CountDown"), riddle});
        default:
            return;
    }
}

void UIRiddleRetry::OnUpdate() {
    UIWindow::OnUpdate();
    bool isOver = false;
    for (const RefreshTime& row : m_refreshTime) {
        row.time->SetText(CountDownOf(row.level));
        isOver |= RiddleManager::Instance->GetCountDownLeftTime(row.level) == 0;
    }
    if (isOver && IsPopUp()) Refresh();
}

void UIRiddleRetry::OnPlayClick(int riddle) {
    if (!IsPopUp()) return;
    Close();
    RiddleManager::Instance->OnRiddleStageClick(riddle);
}
