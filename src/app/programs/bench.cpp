// Measures what has to be fast.
#include <benchmark/benchmark.h>

#include <cstdlib>
#include <new>

#include "engine/Standard.h"
#include "engine/app/MainLoop.h"
#include "engine/base/Time.h"
#include "engine/render/Atlas.h"
#include "engine/scene/Camera.h"
#include "engine/scene/Label.h"
#include "engine/scene/Panel.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Sprite.h"
#include "engine/scene/Tween.h"

namespace {

size_t allocations = 0;

}  // namespace

void* operator new(size_t size) {
    ++allocations;
    if (void* memory = std::malloc(size)) return memory;
    throw std::bad_alloc();
}
void operator delete(void* memory) noexcept { std::free(memory); }
void operator delete(void* memory, size_t) noexcept { std::free(memory); }

namespace {

using namespace engine;

constexpr int Panels = 40, SpritesPerPanel = 50, LabelsPerPanel = 5, Tweens = 500;
constexpr double FrameTime = 1.0 / 60;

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

// What the main thread does in a frame, but for handing the vertices to the graphics card.
int RunBusyFrame() {
    Time::Advance(FrameTime);
    Scene::FixedStep();
    Scene::FrameStep();
    Scene::TweenStep();
    int vertices = 0;
    Scene::Draw([&](Camera&, const DrawList& list) {
        list.Finish();
        vertices += list.VertexCount();
    });
    Scene::EndFrame();
    return vertices;
}

void BusyFrame(benchmark::State& state) {
    MakeBusyScene();
    int vertices = 0;
    for (int i = 0; i < 120; ++i) vertices = RunBusyFrame();
    const size_t before = allocations;
    for (auto _ : state) vertices = RunBusyFrame();
    state.counters["vertices"] = vertices;
    state.counters["allocations"] = static_cast<double>(allocations - before) / state.iterations();
}
BENCHMARK(BusyFrame)->Unit(benchmark::kMicrosecond);

// The least that such a frame can cost: the same number of vertices, written one after the other.
void SameVerticesAlone(benchmark::State& state) {
    MakeBusyScene();
    const int count = RunBusyFrame();
    std::vector<Vertex> vertices(count);
    float shift = 0;
    for (auto _ : state) {
        shift += 0.1f;
        for (int i = 0; i < count; ++i) vertices[i] = {shift + i, shift - i, 0, 0.25f, 0.75f, 0xffffffff, 1};
        benchmark::DoNotOptimize(vertices.data());
        benchmark::ClobberMemory();
    }
    state.counters["vertices"] = count;
}
BENCHMARK(SameVerticesAlone)->Unit(benchmark::kMicrosecond);

}  // namespace

BENCHMARK_MAIN();
