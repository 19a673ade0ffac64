#include "map/StageButtons.h"

#include "core/GameEnviroment.h"
#include "core/GlobalVars.h"
#include "core/TitleTraits.h"
#include "engine/base/Time.h"
#include "engine/scene/BoxCollider.h"
#include "engine/scene/Tween.h"
#include "leveldata/CapsConfig.h"
#include "leveldata/MapAreas.h"
#include "map/AreaGates.h"
#include "map/HeadWalk.h"
#include "profile/LocalUser.h"
#include "ui/NumberDrawer.h"
#include "ui/UIToolkits.h"

namespace {

constexpr const char* TimeStageSign = "RewardTimeStage";

// Templates may have more buttons than there are stages.
bool IsInGame(const MapArea& area, int index) {
    const int stage = MapAreas::GetStageNumFromIndex(area.Index(), index);
    return area.Button(stage) && stage <= CapsConfig::TotalStageCount;
}

// Lets a button grow to its size when the tween is played: too large at first, then a little too small.
engine::Ref<engine::TweenScale> PopOf(engine::Object button, float from, float duration, float delay) {
    constexpr engine::Vector3 Size{2.5f, 2.5f, 1};
    const engine::Ref<engine::TweenScale> tween = button.GetOrAdd<engine::TweenScale>();
    tween->Set(Size * from, Size, duration);
    tween->Delay = delay;
    tween->Ease = {{0, 0}, {0.45f, 1.12f}, {0.716f, 0.924f}, {1, 1}};
    return tween;
}

}  // namespace

bool StageButtons::IsOpen(int stage) const {
    const LocalUser& user = LocalUser::Current;
    // A new stage lights up when the head has come to it.
    const bool isAwaited = HeadWalk::IsDue() && AreaGates::Waiting() == nullptr;
    const int newest = m_bird.IsDue() ? 1 : user.StageAvailableCount - (isAwaited ? 1 : 0);
    return stage <= newest || GlobalVars::DeveloperMode;
}

void StageButtons::RefreshAll(const MapArea& area) const {
    for (int i = 0; i < static_cast<int>(area.Buttons().size()); ++i) {
        UIToolkits::SetActive(area.Buttons()[i], IsInGame(area, i));
        Refresh(area, MapAreas::GetStageNumFromIndex(area.Index(), i));
    }
}

void StageButtons::Refresh(const MapArea& area, int stage) const {
    const engine::Object button = area.Button(stage);
    if (!button) return;
    const bool isOpen = IsOpen(stage);
    RefreshBoard(stage, button, isOpen);
    button.Child("Number").SetActive(isOpen);
    button.Get<engine::BoxCollider>()->SetEnabled(isOpen);
    if (isOpen)
        ShowOpen(stage, button);
    else
        button.Get<MeshAtlas>("Point")->SetSpriteName("MapPoint_NotOpen");
    m_friends.Refresh(stage, button);
}

void StageButtons::RefreshBoard(int stage, engine::Object button, bool isOpen) const {
    // The board at the stage that opens the challenge speaks of it.
    const int challengeStage = GameEnviroment::Instance().OpenChallengeStageNum;
    const LevelRewards* rewards = m_rewards.Find(stage);
    const bool isAhead = stage > LocalUser::Current.StageAvailableCount &&
                         (ChallengeOffer::Current().Exists() || stage != challengeStage);
    if (TimeStages::Current().IsTimeStage(stage))
        m_boards.Place(stage, button, TimeStageSign);
    else if (rewards == nullptr)
        m_boards.Remove(stage);  // its time is over
    else if (isAhead || m_boards.Has(stage))
        m_boards.Place(stage, button, rewards->spriteName);
    if (isOpen) m_boards.Hide(stage);
}

void StageButtons::Update(const MapArea& area) {
    constexpr double Interval = 0.5;
    const double now = engine::Time::SinceStart();
    if (now - m_signsSeenTime < Interval) return;
    m_signsSeenTime = now;
    for (int i = 0; i < static_cast<int>(area.Buttons().size()); ++i) {
        const int stage = MapAreas::GetStageNumFromIndex(area.Index(), i);
        if (TimeStages::Current().IsTimeStage(stage) != m_boards.Shows(stage, TimeStageSign)) Refresh(area, stage);
    }
}

void StageButtons::ShowOpen(int stage, engine::Object button) const {
    const std::vector<int>& stars = LocalUser::Current.StageStars;
    const int won = stage <= static_cast<int>(stars.size()) ? stars[stage - 1] : 0;
    const bool isHard =
        std::ranges::find(CapsConfig::HardStages, stage, &HardStage::StageNum) != CapsConfig::HardStages.end();
    button.Get<MeshAtlas>("Point")->SetSpriteName("MapPointStar" + std::to_string(won) + (isHard ? "_hard" : ""));
    const engine::Ref<StageNumber3D> number = button.Get<StageNumber3D>("Number");
    number->SetStageNumber(stage);
    if (isHard && TitleTraits::Current().LowersHardNumbers) number->Owner().SetLocalPosition({-0.22f, -2.44f, -2.4f});
}

void StageButtons::LightUp(const MapArea& area, int stage) const {
    constexpr float Small = 0.5f, Duration = 0.45f;
    Refresh(area, stage);
    if (const engine::Object button = area.Button(stage)) PopOf(button, Small, Duration, 0)->Restart();
}

void StageButtons::Hide(const MapArea& area) const {
    constexpr float Duration = 0.2f, Interval = 0.08f;
    const std::vector<engine::Object>& buttons = area.Buttons();
    for (int i = 1; i < static_cast<int>(buttons.size()); ++i) {
        if (!IsInGame(area, i)) continue;
        buttons[i].SetActive(false);
        PopOf(buttons[i], 0, Duration, Interval * static_cast<float>(i))->SetEnabled(false);
        buttons[i].SetLocalScale(0);
    }
}

void StageButtons::PopIn(const MapArea& area) const {
    for (int i = 1; i < static_cast<int>(area.Buttons().size()); ++i) {
        if (!IsInGame(area, i)) continue;
        const engine::Object button = area.Buttons()[i];
        button.SetActive(true);
        if (const engine::Ref<engine::TweenScale> tween = button.Get<engine::TweenScale>()) tween->Restart();
    }
}
