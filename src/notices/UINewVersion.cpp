/*
 * Tells the player of an announced version and lets him fetch it or, unless it is forced, put it
 * off. OnOpen passes both version numbers to SetNewVersion, which reads m_isForced afresh. That
 * flag then settles the text, the cancel button and what OnOk does.
 */
#include "notices/UINewVersion.h"

#include "core/AnnouncedVersion.h"
#include "core/GameEnviroment.h"
#include "core/GlobalVars.h"
#include "engine/app/MainLoop.h"
#include "engine/scene/Label.h"
#include "engine/scene/Layout.h"
#include "engine/scene/Localization.h"
#include "engine/scene/ScrollView.h"
#include "leveldata/CapsConfig.h"

using engine::Localization::Get;

void UINewVersion::OnCreate() {
    UIWindow::OnCreate();
    AddButtonClick("OKBtn", [this] { OnOk(); });
    AddButtonClick("CancelBtn", [this] { Close(); });
}

void UINewVersion::OnOpen() {
    UIWindow::OnOpen();
    SetNewVersion(AnnouncedVersion::Number(), GameEnviroment::Instance().clientVersionNumber);
}

void UINewVersion::SetNewVersion(int newVersion, int curVersion) {
    m_isForced = AnnouncedVersion::IsForced();
    GetChildComponent<engine::Label>("MessageLabel")
        ->SetText(m_isForced ? Get("VersionTooLow") : AnnouncedVersion::Contents());
    GetChildComponent<engine::ScrollView>("View")->ResetPosition();
    GetChildComponent<engine::Label>("VersionLabel")
        ->SetText(Get("VersionCompare",
                      {CapsConfig::GetVersionString(curVersion), CapsConfig::GetVersionString(newVersion)}));
    mUIObject.Find("CancelBtn").SetActive(!m_isForced);
    // The grid is laid out after the cancel button was switched, since the number of visible
    // buttons may have changed.
    GetChildComponent<engine::Grid>("Buttons")->Reposition();
    if (!m_isForced) AnnouncedVersion::LastShownDay = GlobalVars::TimeNow().DayOfYear();
}

void UINewVersion::OnOk() {
    // An optional update closes the window and leaves the game running; a forced one quits, but
    // only after the page was opened.
    if (!m_isForced) Close();
    AnnouncedVersion::OpenPage();
    if (m_isForced) engine::MainLoop::RequestQuit();
}
