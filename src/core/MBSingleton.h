// A component of which the scene holds one. The first use finds it, or makes it on an object of its own that outlives
// every scene:
//
//     class FrameCounter : public MBSingleton<FrameCounter> { ... };
#pragma once

#include <string>
#include <typeinfo>

#include "engine/base/Log.h"
#include "engine/scene/Scene.h"

// The name of a class as it is written in the code.
std::string ClassName(const std::type_info& type);

template <typename T>
class MBSingleton : public engine::Component {
public:
    // None once the component has been destroyed, which happens when the program ends.
    static engine::Ref<T> Instance() {
        if (applicationIsQuitting) {
            engine::Log::Info("[Singleton] Instance '" + ClassName(typeid(T)) +
                              "' already destroyed on application quit. Won't create again - returning null.");
            return {};
        }
        if (!_instance) _instance = FindOrCreate();
        return _instance;
    }

    // Takes the component as the one; where there is one, the new one is destroyed.
    static void SetInstance(engine::Ref<T> component) {
        if (_instance) {
            if (component != _instance) component->Destroy();
            return;
        }
        _instance = component;
        component->Owner().KeepAcrossScenes();
    }

    void OnDestroy() override {
        const bool anotherStays = _instance && _instance.TryGet() != this;
        if (!anotherStays) applicationIsQuitting = true;
    }

private:
    static engine::Ref<T> FindOrCreate() {
        const std::vector<engine::Ref<T>> found = engine::Scene::FindAll<T>();
        if (found.size() > 1) {
            engine::Log::Error(
                "[Singleton] Something went really wrong  - there should never be more than 1 singleton! Reopening the "
                "scene might fix it.");
        } else if (found.empty()) {
            const engine::Object holder = engine::Object::Create(ClassName(typeid(T)));
            holder.KeepAcrossScenes();
            engine::Log::Info("[Singleton] An instance of " + holder.Name() + " was needed and has been created.");
            return holder.Add<T>();
        } else {
            engine::Log::Info("[Singleton] Using instance already created: " + found[0]->Owner().Name());
        }
        return found[0];
    }

    static inline engine::Ref<T> _instance;
    static inline bool applicationIsQuitting = false;
};
