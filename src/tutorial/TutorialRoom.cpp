#include "tutorial/TutorialRoom.h"

#include "map/MapRoles.h"
#include "tutorial/UIDialog.h"
#include "tutorial/UIFTUE.h"
#include "tutorial/UIFailedFTUE.h"
#include "tutorial/ZintarTypewriterEffect.h"
#include "ui/UIWindowManager.h"

namespace {

UIFTUE& Window() {
    return *UIWindowManager::Singleton->GetUIWindow<UIFTUE>();
}

class Tutorials : public MapTutorials {
public:
    bool Load(const std::string& file) override { return Window().LoadFtueDataFile(file); }
    void Show() override { Window().ShowFTUE(0); }
    void MoveToUi() override {
        if (Window().CurWindowCamera != UIWindow::WindowCamera::UICamera)
            UIWindowManager::Singleton->MoveWindowToCamera(&Window(), UIWindow::WindowCamera::UICamera);
    }
    bool HoldsScreen() const override {
        const UIFTUE* window = UIWindowManager::Singleton->GetUIWindowIfExist<UIFTUE>();
        return window != nullptr && window->HoldsScreen();
    }
    void Forget() override {
        if (UIFTUE* window = UIWindowManager::Singleton->GetUIWindowIfExist<UIFTUE>()) window->ForgetFtue();
    }
    void EndStep() override {
        if (UIWindowManager::Singleton->IsVisible<UIFTUE>()) Window().EndFTUEStep();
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
    return std::make_unique<TutorialRoom>();
}
