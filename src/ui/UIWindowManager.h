// The registry of windows: it makes them, owns them, and runs them every frame. There is one window of a class, and it
// is made when it is first asked for.
//
//     UIWindowManager::Singleton->GetUIWindow<UIStore>()->ShowWindow();
//
// A window is destroyed through the registry only. It may destroy itself, even in its own callbacks: its memory stays
// until the registry's next step has ended.
#pragma once

#include <array>
#include <map>
#include <memory>
#include <set>
#include <string>
#include <string_view>
#include <typeinfo>
#include <vector>

#include "engine/base/Event.h"
#include "ui/UIWindow.h"

class UIWindowManager {
public:
    using Anchor = UIAnchor;
    static constexpr int AnchorCount = 9;

    static inline UIWindowManager* Singleton = nullptr;

    // Takes the scene's two roots, whose nine anchors must be there. A second registry throws.
    UIWindowManager();
    ~UIWindowManager();
    UIWindowManager(const UIWindowManager&) = delete;
    UIWindowManager& operator=(const UIWindowManager&) = delete;

    // The window of a class, made if need be. This and the next two are null where the key belongs to a window of
    // another class.
    template <typename T>
    T* GetUIWindow() {
        UIWindow* found = Find(KeyOf<T>());
        return found != nullptr ? dynamic_cast<T*>(found) : CreateWindow<T>();
    }
    template <typename T>
    T* GetUIWindowIfExist() {
        return dynamic_cast<T*>(Find(KeyOf<T>()));
    }
    template <typename T>
    T* CreateWindow() {
        return dynamic_cast<T*>(GetOrCreate(KeyOf<T>(), Make<T>, nullptr));
    }
    // Under a name of its own. Without a template, the window takes the scene object of that name.
    template <typename T>
    T* CreateWindow(const std::string& prefabName, Anchor anchor, bool bOnGameCamera, bool bFromPrefab = true) {
        if (prefabName.empty()) return CreateWindow<T>();
        const Place place{anchor, bOnGameCamera, bFromPrefab};
        return dynamic_cast<T*>(GetOrCreate(prefabName, Make<T>, &place));
    }

    // The window of that name, or null while there is none. Asking for one that waits for its destruction keeps it
    // alive, here and above.
    UIWindow* GetUIWindow(std::string_view windowName);
    // For templates without a class of their own.
    UIWindow* CreateWindow(const std::string& prefabName, Anchor anchor, bool bOnGameCamera, bool bFromPrefab = true) {
        return CreateWindow<UIWindow>(prefabName, anchor, bOnGameCamera, bFromPrefab);
    }

    // Makes a class of windows known by its name until the registry ends, for tools that open any window.
    template <typename T>
    static void AddClass() {
        Classes()[KeyOf<T>()] = [](UIWindowManager& registry) -> UIWindow* { return registry.GetUIWindow<T>(); };
    }
    // Whether there is such a window, made or not. A name that nobody has is logged.
    static bool Exists(std::string_view windowName);
    // The window of a class that has been made known, else one of the template alone; null where there is none.
    UIWindow* OpenByName(const std::string& name);

    // On the screen, also in the frame that brings it.
    bool IsVisible(std::string_view windowName) const;
    template <typename T>
    bool IsVisible() const {
        const UIWindow* window = Existing(KeyOf<T>());
        return window != nullptr && window->Visible();
    }
    // Shown, with all its effects over.
    template <typename T>
    bool IsShowState() const {
        const UIWindow* window = Existing(KeyOf<T>());
        return window != nullptr && window->WindowState() == UIWindowStateEnum::Show;
    }

    // The name of the window's class, each time a window has been shown.
    engine::Event<const std::string&> WindowShowedCallBack;
    // The same by the window's key: it begins to show, it is there, it has gone.
    engine::Event<const std::string&> WindowComes, WindowShown, WindowHidden;
    void WindowShowed(const std::string& className) { WindowShowedCallBack(className); }

    // Ends a window now, or at the end of the next step.
    void DestroyWindow(UIWindow* window, bool immediately = true);
    // Ends all hidden ones but those of the named classes.
    void DestroyInvisibleWindow(const std::set<std::string>& except);

    // Puts a window that opens before those of its depth that are still on the screen.
    void PutInFront(UIWindow& window);
    // Has the windows on the screen show the player's values anew.
    void ShowRecord();
    // Hangs the window under its default anchor of that root.
    void MoveWindowToCamera(UIWindow* window, UIWindow::WindowCamera camera);

    // Once a frame: runs the visible windows, registers new ones, destroys released ones, and has the state let go of a
    // pop-up that has hidden by itself.
    void Update();

    // The places of the two roots. An anchor that the game area lacks is none.
    const engine::Object& UIAnchorObject(Anchor anchor) const { return m_ui.anchors[static_cast<int>(anchor)]; }
    const engine::Object& GameAnchorObject(Anchor anchor) const { return m_game.anchors[static_cast<int>(anchor)]; }
    engine::Ref<engine::Camera> GameCamera() const { return m_game.camera; }
    engine::Ref<engine::Camera> UICamera() const { return m_ui.camera; }

    // A copy of a window's template; none, and an error in the log, where it is missing.
    engine::Object InstancePreb(const std::string& prefabName, engine::Object parent = {}) const;

private:
    struct Root {
        engine::Ref<engine::Camera> camera;
        std::array<engine::Object, AnchorCount> anchors;
    };
    struct Place {
        Anchor anchor;
        bool onGameCamera, fromPrefab;
    };

    static std::string ClassKey(const std::type_info& type);
    template <typename T>
    static const std::string& KeyOf() {
        static const std::string key = ClassKey(typeid(T));
        return key;
    }
    template <typename T>
    static std::unique_ptr<UIWindow> Make() {
        return std::make_unique<T>();
    }
    using OpenClass = UIWindow* (*)(UIWindowManager&);
    static std::map<std::string, OpenClass>& Classes();

    static Root FindRoot(const char* name);
    const Root& RootOf(UIWindow::WindowCamera camera) const {
        return camera == UIWindow::WindowCamera::GameCamera ? m_game : m_ui;
    }
    UIWindow* Find(std::string_view key);
    void CheckName(std::string_view name) const;
    const UIWindow* Existing(std::string_view key) const;
    // Without a place, the window's own defaults decide.
    UIWindow* GetOrCreate(const std::string& key, std::unique_ptr<UIWindow> (*make)(), const Place* place);
    void Build(UIWindow& window, const Place& place);

    Root m_game, m_ui;
    std::map<std::string, std::unique_ptr<UIWindow>, std::less<>> mWindowMap;
    std::vector<UIWindow*> mWindowList;      // those that run, in the order in which they were made
    std::vector<UIWindow*> mWindowToAdd;     // made since the last step
    std::vector<UIWindow*> mWindowToRemove;  // wait for the end of the next one
    mutable std::set<std::string, std::less<>> m_checkedNames;
    std::vector<std::unique_ptr<UIWindow>> m_destroyed;  // their calls may still be running
};
