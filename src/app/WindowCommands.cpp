#include "app/WindowCommands.h"

#include "engine/app/Driver.h"
#include "engine/base/Errors.h"
#include "engine/scene/Templates.h"
#include "engine/services/Jobs.h"
#include "ui/UIWindowManager.h"

namespace {

// Long enough for every part of a window to come in.
constexpr double ShowSeconds = 1.2, AMoment = 0.1;

void ClearScreen(const UIWindowManager& windows) {
    for (int i = 0; i < UIWindowManager::AnchorCount; ++i) {
        const auto anchor = static_cast<UIWindowManager::Anchor>(i);
        for (const engine::Object root : {windows.UIAnchorObject(anchor), windows.GameAnchorObject(anchor)}) {
            if (!root) continue;
            for (const engine::Object object : root.Children()) object.SetActive(false);
        }
    }
}

std::string WindowNames() {
    constexpr std::string_view Folder = "UIPrefab/";
    std::string names;
    for (const std::string& name : engine::Templates::Names())
        if (name.starts_with(Folder)) names += name.substr(Folder.size()) + "\n";
    return names;
}

UIWindow& OpenWindow(const std::string& name) {
    if (UIWindowManager::Singleton == nullptr) throw engine::Error("the game has not started");
    UIWindow* window = UIWindowManager::Singleton->OpenByName(name);
    if (window == nullptr) throw engine::Error("no window is called " + name);
    return *window;
}

void Show(const std::string& name, double seconds) {
    UIWindow& window = OpenWindow(name);
    window.HideWindow(false);
    ClearScreen(*UIWindowManager::Singleton);
    window.ShowWindow();
    engine::Driver::RunFrames(seconds);
}

std::string ShowWindow(engine::Driver::Words words) {
    if (words.empty()) return WindowNames();
    Show(words[0], words.size() == 2 ? std::stod(words[1]) : ShowSeconds);
    return {};
}

std::string ShowAll(engine::Driver::Words) {
    constexpr std::string_view Folder = "UIPrefab/";
    for (const std::string& name : engine::Templates::Names())
        if (name.starts_with(Folder)) Show(name.substr(Folder.size()), AMoment);
    return {};
}

std::string PopUp(engine::Driver::Words words) {
    if (words.empty()) throw engine::Error("expected a window: NAME");
    if (!UIWindowManager::Exists(words[0])) throw engine::Error("no window is called " + words[0]);
    // In a frame, as when a player taps a button; so it counts for `slowest`.
    engine::Jobs::Run({}, engine::Free([name = words[0]] { OpenWindow(name).PopUp(true); }));
    engine::Driver::RunFrames(ShowSeconds);
    return {};
}

}  // namespace

void RegisterWindowCommands() {
    engine::Driver::Register(
        "window", "window [NAME] [SECONDS]         opens it on an empty screen; without a name: lists all", ShowWindow);
    engine::Driver::Register("windows", "windows                         opens every one for a moment", ShowAll);
    engine::Driver::Register("popup", "popup NAME                      opens it over what is on the screen", PopUp);
}
