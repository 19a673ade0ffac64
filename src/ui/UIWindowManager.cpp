/*
 * Owns the windows, one for each template name, and drives them frame by frame. GetOrCreate enters
 * a new window in the map and Build gives it its root object, either cloned under an anchor or
 * found in the scene. A new window joins the update list at the end of Update. DestroyWindow takes
 * a window out of the map and the lists but parks the C++ object in m_destroyed until Update ends,
 * so a window can be destroyed from within its own methods. One registry may exist at a time,
 * reached through Singleton.
 */
#include "ui/UIWindowManager.h"

#include <algorithm>

#include "core/BaseApplication.h"
#include "core/MBSingleton.h"
#include "core/ResourceManager.h"
#include "core/State.h"
#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Templates.h"
#include "ui/MapPopManager.h"
#include "ui/RegisterParts.h"

namespace {

// In the order of UIAnchor, whose values serve as indices: TopLeft is 1 and finds "TopLeftAnchor".
constexpr const char* AnchorNames[UIWindowManager::AnchorCount] = {
    "CenterAnchor", "TopLeftAnchor",    "TopAnchor",    "TopRightAnchor",   "LeftAnchor",
    "RightAnchor",  "BottomLeftAnchor", "BottomAnchor", "BottomRightAnchor"};

engine::Object TemplateOf(const std::string& key) {
    if (ResourceManager::Singleton != nullptr) return ResourceManager::Singleton->GetUIPrefabByName(key);
    return engine::Templates::Get("UIPrefab/" + key);
}

}  // namespace

UIWindowManager::UIWindowManager() {
    if (Singleton != nullptr) throw engine::Error("there is a registry of windows already");
    m_game = FindRoot(engine::ScreenRoot::GameName);
    m_ui = FindRoot(engine::ScreenRoot::UiName);
    // The UI root must have every anchor. The game root may lack some; Build throws when a window
    // needs one of those.
    for (int i = 0; i < AnchorCount; ++i)
        if (!m_ui.anchors[i]) throw engine::Error(std::string("the UI has no ") + AnchorNames[i]);
    RegisterUIParts();
    // Set last, so that a constructor that throws leaves no pointer to a registry that never came
    // to be.
    Singleton = this;
}

UIWindowManager::~UIWindowManager() {
    // Cleared first: the windows are destroyed with the members, after this body, and their code
    // checks the pointer before it reports to the registry.
    Singleton = nullptr;
    Classes().clear();
    MapPopManager::ClearMapPopWindow();
}

UIWindowManager::Root UIWindowManager::FindRoot(const char* name) {
    const engine::Object object = engine::Scene::Find(name);
    if (!object) throw engine::Error(std::string("the scene has no ") + name);
    Root root;
    root.camera = object.Get<engine::ScreenRoot>()->ViewCamera;
    for (int i = 0; i < AnchorCount; ++i) root.anchors[i] = object.Child(AnchorNames[i]);
    return root;
}

std::string UIWindowManager::ClassKey(const std::type_info& type) {
    return ClassName(type);
}

std::map<std::string, UIWindowManager::OpenClass>& UIWindowManager::Classes() {
    // Built at the first call, so it is there for whoever registers a class, however early. It
    // outlives the registry, whose destructor therefore empties it.
    static std::map<std::string, OpenClass> classes;
    return classes;
}

UIWindow* UIWindowManager::OpenByName(const std::string& name) {
    // A registered class brings its own way of opening. Any other name gets a plain window,
    // provided that one exists already or there is a template for it.
    if (const auto found = Classes().find(name); found != Classes().end()) return found->second(*this);
    return Find(name) != nullptr || Exists(name) ? CreateWindow(name, Anchor::Center, false) : nullptr;
}

bool UIWindowManager::Exists(std::string_view windowName) {
    const std::string name(windowName);
    if (Classes().contains(name) || engine::Templates::Exists("UIPrefab/" + name)) return true;
    engine::Log::Missing("no window is called " + name);
    return false;
}

// Some are asked for in every frame.
void UIWindowManager::CheckName(std::string_view name) const {
    if (name.empty() || m_checkedNames.contains(name)) return;
    // Remembered whether it is known or not, so an unknown name is looked up and logged once, not
    // in each frame.
    m_checkedNames.emplace(name);
    Exists(name);
}

// Creates nothing: the answer is also null for a window that has a template but hasn't been made
// yet.
UIWindow* UIWindowManager::GetUIWindow(std::string_view windowName) {
    UIWindow* window = Find(windowName);
    if (window == nullptr) CheckName(windowName);
    return window;
}

UIWindow* UIWindowManager::Find(std::string_view key) {
    const auto found = mWindowMap.find(key);
    if (found == mWindowMap.end()) return nullptr;
    UIWindow* window = found->second.get();
    // Whoever asks for a window wants to keep it, so a removal that was put off is called off.
    std::erase(mWindowToRemove, window);
    return window;
}

const UIWindow* UIWindowManager::Existing(std::string_view key) const {
    const auto found = mWindowMap.find(key);
    return found == mWindowMap.end() ? nullptr : found->second.get();
}

bool UIWindowManager::IsVisible(std::string_view windowName) const {
    // Through Existing and not Find, since a mere question must not call off a removal.
    const UIWindow* window = Existing(windowName);
    if (window == nullptr) CheckName(windowName);
    return window != nullptr && window->Visible();
}

UIWindow* UIWindowManager::GetOrCreate(const std::string& key, std::unique_ptr<UIWindow> (*make)(),
                                       const Place* place) {
    if (UIWindow* found = Find(key)) return found;
    std::unique_ptr<UIWindow> made = make();
    UIWindow& window = *made;
    window.prefabName = key;
    // Entered before Build, whose OnCreate may ask for this very window and would otherwise make a
    // second one.
    mWindowMap[key] = std::move(made);
    mWindowToAdd.push_back(&window);
    try {
        const bool onGameCamera = window.GetDefaultCamera() == UIWindow::WindowCamera::GameCamera;
        Build(window,
              place != nullptr ? *place : Place{window.GetDefaultAnchor(), onGameCamera, window.IsCreateFromPrefab()});
    } catch (...) {
        // Half a window would be found by everybody who asks for it.
        DestroyWindow(&window);
        throw;
    }
    return &window;
}

void UIWindowManager::Build(UIWindow& window, const Place& place) {
    window.CurWindowCamera = place.onGameCamera ? UIWindow::WindowCamera::GameCamera : UIWindow::WindowCamera::UICamera;
    const Root& root = RootOf(window.CurWindowCamera);
    window.CurCamera = root.camera;

    if (place.fromPrefab) {
        const engine::Object anchor = root.anchors[static_cast<int>(place.anchor)];
        if (!anchor) throw engine::Error("no anchor for the window " + window.prefabName);
        window.mUIObject = InstancePreb(window.prefabName, anchor);
        // The window stays registered without a root object, and OnCreate isn't called. ShowWindow
        // then logs an error and runs the waiting action.
        if (!window.mUIObject) return;
        window.SetAnchor(anchor);
    } else {
        window.mUIObject = engine::Scene::Find(window.prefabName);
        if (!window.mUIObject) {
            engine::Log::Error("Find gameObject name = " + window.prefabName + " Error ");
            return;
        }
    }
    // Hidden before OnCreate, which counts on an inactive root. The effects are gathered after it,
    // as it may add objects with players.
    window.DoHideWindow();
    window.LiftInnerPanels();
    window.OnCreate();
    window.GatherEffects();
}

void UIWindowManager::PutInFront(UIWindow& window) {
    // A window's own panels lie between its depth and the next one.
    constexpr int DepthOfWindow = 10;
    int depth = window.m_templateDepth;
    for (const auto& [key, made] : mWindowMap) {
        const UIWindow& other = *made;
        if (&other == &window || !other.m_panel || !other.Visible()) continue;
        // Only visible windows with the same depth in the template compete. With a template depth
        // of 20 and others standing at 20 and 30, the new one goes to 40; with none visible it
        // falls back to 20.
        if (other.m_templateDepth == window.m_templateDepth) depth = std::max(depth, other.Depth() + DepthOfWindow);
    }
    window.SetDepth(depth);
}

void UIWindowManager::ShowRecord() {
    // By index: one may open another.
    for (size_t i = 0; i < mWindowList.size(); ++i)
        if (UIWindow* window = mWindowList[i]; window->Visible())
            engine::Guard("player's values in " + window->TemplateName(), [window] { window->OnRecordChanged(); });
}

engine::Object UIWindowManager::InstancePreb(const std::string& prefabName, engine::Object parent) const {
    const engine::Object original = TemplateOf(prefabName);
    if (!original) {
        engine::Log::Error("Load prefab name = " + prefabName + " Error ");
        return {};
    }
    const engine::Object copy = original.Clone(parent);
    copy.SetName(original.Name());
    return copy;
}

void UIWindowManager::MoveWindowToCamera(UIWindow* window, UIWindow::WindowCamera camera) {
    const Root& root = RootOf(camera);
    const engine::Object anchor = root.anchors[static_cast<int>(window->GetDefaultAnchor())];
    // Checked before anything is changed, so a throw leaves the window where it was.
    if (!anchor) throw engine::Error("no anchor for the window " + window->prefabName);
    if (window->mUIObject) window->SetAnchor(anchor);
    window->CurWindowCamera = camera;
    window->CurCamera = root.camera;
}

void UIWindowManager::DestroyWindow(UIWindow* window, bool immediately) {
    if (window == nullptr) return;
    const auto found = mWindowMap.find(window->prefabName);
    // The name may belong to a newer window by now, so the pointer has to match as well.
    if (found == mWindowMap.end() || found->second.get() != window) return;  // it has been destroyed
    // Also keeps a window that is put off twice from standing in the list twice.
    std::erase(mWindowToRemove, window);
    if (!immediately) {
        mWindowToRemove.push_back(window);
        return;
    }
    engine::Log::Info("Window Destoryed, name = " + window->prefabName);
    m_destroyed.push_back(std::move(found->second));
    // Out of the map before OnDestory runs: whoever asks for the name from there gets a new
    // window, not the one that is ending.
    mWindowMap.erase(found);
    std::erase(mWindowToAdd, window);
    std::erase(mWindowList, window);
    MapPopManager::Withdraw(window);
    engine::Guard("end of a window", [&] { window->OnDestory(); });
    window->ReleaseWindow();
}

void UIWindowManager::DestroyInvisibleWindow(const std::set<std::string>& except) {
    const std::vector<UIWindow*> windows = mWindowList;  // a window's end may take others along
    // Windows that went along with an earlier one are still parked in m_destroyed, so their
    // pointers hold, and DestroyWindow passes them over. The exceptions are class names, not
    // template names.
    for (UIWindow* window : windows)
        if (!window->Visible() && !except.contains(ClassName(typeid(*window)))) DestroyWindow(window);
}

void UIWindowManager::Update() {
    // A window may destroy others: the list shrinks under the walk.
    for (size_t i = 0; i < mWindowList.size(); ++i) {
        UIWindow& window = *mWindowList[i];
        if (window.Visible()) engine::Guard(window.prefabName, [&] { window.OnUpdate(); });
    }
    // New windows join after the walk, so their first OnUpdate comes with the next call. They join
    // before the removals, which take windows out of the list again.
    mWindowList.insert(mWindowList.end(), mWindowToAdd.begin(), mWindowToAdd.end());
    mWindowToAdd.clear();
    while (!mWindowToRemove.empty()) DestroyWindow(mWindowToRemove.front());
    const BaseApplication* application = BaseApplication::BaseSingleton;
    if (application != nullptr && application->mCurGameState != nullptr)
        engine::Guard("pop-up", [&] { application->mCurGameState->LeaveHiddenPopUp(); });
    // Last, when no step of this call needs the objects any more. The list is swapped out first,
    // so a window destroyed by another's destructor goes into the new list and not into the one
    // being cleared.
    std::exchange(m_destroyed, {}).clear();
}
