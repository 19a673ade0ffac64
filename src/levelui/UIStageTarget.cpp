#include "levelui/UIStageTarget.h"

#include "anim/AgileManager.h"
#include "board/GameBlock.h"
#include "board/GameUitil.h"
#include "core/GlobalVars.h"
#include "core/TitleTraits.h"
#include "engine/render/Screen.h"
#include "leveldata/StageData.h"

namespace {

constexpr const char* Boards[] = {"CollectBoard", "AutoResortBoard", "FailedBoard", "SugarDevirBoard"};

// Where the groups stand, by their number.
using PlacesInRow = std::array<float, 4>;
constexpr PlacesInRow PlacesOnBanner[] = {{0}, {-50, 60}, {-100, 0, 100}, {-160, -50, 60, 170}};
constexpr PlacesInRow NarrowPlacesOfFour = {-140, -50, 50, 140};

engine::Vector3 PlaceOf(int group, int count) {
    const TitleTraits& title = TitleTraits::Current();
    const PlacesInRow& places = count == 4 && title.HasNarrowBanner ? NarrowPlacesOfFour : PlacesOnBanner[count - 1];
    return {places[group], title.BannerTargetsY};
}

std::string IconOf(int slot) {
    return std::string(GameUitil::CollectColorToIcon(GlobalVars::CurStageData->CollectColors[slot], false));
}

// None is while the window is looked at without a level.
bool IsUsed(int slot) {
    return GlobalVars::CurStageData && GlobalVars::CurStageData->CollectCount[slot] > 0;
}

}  // namespace

void UIStageTarget::OnCreate() {
    UIWindow::OnCreate();
    for (size_t i = 0; i < m_boards.size(); ++i) m_boards[i] = mUIObject.Child(Boards[i]);
    for (size_t i = 0; i < m_targets.size(); ++i) {
        const std::string number = std::to_string(i + 1);
        const auto icon = GetChildComponent<engine::Sprite>("Icon" + number);
        m_targets[i] = {icon->Owner().Parent(), icon, GetChildComponent<engine::Label>("CollectCount" + number)};
    }
    if (!TitleTraits::Current().BannerFillsScreen) return;
    for (const char* board : {"CollectBoard/Background", "AutoResortBoard/Board", "FailedBoard/Board"})
        GetChildComponent<engine::Sprite>(board)->SetWidth(static_cast<float>(engine::Screen::Width() + 1));
}

void UIStageTarget::OnShow() {
    UIWindow::OnShow();
    for (size_t i = 0; i < m_boards.size(); ++i) m_boards[i].SetActive(i == static_cast<size_t>(Mode));
    if (Mode == TargetMode::StageTarget) PlaceTargets();
}

// The targets can't be seen yet: each comes in once the banner is open.
void UIStageTarget::PlaceTargets() {
    m_haveTargetsLeft = false;
    int count = 0;
    for (int i = 0; i < 4; ++i) {
        const Target& target = m_targets[i];
        target.group.SetActive(false);
        if (!IsUsed(i)) continue;
        target.count->SetText(GlobalVars::CurStageData->CollectCount[i]);
        target.icon->SetSprite(IconOf(i));
        ++count;
    }
    for (int i = 0; i < count; ++i) m_targets[i].group.SetLocalPosition(PlaceOf(i, count));
}

void UIStageTarget::OnShowEffectPlayOver() {
    if (Mode == TargetMode::StageTarget && !m_haveTargetsLeft)
        for (int i = 0; i < 4; ++i) {
            m_targets[i].group.SetLocalScale(1);
            if (IsUsed(i)) AgileManager::Mode2("UICollectTarget", m_targets[i].group)->Play();
        }
    UIWindow::OnShowEffectPlayOver();
}

void UIStageTarget::ShowTargetEffect(const LevelHead& head, const std::function<void(int)>& arrived,
                                     const LevelCall& whenShown) {
    m_haveTargetsLeft = true;
    const auto isFirst = std::make_shared<bool>(true);
    for (int i = 0; i < 4; ++i) {
        if (!IsUsed(i)) continue;
        const Target& target = m_targets[i];
        target.group.SetActive(false);
        AgileManager::Mode1("TargetToGameHead")
            ->Image(AgileAtlas::GameElement, IconOf(i), target.icon->Size())
            .Camera(AgileManager::UIType::Game)
            .FromTo(target.icon->Owner().Position(), head.TargetPlace(i))
            .OnAllComplete([arrived, i, whenShown, isFirst] {
                arrived(i);
                if (std::exchange(*isFirst, false)) whenShown();
            })
            .Play();
    }
    HideWindow(true);
    const auto& counts = GlobalVars::CurStageData->CollectCount;
    if (std::ranges::none_of(counts, [](int count) { return count > 0; })) whenShown();
}
