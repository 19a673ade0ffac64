// Measures what has to be fast.
#include <chrono>
#include <thread>

#include <GLES3/gl3.h>
#include <benchmark/benchmark.h>

#include "ads/AdsRoom.h"
#include "anim/AgileManager.h"
#include "anim/CameraEffectManager.h"
#include "anim/EffectManager.h"
#include "app/FlowOperations.h"
#include "app/Game.h"
#include "app/LevelState.h"
#include "app/UILogin.h"
#include "cloud/CloudRoom.h"
#include "core/CountDownManager.h"
#include "core/GameEnviroment.h"
#include "core/GameObjectPool.h"
#include "core/GlobalVars.h"
#include "core/ResourceManager.h"
#include "core/Timer.h"
#include "economy/UIStore.h"
#include "engine/app/Input.h"
#include "engine/app/MainLoop.h"
#include "engine/base/Allocations.h"
#include "engine/base/Place.h"
#include "engine/base/TemporaryFolder.h"
#include "engine/base/Time.h"
#include "engine/render/Atlas.h"
#include "engine/render/Renderer.h"
#include "engine/render/Screen.h"
#include "engine/scene/Camera.h"
#include "engine/scene/Label.h"
#include "engine/scene/Localization.h"
#include "engine/scene/Panel.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Sprite.h"
#include "engine/scene/Templates.h"
#include "engine/scene/Tween.h"
#include "engine/services/KeyStore.h"
#include "engine/services/Resources.h"
#include "leveldata/CapsConfig.h"
#include "map/MapController.h"
#include "map/MapRoom.h"
#include "map/VornicHudManager.h"
#include "play/GameLogic.h"
#include "play/LevelKind.h"
#include "ui/UIWindowManager.h"

namespace {

using namespace engine;

constexpr int Panels = 40, SpritesPerPanel = 50, LabelsPerPanel = 5, Tweens = 500;
constexpr double FrameTime = 1.0 / 60;

using Clock = std::chrono::steady_clock;

// A test only wants to see that all of this still runs: then the screen is small, and no frame waits for its time.
bool Briefly = false;

std::string PhoneScreen() {
    return Briefly ? "size=270x480" : "size=1080x1920";
}

double SecondsSince(Clock::time_point start) {
    return std::chrono::duration<double>(Clock::now() - start).count();
}

// Frames as a player has them, since jobs take their time too.
template <typename Frame>
void RunInTime(Frame frame) {
    const auto next = Clock::now() + std::chrono::duration<double>(FrameTime);
    frame();
    if (!Briefly) std::this_thread::sleep_until(next);
}

template <typename Condition>
void RunUntil(Condition isOver) {
    while (!isOver()) RunInTime([] { MainLoop::RunFrame(FrameTime); });
}

// What a player waits for: from the icon to a title screen that answers, and from Play to the map that does. Frames
// come as on a screen, at most 60 a second. It is the first, because it wants a process that has loaded nothing yet.
void StartOfTheGame(benchmark::State& state) {
    const TemporaryFolder profile;
    KeyStore(profile / "keys.db").SetInt("StageAvailableCount", 12);
    const std::vector<std::string> words{"seed=7", PhoneScreen(), "profile=" + profile.Path().string()};
    for (auto _ : state) {
        const auto start = Clock::now();
        const Game game({InProject("assets"), InBuild("assets")}, Launch::Read(words), true);
        RunUntil([] { return GlobalVars::InitFinished; });
        state.SetIterationTime(SecondsSince(start));

        const auto play = Clock::now();
        UIWindowManager::Singleton->GetUIWindow<UILogin>()->OnPlayBtnClick();
        RunUntil([] { return GlobalVars::CurAppFlow() == TAppFlow::Map && !GlobalVars::IsLoading; });
        state.counters["play_to_map_s"] = SecondsSince(play);
    }
}
BENCHMARK(StartOfTheGame)->Unit(benchmark::kMillisecond)->UseManualTime()->Iterations(1);

// Moves without a tween, as the game's own code would.
class Drifter : public Component {
public:
    void OnUpdate() override {
        const float angle = static_cast<float>(Time::SinceStart()) + Phase;
        Owner().SetLocalPosition({Home.x + 20 * std::cos(angle), Home.y + 20 * std::sin(angle), 0});
    }
    Vector3 Home;
    float Phase = 0;
};

void MakeBusyScene() {
    Scene::Reset();
    Scene::CreateRoots();
    const auto atlas = std::make_shared<Atlas>("Bench");
    const auto page = std::make_shared<Texture>(Pixels{64, 64, std::vector<uint8_t>(64 * 64 * 4, 200)});
    for (const char* name : {"A", "B"}) {
        AtlasSprite sprite;
        sprite.Name = name;
        sprite.Page = page;
        sprite.PixelWidth = sprite.PixelHeight = 32;
        sprite.Width = sprite.Height = 32;
        atlas->Add(sprite);
    }
    const Object root = Scene::Find("UIRoot");
    int tweens = 0;
    for (int p = 0; p < Panels; ++p) {
        const Object panel = Object::Create("Panel", root);
        panel.Add<Panel>()->SetDepth(p % 7);
        for (int s = 0; s < SpritesPerPanel; ++s) {
            const Object object = Object::Create("Sprite", panel);
            const Ref<Sprite> sprite = object.Add<Sprite>();
            sprite->SetAtlas(atlas);
            sprite->SetSprite(s % 2 == 0 ? "A" : "B");
            sprite->SetDepth(s % 5);
            const Vector3 home{s * 12.0f - 300, p * 25.0f - 500, 0};
            if (tweens < Tweens && s % 4 == 0) {
                ++tweens;
                const Ref<TweenPosition> tween = object.Add<TweenPosition>();
                tween->Set(home, home + Vector3(30, 30, 0), 0.5f + s * 0.01f);
                tween->Style = TweenStyle::PingPong;
                tween->PlayForward();
            } else {
                const Ref<Drifter> drifter = object.Add<Drifter>();
                drifter->Home = home;
                drifter->Phase = s * 0.1f;
            }
        }
        for (int l = 0; l < LabelsPerPanel; ++l) {
            const Object object = Object::Create("Label", panel);
            const Ref<Label> label = object.Add<Label>();
            label->SetSize({200, 40});
            label->SetText("Label " + std::to_string(p * LabelsPerPanel + l));
            object.SetLocalPosition({l * 100.0f - 200, p * 25.0f - 500, 0});
        }
    }
}

void MoveScene() {
    Time::Advance(FrameTime);
    Scene::FixedStep();
    Scene::FrameStep();
    Scene::TweenStep();
}

int DrawScene() {
    int vertices = 0;
    Scene::Draw([&](Camera&, const DrawList& list) {
        list.Finish();
        vertices += list.VertexCount();
    });
    Scene::EndFrame();
    return vertices;
}

// What the main thread does in a frame, but for handing the vertices to the graphics card.
int RunBusyFrame() {
    MoveScene();
    return DrawScene();
}

void BusyFrame(benchmark::State& state) {
    MakeBusyScene();
    int vertices = 0;
    for (int i = 0; i < 120; ++i) vertices = RunBusyFrame();
    size_t allocations = 0;
    for (auto _ : state) {
        const size_t before = AllocationCount;
        vertices = RunBusyFrame();
        allocations += AllocationCount - before;
    }
    state.counters["vertices"] = vertices;
    state.counters["allocations"] = static_cast<double>(allocations);
}
BENCHMARK(BusyFrame)->Unit(benchmark::kMicrosecond);

// The drawing of that frame alone.
void BusyDrawing(benchmark::State& state) {
    MakeBusyScene();
    for (auto _ : state) {
        state.PauseTiming();
        MoveScene();
        state.ResumeTiming();
        benchmark::DoNotOptimize(DrawScene());
    }
}
BENCHMARK(BusyDrawing)->Unit(benchmark::kMicrosecond);

// The least that such a frame can cost: the same number of quads out of a plain list, each carried to its own place.
void SameVerticesAlone(benchmark::State& state) {
    struct Placed {
        Transform3 place;
        Quad quad;
        uint32_t color;
    };
    MakeBusyScene();
    const int count = RunBusyFrame();
    std::vector<Placed> list;
    for (int i = 0; i < count / 4; ++i) {
        const float x = i % SpritesPerPanel, y = i / SpritesPerPanel;
        list.push_back({{.origin = {x, y}}, {-16, -16, 16, 16, 0, 0, 0.5f, 0.5f}, 0xff000000u + i});
    }
    std::vector<Vertex> vertices(count);
    for (auto _ : state) {
        VertexWriter out{vertices.data(), 0};
        for (const Placed& one : list) out.Put(one.quad, one.place, one.color, one.color);
        benchmark::DoNotOptimize(vertices.data());
        benchmark::ClobberMemory();
    }
    state.counters["vertices"] = count;
}
BENCHMARK(SameVerticesAlone)->Unit(benchmark::kMicrosecond);

// A level as it is played: the rules, the board's picture and the draw lists.
class LevelOnScreen {
public:
    explicit LevelOnScreen(const std::string& level) {
        const std::filesystem::path assets = InProject("assets");
        Scene::Reset();
        Screen::SetSize(1080, 1920);
        Templates::SetFolder(assets / "windows");
        Atlas::SetFolder(InBuild("assets/atlas"));
        Scene::CreateRoots();
        m_windows = std::make_unique<UIWindowManager>();
        GameEnviroment::LoadTitle(assets, "Dunmarra");
        GameEnviroment::Instance().EnableAsyncOperation = false;
        ResourceManager::AddTextFolders(assets);
        Localization::SetLanguage("En");
        Localization::Load("En", ResourceManager::FindBuiltInText("Localization", "En_Config/").value_or(""));
        CapsConfig::Instance.reset();
        CapsConfig::Create();
        CapsConfig::LoadBigGridsData();
        LevelState::Choose(level);
        BoardScreen::RegisterComponents();
        AgileManager::Init();
        m_state = std::make_unique<LevelState>();
        m_state->StartLevel();
        while (!Logic().IsAtRest()) Frame();
    }
    ~LevelOnScreen() {
        m_state = nullptr;
        Timer::Reset();
        AgileManager::Reset();
        m_windows = nullptr;
        GameObjectPool::Instance().Reset();
        Resources::RemoveFolders();
        Scene::Reset();
    }

    static GameLogic& Logic() { return *GameLogic::Singleton; }

    mutable int Vertices = 0;
    void Frame() const {
        Vertices = 0;
        Time::Advance(FrameTime);
        m_state->Update();
        Timer::Advance(FrameTime);
        Timer::Update();
        m_windows->Update();
        AgileManager::Update();
        m_effects.Update();
        Scene::FixedStep();
        Scene::FrameStep();
        Scene::TweenStep();
        Scene::Draw([this](Camera&, const DrawList& list) {
            list.Finish();
            Vertices += list.VertexCount();
        });
        Scene::EndFrame();
    }

private:
    std::unique_ptr<UIWindowManager> m_windows;
    mutable EffectManager m_effects;
    std::unique_ptr<LevelState> m_state;
};

// The map under the finger, with the heads-up display over it; the second time in a build with ads.
void MapDrag(benchmark::State& state) {
    const std::filesystem::path assets = InProject("assets");
    Scene::Reset();
    Screen::SetSize(1080, 1920);
    Templates::SetFolder(assets / "windows");
    Atlas::SetFolder(InBuild("assets/atlas"));
    Scene::CreateRoots();
    GlobalVars::cameraGame = Scene::Find(ScreenRoot::GameName).Get<ScreenRoot>()->ViewCamera->Owner();
    GameEnviroment::LoadTitle(assets, "Dunmarra");
    ResourceManager::AddTextFolders(assets);
    CapsConfig::Instance.reset();
    CapsConfig::Create();
    CapsConfig::LoadBlockerDatas();
    UIWindowManager windows;
    CameraEffectManager cameraEffects;
    if (state.range(0) == 1) GameEnviroment::Instance().ads = "local";
    CountDownManager countDowns;
    countDowns.Load();
    RegisterCloudParts();
    const std::unique_ptr<Room> adsRoom = StartAds(), room = StartMap();
    const std::unique_ptr<IAdsAdapter> ads = MakeAds();
    ads->Init();
    GlobalVars::SetCurAppFlow(TAppFlow::Map);
    {
        VornicHudManager hud;
        MapController map;
        map.Show();
        float way = 0;
        const auto frame = [&] {
            way += 0.02f;
            Input::PostTouch(0, {540, 960 + 500 * std::sin(way)}, true);
            Input::Update();
            Timer::Advance(FrameTime);
            ads->Update();
            map.Update();
            windows.Update();
            hud.FixedUpdate();
            return RunBusyFrame();
        };
        while (state.range(0) == 1 && !ads->CanPlayVideo()) frame();
        for (int i = 0; i < 700; ++i) frame();  // all of the road has been seen
        const size_t before = AllocationCount;
        for (auto _ : state) state.counters["vertices"] = frame();
        state.counters["allocations"] = static_cast<double>(AllocationCount - before) / state.iterations();
    }
    Input::Reset();
    Timer::Reset();
    Resources::RemoveFolders();
    Scene::Reset();
}
BENCHMARK(MapDrag)->Arg(0)->Arg(1)->Unit(benchmark::kMicrosecond)->Iterations(1200);

// Plays by hints; the counters are of single frames.
void LevelFrame(benchmark::State& state) {
    const LevelOnScreen level(InProject("tests/levels/Endless.txt"));
    const auto play = [&level](int frames) {
        for (int frame = 0; frame < frames; ++frame) {
            if (level.Logic().IsAtRest()) {
                level.Logic().AddStep(1);
                const auto [from, to] = level.Logic().HelpMove().value();
                level.Logic().MoveSelected(from, to);
            }
            level.Frame();
        }
    };
    play(1200);  // every effect has been made
    const size_t before = AllocationCount;
    double worst = 0;
    for (auto _ : state) {
        const auto start = Clock::now();
        play(1);
        worst = std::max(worst, std::chrono::duration<double, std::micro>(Clock::now() - start).count());
    }
    state.counters["allocations"] = static_cast<double>(AllocationCount - before) / state.iterations();
    state.counters["vertices"] = level.Vertices;
    state.counters["points"] = level.Logic().GetProgress();
    state.counters["worst_us"] = worst;
}
BENCHMARK(LevelFrame)->Unit(benchmark::kMicrosecond)->Iterations(1200);

// A frame of the game that is also drawn, though nobody looks.
void RunDrawnFrame() {
    MainLoop::RunFrame(FrameTime);
    Renderer& renderer = *Renderer::Current();
    renderer.BeginFrame();
    Scene::Draw([&](Camera& camera, const DrawList& list) {
        renderer.Draw(camera.View(), list, camera.Effects, camera.Target.get());
    });
    renderer.EndFrame();
    glFinish();
}

// What the graphics card holds on the way through the game, in megabytes; and in how many frames the picture stood
// still because a texture came late.
void Textures(benchmark::State& state) {
    const TemporaryFolder profile;
    KeyStore(profile / "keys.db").SetInt("StageAvailableCount", 12);
    const std::vector<std::string> words{"seed=7", PhoneScreen(), "profile=" + profile.Path().string()};
    CapsConfig::Instance.reset();  // of the levels above
    const Game game({InProject("assets"), InBuild("assets")}, Launch::Read(words), true);
    Texture::SetReadAhead(true);
    int late = 0;
    const auto draw = [&late] {
        RunInTime(RunDrawnFrame);
        late += !Renderer::Current()->IsComplete() && !Renderer::Current()->IsCovered();
    };
    const auto note = [&](const char* screen, auto isThere) {
        constexpr int FramesToSettle = 60;
        while (!isThere()) draw();
        for (int i = 0; i < FramesToSettle; ++i) draw();
        state.counters[screen] = double(Renderer::Current()->TextureBytes()) / 1e6;
    };
    const auto isOnMap = [] { return GlobalVars::CurAppFlow() == TAppFlow::Map && !GlobalVars::IsLoading; };
    for (auto _ : state) {
        note("1_title", [] { return GlobalVars::InitFinished; });
        UIWindowManager::Singleton->GetUIWindow<UILogin>()->OnPlayBtnClick();
        note("2_map", isOnMap);
        LevelKind::Road().Choose(12);
        FlowOperations::StartStage();
        note("3_level", [] { return GameLogic::Singleton != nullptr && GameLogic::Singleton->IsAtRest(); });
        UIStore* store = UIWindowManager::Singleton->GetUIWindow<UIStore>();
        store->PopUp(true);
        note("4_shop", [store] { return store->Visible(); });
        store->Close();
        ScreenFlow::Current().GotoMap();
        note("5_map", isOnMap);
    }
    state.counters["late"] = late;
    Texture::SetReadAhead(false);
}
BENCHMARK(Textures)->Unit(benchmark::kMillisecond)->Iterations(1);

// Time of all cores together, and the pixels painted.
void MeasurePicture(benchmark::State& state) {
    for (int i = 0; i < 60; ++i) RunDrawnFrame();
    double fragments = 0;
    for (auto _ : state) {
        RunDrawnFrame();
        fragments += Renderer::Current()->PaintedPixels();
    }
    state.counters["fragments"] = fragments / static_cast<double>(state.iterations());
}

// The game while its player thinks, on a computer without a graphics card. In the second run a window lies over the
// level.
void QuietFrame(benchmark::State& state) {
    const TemporaryFolder profile;
    const std::vector<std::string> words{"level=1", "seed=7", PhoneScreen(), "profile=" + profile.Path().string()};
    CapsConfig::Instance.reset();  // of the levels above
    const Game game({InProject("assets"), InBuild("assets")}, Launch::Read(words), true);
    RunUntil([] { return GameLogic::Singleton != nullptr && GameLogic::Singleton->IsAtRest(); });
    if (state.range(0) == 1) GameState::Instance->PopUpQuitGameUI(true);
    MeasurePicture(state);
}
BENCHMARK(QuietFrame)
    ->ArgName("window")
    ->Arg(0)
    ->Arg(1)
    ->Unit(benchmark::kMicrosecond)
    ->MeasureProcessCPUTime()
    ->Iterations(200);

// The same on the map, where clouds and mills are never still. No window comes.
void QuietMap(benchmark::State& state) {
    const TemporaryFolder profile;
    KeyStore(profile / "keys.db").SetInt("StageAvailableCount", 12);
    const std::vector<std::string> words{"seed=7", PhoneScreen(), "profile=" + profile.Path().string(),
                                         "OpenDailyRewardsStageNum=99"};
    CapsConfig::Instance.reset();
    const Game game({InProject("assets"), InBuild("assets")}, Launch::Read(words), true);
    RunUntil([] { return GlobalVars::InitFinished; });
    UIWindowManager::Singleton->GetUIWindow<UILogin>()->OnPlayBtnClick();
    RunUntil([] { return GlobalVars::CurAppFlow() == TAppFlow::Map && !GlobalVars::IsLoading; });
    MeasurePicture(state);
}
BENCHMARK(QuietMap)->Unit(benchmark::kMicrosecond)->MeasureProcessCPUTime()->Iterations(200);

// The wildest that can happen: two colour bombs meet on a full board.
void TwoColorBombs(benchmark::State& state) {
    constexpr int Frames = 300;
    double worst = 0;
    for (auto _ : state) {
        const LevelOnScreen level(InProject("tests/levels/PairColorColor.txt"));
        level.Logic().MoveSelected({4, 4}, {5, 4});
        const auto start = Clock::now();
        auto last = start;
        for (int frame = 0; frame < Frames; ++frame) {
            level.Frame();
            const auto now = Clock::now();
            worst = std::max(worst, std::chrono::duration<double, std::micro>(now - last).count());
            last = now;
        }
        state.SetIterationTime(std::chrono::duration<double>(last - start).count() / Frames);
    }
    state.counters["worst_us"] = worst;
}
BENCHMARK(TwoColorBombs)->Unit(benchmark::kMicrosecond)->UseManualTime()->Iterations(5);

// The frame in which a window of 200 widgets comes up again: a hundred buttons with their captions.
void WindowShownAgain(benchmark::State& state) {
    Scene::Reset();
    Screen::SetSize(1080, 1920);
    Templates::SetFolder(InProject("assets/windows"));
    Atlas::SetFolder(InBuild("assets/atlas"));
    Scene::CreateRoots();
    UIWindowManager windows;
    std::string rows;
    for (int i = 0; i < 100; ++i)
        rows += "<Include template=\"Parts/ButtonGreen\" y=\"" + std::to_string(i * 10 - 500) +
                "\"><Change object=\"Text\" text=\"Button " + std::to_string(i) + "\"/></Include>";
    Templates::Parse("<Panel name=\"Large\">" + rows + "</Panel>", "bench")
        .Clone(windows.UIAnchorObject(UIAnchor::Center))
        .SetName("Large");
    UIWindow& window = *windows.CreateWindow("Large", UIAnchor::Center, false, false);
    int vertices = 0;
    const auto frame = [&] {
        windows.Update();
        vertices = RunBusyFrame();
    };
    window.ShowWindow();
    for (int i = 0; i < 60; ++i) frame();
    for (auto _ : state) {
        window.HideWindow(false);
        frame();
        const auto start = Clock::now();
        window.ShowWindow();
        frame();
        state.SetIterationTime(std::chrono::duration<double>(Clock::now() - start).count());
    }
    for (int i = 0; i < 60; ++i) frame();
    state.counters["vertices"] = vertices;  // once all of it is seen
    Scene::Reset();
}
BENCHMARK(WindowShownAgain)->Unit(benchmark::kMicrosecond)->UseManualTime()->Iterations(200);

}  // namespace

// "bench briefly" is for the test. All else is for the library, which knows --help.
int main(int count, char** words) {
    Briefly = count > 1 && std::string_view(words[1]) == "briefly";
    if (Briefly) {
        words[1] = words[0];
        --count, ++words;
    }
    benchmark::Initialize(&count, words);
    if (benchmark::ReportUnrecognizedArguments(count, words)) return 1;
    benchmark::RunSpecifiedBenchmarks();
    benchmark::Shutdown();
}
