#include "app/Game.h"

#include "app/LevelState.h"
#include "core/EnumHelper.h"
#include "core/GameEnviroment.h"
#include "core/ResourceManager.h"
#include "engine/app/MainLoop.h"
#include "engine/base/Errors.h"
#include "engine/scene/Object.h"
#include "engine/services/Files.h"
#include "engine/services/Resources.h"

namespace {

// The settings of the title, and over them those of this run.
void LoadBuildSettings(const std::filesystem::path& assets, const engine::Launch& launch) {
    const std::string title = launch.Settings.GetOr("CurSkin", "Dunmarra");
    const auto settings = engine::Files::Read(assets / "titles" / (title + ".json"));
    if (!EnumHelper::GetEnum<SkinName>(title) || !settings) throw engine::Error("there is no title " + title);
    GameEnviroment& build = GameEnviroment::Instance();
    build = {};
    build.Load(*settings);
    for (const auto& [name, value] : launch.Settings)
        if (name != "level") build.Set(name, value);
    LevelState::Choose(launch.Settings.GetOr("level", ""));
}

}  // namespace

Game::Game(const Folders& folders, const engine::Launch& launch, bool isHidden)
    : m_program({"Dunmarra", "dunmarra", folders.Assets, folders.Built, isHidden}, launch) {
    LoadBuildSettings(folders.Assets, launch);
    ResourceManager::AddTextFolders(folders.Assets);
    engine::Object::Create("GlobalObject");
    m_launcher.Launch();
}

Game::~Game() {
    engine::MainLoop::RunQuit();
    engine::Resources::RemoveFolders();
}
