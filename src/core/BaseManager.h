// The managers that can be rebuilt from the stored profile, as a reset of the account asks for. There is one manager of
// each type, in the slot of its type:
//
//     class PiggyManager : public Manager<PiggyManager> { ... };
//     BaseManager::Create<PiggyManager>();
//     if (PiggyManager::Instance) PiggyManager::Instance->AddStars(3);
#pragma once

#include <memory>
#include <typeindex>

#include "engine/base/Life.h"

class BaseManager : public engine::Living {
public:
    BaseManager() = default;
    virtual ~BaseManager() = default;

    // Makes the manager of type T. Where there is one, the new one takes its place; the old one is destroyed only when
    // none of its methods can be running any more.
    template <typename T>
    static T& Create() {
        auto* const before = T::Instance;
        try {
            auto manager = std::make_unique<T>();
            T& created = *manager;
            Register(
                typeid(T), [] { Create<T>(); }, std::move(manager));
            return created;
        } catch (...) {
            T::Instance = before;
            throw;
        }
    }

    // Builds this manager's type anew from the stored data.
    virtual void Reload();

    // Reloads every manager, in the order in which their types were first created.
    static void ReloadAll();
    // Destroys what has been replaced. The frame step calls it, since no manager is running then.
    static void ReleaseReplaced();
    // Destroys all managers, the last created first.
    static void DestroyAll();
    static int Count();

private:
    static void Register(std::type_index type, void (*create)(), std::unique_ptr<BaseManager> manager);
};

// Gives a manager its one instance.
template <typename T>
class Manager : public BaseManager {
public:
    // Null while there is none.
    static inline T* Instance = nullptr;

    Manager() { Instance = static_cast<T*>(this); }
    ~Manager() override {
        if (Instance == this) Instance = nullptr;
    }
};
