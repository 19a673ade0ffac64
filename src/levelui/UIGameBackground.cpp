#include "levelui/UIGameBackground.h"

#include "core/GlobalVars.h"
#include "core/TitleTraits.h"
#include "engine/render/Screen.h"
#include "engine/scene/Sprite.h"
#include "play/LevelKind.h"

namespace {

constexpr float DesignWidth = 640, DesignHeight = 1136;

const char* PlaceOfPicture() {
    return LevelKind::Current().IsOfRun() ? "Background2" : "Background1";
}

}  // namespace

void UIGameBackground::OnCreate() {
    UIWindow::OnCreate();
    if (GlobalVars::cameraGame) m_gameAreaParticle = GlobalVars::cameraGame.Find("BgDust");
    if (!TitleTraits::Current().ScalesBackground) return;
    const float scale =
        engine::Screen::IsWide() ? engine::Screen::Width() / DesignWidth : engine::Screen::Height() / DesignHeight;
    mUIObject.SetLocalScale({scale, scale, 1});
}

void UIGameBackground::OnShow() {
    UIWindow::OnShow();
    if (m_gameAreaParticle) m_gameAreaParticle.SetActive(true);
}

void UIGameBackground::OnHide() {
    UIWindow::OnHide();
    if (m_gameAreaParticle) m_gameAreaParticle.SetActive(false);
}

void UIGameBackground::ShowGameBackground() {
    for (const char* name : {"Background1", "Background2"})
        mUIObject.Child(name).SetActive(std::string_view(name) == PlaceOfPicture());
    GetChildComponent<engine::Sprite>(PlaceOfPicture())->SetSprite(LevelKind::Current().Background());
    ShowWindow();
}

void UIGameBackground::ShowDark(bool dark) {
    GetChildComponent<engine::TweenColor>(PlaceOfPicture())->Play(dark);
}
