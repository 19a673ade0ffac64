#include "levelui/UIGetMoreStar.h"

#include "engine/scene/Label.h"
#include "engine/scene/Layout.h"
#include "engine/scene/Sprite.h"
#include "leveldata/CapsConfig.h"
#include "map/MapController.h"
#include "profile/LocalUser.h"
#include "ui/ScrollingList.h"

void UIGetMoreStar::OnCreate() {
    UIWindow::OnCreate();
    m_levelItem = GetChildComponent<engine::Button>("Level");
    m_levelItem->Owner().SetActive(false);
    AddButtonClick("CancelBtn", [this] { Close(); });
    AddButtonClick("PlayBtn", [this] { OnPlay(); });
}

void UIGetMoreStar::OnShow() {
    constexpr int AllStars = 3;
    UIWindow::OnShow();
    Clear();
    const LocalUser& user = LocalUser::Current;
    for (int index = 0; index < user.StageAvailableCount; ++index) {
        if (user.StageStars[static_cast<size_t>(index)] >= AllStars) continue;
        const Entry entry = m_levelItem->Owner().CloneInPlace().Get<engine::Button>();
        entry->Owner().SetActive(true);
        InitItem(entry, index);
        m_levels.push_back(entry);
    }
    m_levelItem->Owner().Parent().Get<engine::Grid>()->Reposition();
    GetChildComponent<ScrollingList>("ListLevel")->ResetPosition();
    GetChildComponent<engine::Button>("PlayBtn")->SetEnabled(false);
}

void UIGetMoreStar::InitItem(const Entry& button, int index) {
    const engine::Object entry = button->Owner();
    entry.Find("Select").SetActive(false);
    entry.Get<engine::Label>("LevelTxt")->SetText(index + 1);
    const int stars = LocalUser::Current.StageStars[static_cast<size_t>(index)];
    const bool isHard = CapsConfig::GetHardStage(index + 1) != nullptr;
    entry.Get<engine::Sprite>("Star")->SetSprite("MapPointStar" + std::to_string(stars) + (isHard ? "_hard" : ""));
    button->SetClick([this, button, index] { Select(button, index); });
}

void UIGetMoreStar::Select(const Entry& button, int index) {
    if (m_curSelect) m_curSelect->Owner().Find("Select").SetActive(false);
    m_curSelect = button;
    m_curSelectIndex = index;
    button->Owner().Find("Select").SetActive(true);
    GetChildComponent<engine::Button>("PlayBtn")->SetEnabled(true);
}

void UIGetMoreStar::Clear() {
    for (const Entry& entry : std::exchange(m_levels, {})) entry->Owner().DestroyNow();
    m_curSelect = {};
    m_curSelectIndex = -1;
}

// The camera goes to the stage, and opens it there.
void UIGetMoreStar::OnPlay() {
    const int stage = m_curSelectIndex + 1;
    Close();
    MapController* map = MapController::Instance;
    if (stage > 0 && map != nullptr) map->GoAndClickStage(stage);
}
