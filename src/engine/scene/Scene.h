// The scene as a whole: finding objects in it, its two 2D roots, and the steps that the main loop runs.
#pragma once

#include <array>
#include <functional>
#include <string_view>
#include <vector>

#include "engine/scene/Component.h"

namespace engine {

class Camera;
class DrawList;

// One of the two 2D roots, the game area and the UI: a camera and nine anchors ("CenterAnchor" … "BottomRightAnchor")
// below it. One unit is one logical unit of the screen under both, and a point of the world is at the same place of
// the screen under both.
class ScreenRoot : public Component {
public:
    static constexpr const char* GameName = "GameRoot";
    static constexpr const char* UiName = "UIRoot";

    Ref<Camera> ViewCamera;

    static void Describe(Fields& fields);
};

namespace Scene {

// An object by its name, or by a path "A/B" whose first name is found anywhere; the first in the order of the tree.
Object Find(std::string_view path);     // only objects that are active in the hierarchy
Object FindAny(std::string_view path);  // inactive ones too
std::vector<Object> Roots();            // objects without a parent

// All components of a class in the scene, in the order of the tree.
template <typename T>
std::vector<Ref<T>> FindAll(bool activeOnly = true);

// Makes both roots with their cameras and anchors, unless they are there.
void CreateRoots();
// Destroys every object that isn't kept across scenes.
void Clear();
// Destroys everything at once; for tests.
void Reset();

// Hooks the steps below into the main loop, and the dispatch of touches into the input.
void Install();

void FixedStep();
void FrameStep();
void TweenStep();  // tweens, clips, particles
// All steps of what is below that object alone, but for particles; for a game that stands still.
void StepBelow(Object root);
// Starts what is new, then fills one draw list a camera and hands them out, the camera drawn first coming first.
void Draw(const std::function<void(Camera&, const DrawList&)>& show);
void EndFrame();

}  // namespace Scene

template <typename T>
std::vector<Ref<T>> Scene::FindAll(bool activeOnly) {
    std::vector<Ref<T>> found;
    for (const Object& root : Roots()) root.GetAll(found);
    if (activeOnly) std::erase_if(found, [](const Ref<T>& component) { return !component->IsRunning(); });
    return found;
}

}  // namespace engine
