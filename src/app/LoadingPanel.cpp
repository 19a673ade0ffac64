#include "app/LoadingPanel.h"

#include "engine/base/Errors.h"
#include "engine/base/Time.h"
#include "engine/render/Screen.h"
#include "engine/scene/Anchor.h"
#include "engine/scene/BoxCollider.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Templates.h"
#include "engine/scene/Tween.h"

LoadingPanel::LoadingPanel() {
    constexpr float DesignedHeight = 1136;
    m_panel = engine::Templates::Instantiate("UIPrefab/LoadingPanel", engine::Scene::FindAny("UIRoot"));
    if (!m_panel) throw engine::Error("there is no loading panel");
    const float scale = static_cast<float>(engine::Screen::Height()) / DesignedHeight;
    m_panel.SetLocalScale({scale, scale, 1});
    // The sky fills any screen. What stands before it keeps its size, and the game's name the place that it has on the
    // title screen, which comes up behind it.
    m_panel.Find("Front").SetLocalScale({1 / scale, 1 / scale, 1});
    m_panel.Get<engine::Anchor>("AnchorTop")->Place();
    m_head = m_panel.Find("LoadingHead");
    m_bar = m_panel.Get<engine::Sprite>("LoadingBar");
    m_startX = m_head.LocalPosition().x;
    SetProgress(0);
}

LoadingPanel::~LoadingPanel() {
    if (m_panel) m_panel.Destroy();
}

void LoadingPanel::SetProgress(float progress) {
    m_progress = progress;
    m_bar->FillAmount = progress / 100;
    const engine::Vector3 place = m_head.LocalPosition();
    m_head.SetLocalPosition({m_startX + m_bar->Width() * progress / 100, place.y, place.z});
}

void LoadingPanel::TurnHead() const {
    const double angle = (m_progress * -720 - engine::Time::SinceStart() * 3000) / 100;
    m_head.SetLocalAngles({0, 0, static_cast<float>(angle)});
}

void LoadingPanel::FadeOut() const {
    for (const engine::Ref<engine::BoxCollider>& collider : m_panel.GetAll<engine::BoxCollider>())
        collider->SetEnabled(false);
    if (const auto fade = m_panel.Get<engine::TweenAlpha>()) fade->PlayForward();
}
