#include "engine/app/PictureWatch.h"

#include "engine/base/Time.h"
#include "engine/render/Renderer.h"
#include "engine/scene/Drawable.h"
#include "engine/scene/Scene.h"

namespace engine {

namespace {

std::string noted;

std::string PathOf(Object object) {
    std::string path = object.Name();
    while ((object = object.Parent())) path = object.Name() + "/" + path;
    return path;
}

// The first one on the screen that draws it.
std::string UserOf(const Texture* texture) {
    DrawList list;
    for (const Ref<Drawable>& drawable : Scene::FindAll<Drawable>()) {
        const float alpha = drawable->Owner().FinalAlpha();
        if (alpha <= 0) continue;
        list.Clear();
        drawable->Draw(list, alpha);
        if (std::ranges::find(list.Textures(), texture) != list.Textures().end()) return PathOf(drawable->Owner());
    }
    return "nobody";
}

}  // namespace

void PictureWatch::Look() {
    const Renderer* renderer = Renderer::Current();
    if (renderer == nullptr || renderer->IsCovered()) return;
    for (const Texture* texture : renderer->Missing()) {
        char time[32];
        std::snprintf(time, sizeof time, "%.2f s: ", Time::SinceStart());
        noted += (noted.empty() ? "" : "\n") + std::string(time) + texture->Name() + " for " + UserOf(texture);
    }
}

std::string PictureWatch::Take() {
    return std::exchange(noted, {});
}

}  // namespace engine
