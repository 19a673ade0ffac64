#include "map/UIBlockerSelector.h"

#include <numeric>

#include "cloud/HeadPictures.h"
#include "cloud/SocialHeadTexture.h"
#include "core/GameEnviroment.h"
#include "engine/scene/Button.h"
#include "engine/scene/Localization.h"
#include "engine/scene/Sprite.h"
#include "leveldata/CapsConfig.h"
#include "leveldata/MapAreas.h"
#include "map/MapController.h"
#include "map/MapWindows.h"
#include "profile/LocalUser.h"
#include "ui/UIToolkits.h"

namespace {

constexpr int StagesBeforeGate = 20, StarsBeforeGate = 60;

int Reached() {
    return MapAreas::GetMapAreaIndex(LocalUser::Current.StageAvailableCount);
}

// Of the stages that the gate of that place, from 0, ends.
int StarsBefore(int area, int gate) {
    const std::vector<int>& stars = LocalUser::Current.StageStars;
    const size_t first = std::min<size_t>(stars.size(), MapAreas::FirstStage(area) - 1 + StagesBeforeGate * gate);
    const size_t end = std::min(stars.size(), first + StagesBeforeGate);
    return std::accumulate(stars.begin() + static_cast<long>(first), stars.begin() + static_cast<long>(end), 0);
}

// The friends by the stage that each has reached, and last, before all others, the player.
std::vector<MapFriend> People() {
    std::vector<MapFriend> people = MapFriends::Current().Friends();
    std::ranges::stable_sort(people, {}, &MapFriend::AvailabeStage);
    people.push_back(
        {.HeadUrl = HeadPictures::GetUserHeadStr(), .AvailabeStage = LocalUser::Current.StageAvailableCount});
    return people;
}

}  // namespace

void UIBlockerSelector::OnCreate() {
    UIWindow::OnCreate();
    const engine::Object original = mUIObject.Find("MapItem");
    m_headStartX = original.Find("SocialHead").LocalPosition().x;
    m_scrollView = GetChildComponent<engine::ScrollView>("BlockerList");
    const auto width = static_cast<float>(GameEnviroment::Instance().BlockerSelectorWidth);
    for (int area = 0; area < MapAreas::Count(); ++area) {
        if (MapAreas::LastStage(area) > CapsConfig::TotalStageCount) continue;
        const engine::Object item = area == 0 ? original : UIToolkits::Instantiate(original);
        item.SetName("Map" + std::to_string(area + 1));
        item.SetLocalX(original.LocalPosition().x + width * static_cast<float>(area));
        item.Child("Map").Get<engine::Button>()->SetClick([this, area] { OnGoToMap(area); });
        m_maps.push_back(item);
    }
    AddButtonClick("BackGroundClick", [] { ClosePopUp(); });
    AddButtonClick("StartAnimation", [] {
        ClosePopUp();
        MapWindows::PopUp("UIComic");
    });
}

void UIBlockerSelector::OnShow() {
    UIWindow::OnShow();
    RefreshMaps();
}

void UIBlockerSelector::RefreshMaps() {
    constexpr engine::Color Unreached{0.3764706f, 0.3764706f, 0.3764706f};
    const MapController* const map = MapController::Instance;
    const int reached = Reached(), current = map == nullptr ? reached : map->CurrentMapIndex();
    const std::vector<MapFriend> people = People();
    for (int area = 0; area < static_cast<int>(m_maps.size()); ++area) {
        const engine::Object item = m_maps[area];
        const bool isReached = area <= reached;
        UIToolkits::SetActive(item.Child("StartAnimation"), area == 0 && GameEnviroment::Instance().useComic);
        UIToolkits::SetActive(item.Child("Riddle"), false);
        const auto picture = item.Child("Map").Get<engine::Sprite>();
        picture->SetSprite("bg" + std::to_string(area + 1));
        picture->SetColor(isReached ? engine::Color() : Unreached);
        RefreshGates(item, area, isReached);
        RefreshHeads(item, area, people);
    }
    // Two areas are in view: the last one stands at the right.
    const int first = std::max(0, std::min(current, static_cast<int>(m_maps.size()) - 2));
    m_scrollView->ResetPosition();
    m_scrollView->MoveTo({static_cast<float>(first * GameEnviroment::Instance().BlockerSelectorWidth), 0});
}

void UIBlockerSelector::RefreshGates(engine::Object item, int area, bool isReached) const {
    const std::vector<BlockerData>& gates = MapAreas::Gates(area);
    for (int i = 0; i < static_cast<int>(gates.size()); ++i) {
        const engine::Object gate = item.Child("BlockerItem" + std::to_string(i + 1));
        if (!gate) continue;
        const int stage = gates[i].Stage;
        const auto row = std::ranges::find(CapsConfig::Blockers, stage, &BlockerData::Stage);
        const auto button = gate.Get<engine::Button>("SelectBtn");
        button->SetSprites("Block" + std::to_string(row - CapsConfig::Blockers.begin() + 1));
        button->SetEnabled(isReached);
        button->SetClick([stage] {
            ClosePopUp();
            MapController::Instance->MoveToStage(stage);
        });
        gate.Child("StarBack").SetActive(isReached);
        const auto label = gate.Get<engine::Label>("Level");
        label->Owner().SetActive(isReached);
        label->SetText(engine::Localization::Get(
            "BlockerGetStar", {std::to_string(StarsBefore(area, i)), std::to_string(StarsBeforeGate)}));
    }
}

void UIBlockerSelector::RefreshRiddle(engine::Object panel, int area) {
    constexpr int MostStars = 9;
    const std::vector<int> riddles = MapRiddles::Current().LevelsIn(area);
    int stars = 0, stage = 0;
    bool isDone = true;  // the one that the panel leads to
    for (const int riddle : riddles) {
        const RiddleSign sign = MapRiddles::Current().SignOf(riddle);
        stars += sign.Stars;
        if (!sign.IsOpen || !isDone || (stage > 0 && sign.Stars == MostStars)) continue;
        stage = sign.Stage;
        isDone = sign.Stars == MostStars;
    }
    const int most = MostStars * static_cast<int>(riddles.size());
    panel.Get<engine::Label>("Star")->SetText(engine::Localization::Get(
        stars < most ? "HudTotalStar" : "HudTotalStarFull", {std::to_string(stars), std::to_string(most)}));
    const auto button = panel.Get<engine::Button>("SelectBtn");
    button->SetEnabled(stage > 0);
    button->SetClick([stage] {
        ClosePopUp();
        MapController::Instance->MoveToStage(stage);
    });
}

void UIBlockerSelector::RefreshHeads(engine::Object item, int area, const std::vector<MapFriend>& people) const {
    constexpr int DepthStep = 10;
    constexpr float HeadMiddle = 60, RowHeight = 84;
    constexpr int Rows = 3;
    const engine::Object road = item.Find("Road"), original = item.Find("SocialHead");
    original.SetActive(false);
    const int step = GameEnviroment::Instance().BlockerSelectorWidth / MapAreas::StageCount(area);
    int count = 0;
    for (const MapFriend& who : people) {
        if (MapAreas::GetMapAreaIndex(who.AvailabeStage) != area) continue;
        const engine::Object head = count < road.ChildCount() ? road.Child(count) : original.Clone(road);
        ++count;
        // A new one stands before all that are there.
        if (!head.IsActive())
            for (const auto& widget : head.GetAll<engine::Widget>())
                widget->SetDepth(widget->Depth() + DepthStep * count);
        head.SetActive(true);
        const int place = MapAreas::GetIndexFromStageNum(who.AvailabeStage) * step;
        // Friends stand in rows, or they would hide each other. The player stands before them all.
        const bool isPlayer = &who == &people.back();
        const int row = isPlayer ? 0 : (count - 1) % Rows;
        head.SetLocalPosition({m_headStartX + static_cast<float>(place) - HeadMiddle,
                               original.LocalPosition().y + RowHeight * static_cast<float>(row)});
        head.Get<engine::Sprite>()->SetSprite(isPlayer ? "Pin" : "PinFriend");
        head.Get<SocialHeadTexture>()->TryDisplayHead(who.HeadUrl);
    }
    while (road.ChildCount() > count) road.Child(count).DestroyNow();
}

void UIBlockerSelector::OnGoToMap(int area) const {
    ClosePopUp();
    if (area != MapController::Instance->CurrentMapIndex() && area <= Reached())
        MapController::Instance->TravelTo(area);
}

void blockerSelectorLayer::Describe(engine::Fields& fields) {
    fields.Add("factor", &blockerSelectorLayer::factor)
        .Add("range", &blockerSelectorLayer::range)
        .Add("baseTrans", &blockerSelectorLayer::baseTrans)
        .Add("basePosX", &blockerSelectorLayer::basePosX)
        .Add("SelfPosX", &blockerSelectorLayer::SelfPosX);
}

void blockerSelectorLayer::OnUpdate() {
    const float offset = (baseTrans.LocalPosition().x - basePosX) * factor;
    Owner().SetLocalX(SelfPosX - std::clamp(offset, -range, range));
}
