/*
 * Builds one run of the game from its launch settings and takes it down again. The constructor
 * makes the engine's program, lays the settings of the run over those of the title, and lets the
 * launcher begin once they stand. Wrong values for server, editor, ads or level throw before that.
 */
#include "app/Game.h"

#include "app/LevelState.h"
#include "core/BaseApplication.h"
#include "core/EventJournal.h"
#include "core/GameEnviroment.h"
#include "core/GlobalVars.h"
#include "core/ResourceManager.h"
#include "engine/app/Driver.h"
#include "engine/app/MainLoop.h"
#include "engine/base/Errors.h"
#include "engine/scene/Object.h"
#include "engine/services/Device.h"
#include "engine/services/Resources.h"
#include "profile/LocalUser.h"

namespace {

// With a back end for this run: "local" for the one beside the game, or an address.
void PlayWith(const std::string& server) {
    if (server.empty()) return;
    if (server != "local" && !server.starts_with("http://") && !server.starts_with("https://"))
        throw engine::Error("expected server=local or server=https://…");
    GameEnviroment& build = GameEnviroment::Instance();
    // Naming a server takes the game online, whatever the settings loaded before say.
    build.OffLineMode = false;
    // An address loses all slashes at its end; "local" leaves it empty.
    build.CloudServer = server == "local" ? "" : server.substr(0, server.find_last_not_of('/') + 1);
    if (server == "local") build.CloudAddresses.Clear();
}

bool IsForDevelopers(const engine::Launch& launch) {
    const std::string editor = launch.Settings.GetOr("editor", "off");
    if (editor != "on" && editor != "off") throw engine::Error("expected editor=on");
    return editor == "on";
}

// The settings of the title, and over them those of this run.
void LoadBuildSettings(const std::filesystem::path& assets, const engine::Launch& launch) {
    // These are handled on their own; every other name, CurSkin too, goes over the title's build
    // settings.
    constexpr std::string_view Others[] = {"level", "server", "editor", "events"};
    GameEnviroment::LoadTitle(assets, launch.Settings.GetOr("CurSkin", "Dunmarra"));
    for (const auto& [name, value] : launch.Settings)
        if (std::ranges::find(Others, name) == std::end(Others)) GameEnviroment::Instance().Set(name, value);
    PlayWith(launch.Settings.GetOr("server", ""));
    // Checked after both layers are in, so a wrong value is refused whether the title or the run
    // gave it.
    if (const std::string& ads = GameEnviroment::Instance().ads; !ads.empty() && ads != "local" && ads != "consent")
        throw engine::Error("expected ads=local or ads=consent");
    if (const std::string* file = launch.Settings.TryGet("events")) {
        EventJournal::Open(*file);
        // Comes after the settings, so a journal turns this on even if they turn it off.
        GameEnviroment::Instance().EnableGA = true;
    }
    LevelState::Choose(launch.Settings.GetOr("level", ""));
}

std::vector<std::string> ProgressKeys() {
    return {LocalUser::Current.StageAvailableCount.Key(), BaseApplication::PlayTimeKey};
}

}  // namespace

// m_program is declared before m_launcher, so it exists when the launcher is made. A bad editor
// value throws while its arguments are still being built.
Game::Game(const Folders& folders, const engine::Launch& launch, bool isHidden)
    : m_program(
          {"Dunmarra", "dunmarra", folders.Assets, folders.Built, isHidden, IsForDevelopers(launch), ProgressKeys()},
          launch) {
    engine::Device::SetDevelopmentEditor(IsForDevelopers(launch));
    GlobalVars::DeveloperMode = IsForDevelopers(launch);
    LoadBuildSettings(folders.Assets, launch);
    ResourceManager::AddTextFolders(folders.Assets);
    engine::Object::Create("GlobalObject");
    m_launcher.Launch();
}

std::shared_ptr<Game> Game::ForScript(const Folders& folders, const engine::Launch& launch) {
    constexpr double FirstFrames = 0.1;
    auto game = std::make_shared<Game>(folders, launch, true);
    while (!BaseApplication::BaseSingleton->LoadingFinished()) engine::Driver::RunFrames();
    // A tenth of a second more after loading, for the first screen to come up.
    engine::Driver::RunFrames(FirstFrames);
    return game;
}

Game::~Game() {
    // The body runs before the members are destroyed, so whatever quitting calls still finds
    // launcher and program alive.
    engine::MainLoop::RunQuit();
    engine::Resources::RemoveFolders();
}
