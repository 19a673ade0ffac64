/*
 * Finds objects by name, makes the two 2D roots and runs the steps of a frame over the scene tree.
 * Install hooks these steps into the main loop. Fixed steps, updates and drawing first run the
 * waiting starts, so that new components have started before they are advanced or shown. Draw
 * notes the cameras with a Drawn action in s_haveDrawn, and EndFrame runs those actions before the
 * tree lets go of what was destroyed.
 */
#include "engine/scene/Scene.h"

#include "engine/app/MainLoop.h"
#include "engine/base/Time.h"
#include "engine/render/Renderer.h"
#include "engine/render/Screen.h"
#include "engine/scene/Anchor.h"
#include "engine/scene/Camera.h"
#include "engine/scene/Clip.h"
#include "engine/scene/Curtain.h"
#include "engine/scene/DrawOrder.h"
#include "engine/scene/Motion.h"
#include "engine/scene/Panel.h"
#include "engine/scene/ParticleSystem.h"
#include "engine/scene/SceneTree.h"
#include "engine/scene/Templates.h"
#include "engine/scene/Touch.h"
#include "engine/scene/Tween.h"

namespace engine {

namespace {

std::vector<Ref<Camera>> s_haveDrawn;  // in this frame, those who want to know

// Goes depth first, a node before its children. With activeOnly, an inactive node rules out its
// whole branch. Where the first name fits but the rest of the path isn't below it, the search goes
// on, so a later "A" that does have a "B" is still found.
Node* FindNamed(Node* node, std::string_view first, std::string_view rest, bool activeOnly) {
    if (activeOnly && !node->activeInHierarchy) return nullptr;
    if (node->name == first) {
        if (rest.empty()) return node;
        const Object found = Object(node).Child(rest);
        if (found && (!activeOnly || found.IsActiveInHierarchy())) return &found.ToNode();
    }
    for (Node* child : node->children)
        if (Node* found = FindNamed(child, first, rest, activeOnly)) return found;
    return nullptr;
}

Object FindInScene(std::string_view path, bool activeOnly) {
    const size_t slash = path.find('/');
    // "A/B/C" is split into "A" and "B/C". Without a slash, the first name is the whole path and
    // the rest is empty.
    const std::string_view rest = slash == std::string_view::npos ? std::string_view() : path.substr(slash + 1);
    for (Node* root : SceneTree::Get().Roots())
        if (Node* found = FindNamed(root, path.substr(0, slash), rest, activeOnly)) return Object(found);
    return {};
}

void CreateRoot(const char* name, Layer layer, int depth) {
    // Inactive roots count too, so that a hidden one isn't made a second time.
    if (Scene::FindAny(name)) return;
    static constexpr const char* Anchors[] = {"TopLeftAnchor",    "TopAnchor",    "TopRightAnchor",
                                              "LeftAnchor",       "CenterAnchor", "RightAnchor",
                                              "BottomLeftAnchor", "BottomAnchor", "BottomRightAnchor"};
    const Object root = Object::Create(name);
    root.SetLayer(layer);
    // Clear passes over kept roots, so the cameras and anchors outlast a change of scene.
    root.KeepAcrossScenes();
    root.Add<Panel>();
    const Ref<Camera> camera = Object::Create("Camera", root).Add<Camera>();
    camera->Draws = layer;
    camera->Depth = depth;
    root.Add<ScreenRoot>()->ViewCamera = camera;
    // The index becomes the anchor's Pivot, so the names must stand in the order of that enum.
    for (int side = 0; side < 9; ++side) {
        const Ref<Anchor> anchor = Object::Create(Anchors[side], root).Add<Anchor>();
        anchor->Side = static_cast<Pivot>(side);
        anchor->Place();
    }
}

}  // namespace

void ScreenRoot::Describe(Fields& fields) {
    fields.Add("camera", &ScreenRoot::ViewCamera);
}

Object Scene::Find(std::string_view path) {
    return FindInScene(path, true);
}
Object Scene::FindAny(std::string_view path) {
    return FindInScene(path, false);
}

std::vector<Object> Scene::Roots() {
    std::vector<Object> roots;
    for (Node* root : SceneTree::Get().Roots()) roots.emplace_back(root);
    return roots;
}

void Scene::CreateRoots() {
    constexpr int GameDepth = 10, UiDepth = 20;
    CreateRoot(ScreenRoot::GameName, Layer::Game, GameDepth);
    CreateRoot(ScreenRoot::UiName, Layer::Ui, UiDepth);
}

void Scene::Clear() {
    // Roots gives a copy, since destroying changes the tree's own list. A root that went along
    // with an earlier one is skipped.
    for (const Object& root : Roots())
        if (root && !root.ToNode().kept) root.DestroyNow();
}

void Scene::Reset() {
    // Kept objects go as well. EndFrame at the end releases at once what would otherwise stay
    // buried until a frame ends.
    for (const Object& root : Roots()) root.DestroyNow();
    Templates::ReleaseAll();
    Motion::StopAll();
    Touch::Reset();
    SceneTree::Get().EndFrame();
}

void Scene::Install() {
    using Stage = MainLoop::Stage;
    MainLoop::Add(Stage::FixedStep, 0, "components", FixedStep);
    MainLoop::Add(Stage::FrameStep, 0, "components", FrameStep);
    MainLoop::Add(Stage::Tweens, 0, "tweens", TweenStep);
    // Without a current renderer the lists are still filled, but nothing is shown.
    MainLoop::Add(Stage::Draw, 0, "scene", [] {
        Draw([](Camera& camera, const DrawList& list) {
            if (Renderer* renderer = Renderer::Current())
                renderer->Draw(camera.View(), list, camera.Effects, camera.Target.get());
        });
    });
    MainLoop::Add(Stage::EndOfFrame, 0, "destroyed objects", EndFrame);
    Touch::Install();
}

void Scene::FixedStep() {
    SceneTree::Get().RunStarts();
    SceneTree::Get().RunFixedSteps();
}

void Scene::FrameStep() {
    SceneTree::Get().RunStarts();
    SceneTree::Get().RunUpdates();
}

void Scene::TweenStep() {
    const float seconds = static_cast<float>(Time::FrameTime());
    Tween::AdvanceAll(seconds);
    Motion::AdvanceAll(seconds);
    ClipPlayer::AdvanceAll(seconds);
    ParticleSystem::AdvanceAll(seconds);
}

// Only the updates, tweens and clips are limited to the root; starts that wait anywhere in the
// scene run too. The components are gathered as Refs first, so one that an earlier update
// destroyed or stopped is passed over.
void Scene::StepBelow(Object root) {
    const float seconds = static_cast<float>(Time::FrameTime());
    SceneTree::Get().RunStarts();
    for (const Ref<Component>& component : root.GetAll<Component>())
        if (component && component->IsRunning()) Guard("component", [&] { component->OnUpdate(); });
    Tween::AdvanceAll(seconds, root);
    ClipPlayer::AdvanceAll(seconds, root);
}

void Scene::Draw(const std::function<void(Camera&, const DrawList&)>& show) {
    SceneTree::Get().RunStarts();
    Curtain::LowerOnNew();
    s_haveDrawn.clear();
    static std::vector<Camera*> cameras;
    cameras.clear();
    // Gathered before anything is drawn, because the list is in the order in which cameras began
    // to run, not by depth.
    Camera::Running().Each([](Camera& camera) { cameras.push_back(&camera); });
    // Few and nearly always in order already; equal ones keep theirs.
    for (size_t i = 1; i < cameras.size(); ++i)
        for (size_t j = i; j > 0 && cameras[j]->Depth < cameras[j - 1]->Depth; --j)
            std::swap(cameras[j], cameras[j - 1]);
    for (Camera* camera : cameras) {
        // Showing an earlier camera may have stopped this one since they were gathered.
        if (!camera->IsRunning()) continue;
        DrawList& list = camera->List();
        list.Clear();
        if (!camera->Perspective) {
            // The grid begins at the world point that this camera shows in the screen's corner, so
            // it moves along with the camera.
            const Vector2 corner = Screen::ToWorld({0, 0}) + Vector2(camera->Owner().Position());
            list.SetPixelGrid(Screen::PixelsPerUnit(), corner);
        }
        DrawOrder::Get().Fill(*camera, list);
        show(*camera, list);
        if (camera->Drawn) s_haveDrawn.push_back(camera);
    }
}

// The list is emptied before it is walked and each action is copied before it runs, so an action
// may replace itself, destroy its camera or draw again.
void Scene::EndFrame() {
    // Only now, since these may let go of pictures that other cameras have shown in this frame.
    for (const Ref<Camera>& camera : std::exchange(s_haveDrawn, {}))
        if (const std::function<void()> drawn = camera ? camera->Drawn : nullptr) Guard("camera", drawn);
    SceneTree::Get().EndFrame();
}

}  // namespace engine
