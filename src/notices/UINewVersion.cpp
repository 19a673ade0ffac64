#include "notices/UINewVersion.h"

#include "core/DB.h"
#include "core/GameEnviroment.h"
#include "core/GlobalVars.h"
#include "core/ZipHelper.h"
#include "engine/app/MainLoop.h"
#include "engine/base/Text.h"
#include "engine/scene/Label.h"
#include "engine/scene/Layout.h"
#include "engine/scene/Localization.h"
#include "engine/scene/ScrollView.h"
#include "engine/services/Device.h"
#include "leveldata/CapsConfig.h"

using engine::Localization::Get;

void UINewVersion::OnCreate() {
    UIWindow::OnCreate();
    AddButtonClick("OKBtn", [this] { OnOk(); });
    AddButtonClick("CancelBtn", [this] { Close(); });
}

void UINewVersion::OnOpen() {
    UIWindow::OnOpen();
    SetNewVersion(engine::ParseNumber<int>(DB::GetString("NewVersion")).value_or(0),
                  GameEnviroment::Instance().clientVersionNumber);
}

void UINewVersion::SetNewVersion(int newVersion, int curVersion) {
    m_isForced = DB::GetInt("ForceUpdate") > 0;
    GetChildComponent<engine::Label>("MessageLabel")
        ->SetText(m_isForced ? Get("VersionTooLow")
                             : ZipHelper::GZipDecompressString(DB::GetString("NewVersionContents")));
    GetChildComponent<engine::ScrollView>("View")->ResetPosition();
    GetChildComponent<engine::Label>("VersionLabel")
        ->SetText(engine::Localization::Format(Get("VersionCompare"), {CapsConfig::GetVersionString(curVersion),
                                                                       CapsConfig::GetVersionString(newVersion)}));
    mUIObject.Find("CancelBtn").SetActive(!m_isForced);
    GetChildComponent<engine::Grid>("Buttons")->Reposition();
    if (!m_isForced) DB::SetInt("LastShowNewVersionDay", GlobalVars::TimeNow().DayOfYear());
}

void UINewVersion::OnOk() {
    if (!m_isForced) Close();
    engine::Device::OpenAddress(DB::GetString("NewVersionUrl"));
    if (m_isForced) engine::MainLoop::RequestQuit();
}
