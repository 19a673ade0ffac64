#include "tutorial/TutorialRoom.h"

#include "core/GlobalVars.h"
#include "map/MapRoles.h"
#include "profile/LocalUser.h"
#include "tutorial/FtueManager.h"
#include "tutorial/UIDialog.h"
#include "tutorial/UIFTUE.h"
#include "tutorial/UIFTUENew.h"
#include "tutorial/UIFailedFTUE.h"
#include "tutorial/ZintarTypewriterEffect.h"
#include "ui/UIWindowManager.h"

namespace {

UIFTUE& MapWindow() {
    return *UIWindowManager::Singleton->GetUIWindow<UIFTUE>();
}

class Tutorials : public MapTutorials {
public:
    bool Load(const std::string& file) override { return MapWindow().LoadOnMap(file); }
    void Show() override { MapWindow().ShowOnMap(); }
    void MoveToUi() override {
        if (MapWindow().CurWindowCamera != UIWindow::WindowCamera::UICamera)
            UIWindowManager::Singleton->MoveWindowToCamera(&MapWindow(), UIWindow::WindowCamera::UICamera);
    }
    bool HoldsScreen() const override {
        const UIFTUE* window = UIWindowManager::Singleton->GetUIWindowIfExist<UIFTUE>();
        return window != nullptr && window->HoldsScreen();
    }
    void Forget() override {
        if (UIFTUE* window = UIWindowManager::Singleton->GetUIWindowIfExist<UIFTUE>()) window->ForgetFtue();
    }
    void EndStep() override {
        if (UIWindowManager::Singleton->IsVisible<UIFTUE>()) MapWindow().EndFTUEStep();
        if (UIFTUENew* window = UIWindowManager::Singleton->GetUIWindowIfExist<UIFTUENew>()) window->EndFTUE();
    }

    bool HasFtue() const override { return FtueManager::Instance != nullptr && FtueManager::Instance->HasFtue(); }
    bool HasArrivalFtue() const override {
        const FtueManager* manager = FtueManager::Instance;
        return manager != nullptr && manager->CurrentFtue != nullptr && !manager->CurrentFtue->GetArrivedFtue().empty();
    }
    bool RefusesMenu() const override {
        const TAppFlow flow = GlobalVars::CurAppFlow();
        return HasFtue() && flow != TAppFlow::GameMode_Challenge &&
               LocalUser::Current.StageFTUEFinished < GlobalVars::CurStageNum &&
               (flow != TAppFlow::GameMode_Normal || FtueManager::Instance->CurrentIs(FtueType::Game));
    }
    bool LoadMapFtue() override {
        if (FtueManager::Instance != nullptr && GlobalVars::UseFTUE)
            FtueManager::Instance->LoadStageFtue(FtueType::Map);
        return HasFtue();
    }
    void PopMapFtue() override {
        if (FtueManager::Instance != nullptr) FtueManager::Instance->ShowArrival();
    }
};

class TutorialRoom : public Room {
public:
    TutorialRoom() { m_tutorials.Take(); }

private:
    Tutorials m_tutorials;
};

}  // namespace

std::unique_ptr<Room> StartTutorial() {
    engine::Components::Register<ZintarTypewriterEffect>("ZintarTypewriterEffect");
    UIWindowManager::AddClass<UIDialog>();
    UIWindowManager::AddClass<UIFailedFTUE>();
    UIWindowManager::AddClass<UIFTUE>();
    UIWindowManager::AddClass<UIFTUENew>();
    return std::make_unique<TutorialRoom>();
}
