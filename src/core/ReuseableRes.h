// A resource that can be used again once it is free, and the keeper of such resources by name.
#pragma once

#include <memory>
#include <set>
#include <string>

#include "core/Timer.h"
#include "engine/base/OrderedMap.h"

class ReuseableRes {
public:
    virtual ~ReuseableRes() = default;

    double freeStateStartTime = 0;
    bool bFree = false;
    std::string Name;

    virtual void Update() {}
    virtual bool IsFinish() { return false; }
    virtual std::shared_ptr<ReuseableRes> Clone() { return nullptr; }
    virtual void LoadRes() {}
};

// T is a kind of ReuseableRes. A resource that has been free for a while is not handed out again.
template <typename T>
class ZephReuseableResManager {
public:
    using Resource = std::shared_ptr<T>;

    void SetKeepResTime(double keepTime) { m_resKeepTime = keepTime; }

    // Registers a resource under its name, as a free one.
    void AddLoadedRes(const Resource& resource) {
        if (!resource) return;
        m_resList[resource->Name].insert(resource);
        FreeRes(resource);
    }

    // A free resource of that name, else a copy of one that is in use, else a new one. Only registered ones come back
    // to the manager by themselves.
    Resource LoadRes(const std::string& name) {
        if (std::set<Resource>* free = m_freeResPoolMap.TryGet(name); free != nullptr && !free->empty()) {
            Resource resource = *free->begin();
            free->erase(free->begin());
            resource->bFree = false;
            return resource;
        }
        if (const std::set<Resource>* known = m_resList.TryGet(name); known != nullptr && !known->empty())
            if (Resource copy = std::dynamic_pointer_cast<T>((*known->begin())->Clone())) return copy;
        Resource made = std::make_shared<T>();
        made->Name = name;
        made->LoadRes();
        return made;
    }

    // False where the resource was free already.
    bool FreeRes(const Resource& resource) {
        resource->bFree = true;
        resource->freeStateStartTime = m_curTime;
        return m_freeResPoolMap[resource->Name].insert(resource).second;
    }

    // Updates what is in use, takes back what has finished, and lets go what has been free for too long.
    void Update() {
        m_curTime = Timer::GetGameTimeSinceStartUp();
        for (const auto& [name, resources] : m_resList) {
            for (const Resource& resource : resources) {
                if (resource->bFree) continue;
                resource->Update();
                if (resource->IsFinish()) FreeRes(resource);
            }
        }
        for (auto& [name, free] : m_freeResPoolMap)
            std::erase_if(free, [this](const Resource& resource) {
                return resource->freeStateStartTime + m_resKeepTime < m_curTime;
            });
    }

    void Clear() {
        m_resList.Clear();
        m_freeResPoolMap.Clear();
    }

private:
    double m_resKeepTime = 20;
    double m_curTime = 0;
    engine::OrderedMap<std::string, std::set<Resource>> m_resList;
    engine::OrderedMap<std::string, std::set<Resource>> m_freeResPoolMap;
};
