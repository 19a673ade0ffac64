#include "engine/app/Program.h"

#include "engine/app/MainLoop.h"
#include "engine/app/Sound.h"
#include "engine/app/Window.h"
#include "engine/base/Errors.h"
#include "engine/base/Random.h"
#include "engine/base/Time.h"
#include "engine/render/Atlas.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Templates.h"
#include "engine/services/Files.h"
#include "engine/services/Http.h"
#include "engine/services/Jobs.h"
#include "engine/services/KeyStore.h"
#include "engine/services/NativeBridge.h"
#include "engine/services/Picture.h"
#include "engine/services/Routine.h"
#include "engine/services/SecretStore.h"

namespace engine {

namespace {

using Stage = MainLoop::Stage;

// After what the game does at that moment.
constexpr int AfterTheOthers = 1000;

// A wall clock that shows `now` at this moment and goes on from there.
void StartClockAt(DateTime now) {
    const double start = Time::RealTime();
    Time::SetSource(
        {[=] { return now + TimeSpan::FromSeconds(Time::RealTime() - start); }, [] { return TimeSpan{}; }, {}});
}

// The desktop takes the icon as a picture in memory, not as a texture.
void SetIcon(Window& window, const std::filesystem::path& atlases) {
    const AtlasSprite* const icon = Atlas::Get("Icon")->Find("Icon");
    if (icon == nullptr) return;
    const Pixels page = DecodePicture(Files::ReadExisting(atlases / "Icon-0.webp"));
    Pixels picture{icon->PixelWidth, icon->PixelHeight, {}};
    constexpr int Channels = 4;
    for (int y = 0; y < picture.Height; ++y) {
        const auto row = page.Bytes.begin() + ((icon->Y + y) * page.Width + icon->X) * Channels;
        picture.Bytes.insert(picture.Bytes.end(), row, row + picture.Width * Channels);
    }
    window.SetIcon(std::move(picture));
    Atlas::Release("Icon");
}

void HookServices() {
    MainLoop::Add(Stage::Events, 0, "jobs", Jobs::Pump);
    MainLoop::Add(Stage::Events, 0, "requests", Http::Pump);
    MainLoop::Add(Stage::Events, 0, "native messages", NativeBridge::Pump);
    MainLoop::Add(Stage::Routines, 0, "routines", Routines::Step);
    MainLoop::Add(Stage::EndOfFrame, 0, "routines", [] {
        if (!MainLoop::StandsStill()) Routines::EndFrame();
    });
    MainLoop::Add(Stage::EndOfFrame, AfterTheOthers, "key store", [] { KeyStore::Current().Pump(); });
    MainLoop::Add(Stage::EndOfFrame, AfterTheOthers, "secrets", SecretStore::Pump);
    for (const Stage stage : {Stage::Pause, Stage::Quit})
        MainLoop::Add(stage, AfterTheOthers, "key store", [] { KeyStore::Current().Flush(); });
}

}  // namespace

Program::Program(const Options& options, const Launch& launch) {
    Files::SetProfile(launch.Profile.empty() ? Files::UserFolder(options.Id) : launch.Profile);
    if (!Files::LockProfile()) throw Error(options.Name + " is already running.");
    KeyStore::SetCurrent(std::make_unique<KeyStore>(Files::ProfileFolder() / "keys.db", options.ProgressKeys));
    // Another profile than the user's own is another player.
    const bool isOwn = launch.Profile.empty() && !options.Hidden;
    SecretStore::Open(Files::ProfileFolder() / "secrets", isOwn ? std::optional(Keyring(options.Id)) : std::nullopt);
    if (launch.Now) StartClockAt(*launch.Now);
    Random::SetSeed(launch.Seed.value_or(static_cast<int>(Time::UtcNow().Ticks)));

    Templates::SetFolder(options.Assets / "windows");
    Atlas::SetFolder(options.Built / "atlas");
    Sound::SetFolder(options.Built / "sound");

    m_window = std::make_unique<Window>(
        Window::Options{options.Name, launch.Width, launch.Height, options.Hidden, options.IsWide});
    if (!options.Hidden) Guard("icon", [&] { SetIcon(*m_window, options.Built / "atlas"); });
    if (launch.ReadsAhead) Texture::SetReadAhead(true);
    HookServices();
    Scene::Install();
    Scene::CreateRoots();
}

Program::~Program() {
    MainLoop::RunQuit();
    Routines::StopAll();
    Http::Shutdown();
    Jobs::Shutdown();
    Scene::Reset();
    KeyStore::SetCurrent(nullptr);
}

void Program::Run() {
    m_window->Run();
}

}  // namespace engine
