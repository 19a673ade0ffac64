/*
 * Lends out clones of scene objects and takes them back by moving ids between two tables: one
 * records each pooled clone with its source and use, the other queues the free ids of each source.
 * Instantiate tries the queue first and clones only if it finds nothing usable; FreeToPool puts
 * the id at the queue's end. Preloading takes clones and frees them at once. PoolUpdate has to be
 * called regularly, as delayed preloads and the return of hidden clones depend on it.
 */
#include "core/GameObjectPool.h"

#include <algorithm>

#include "core/TextValues.h"
#include "core/Timer.h"
#include "engine/base/Log.h"
#include "engine/scene/Templates.h"

namespace {

double GameTime() {
    return Timer::GetGameTimeSinceStartUp();
}

void PlaceLike(engine::Object clone, engine::Object source) {
    clone.SetParent(source.Parent());
    clone.SetLocalScale(source.LocalScale());
    clone.SetLocalPosition(source.LocalPosition());
    clone.SetLocalAngles(source.LocalAngles());
}

}  // namespace

GameObjectPool& GameObjectPool::Instance() {
    static GameObjectPool instance;
    return instance;
}

engine::Object GameObjectPool::TakeFree(engine::Object source, CacheLevel level) {
    std::vector<int>* free = m_objectPools.TryGet(source.Id());
    while (free != nullptr && !free->empty()) {
        const int id = free->front();
        free->erase(free->begin());
        CacheObject* entry = m_allCaches.TryGet(id);
        // FreeToDispose forgets a clone but leaves its id in the queue; such ids are dropped here.
        // With 7 and 9 queued and 7 disposed of, 9 is handed out.
        if (entry == nullptr) continue;
        if (!entry->Cache) {
            m_allCaches.Remove(id);
            continue;
        }
        PlaceLike(entry->Cache, source);
        entry->UsingStartTime = GameTime();
        entry->Level = level;
        entry->InUse = true;
        return entry->Cache;
    }
    return {};
}

engine::Object GameObjectPool::Instantiate(engine::Object source, CacheLevel level) {
    // Never recorded, so FreeToPool and FreeToDispose ignore such a clone.
    if (level == CacheLevel::NoCache) return source.Clone(source.Parent());
    if (const engine::Object reused = TakeFree(source, level)) return reused;
    const engine::Object clone = source.Clone(source.Parent());
    m_allCaches.Set(clone.Id(), {clone, source.Id(), GameTime(), level, true});
    return clone;
}

engine::Object GameObjectPool::FindTemplate(const std::string& resourcePath) {
    engine::Object& cached = m_cacheResources[resourcePath];
    if (!cached) cached = engine::Templates::Get(resourcePath);
    if (cached) return cached;
    // The lookup above made an empty entry; left in, it would make IsCacheResource answer true for
    // a missing template.
    m_cacheResources.Remove(resourcePath);
    engine::Log::Error(" res " + resourcePath + " not exist!");
    return {};
}

engine::Object GameObjectPool::InstantiateResource(const std::string& resourcePath, CacheLevel cacheLevel) {
    if (cacheLevel == CacheLevel::NoCache) {
        const engine::Object prefab = engine::Templates::Get(resourcePath);
        return prefab ? prefab.Clone() : engine::Object();
    }
    const engine::Object prefab = FindTemplate(resourcePath);
    if (!prefab) return {};
    // Hides the template itself, so that new clones of it start hidden.
    prefab.SetActive(false);
    return Instantiate(prefab, cacheLevel);
}

// Takes all the clones before the caller frees one. Taking and freeing in turn would hand out the
// same clone each time and leave one instead of count.
std::vector<engine::Object> GameObjectPool::TakeMany(engine::Object source, int count) {
    std::vector<engine::Object> clones;
    for (int i = 0; i < count; ++i) clones.push_back(Instantiate(source, CacheLevel::Cache5min));
    return clones;
}

void GameObjectPool::PreLoadResource(const std::string& resourcepath, engine::Object parent, int cacheCount,
                                     CacheLevel cacheLevel) {
    const TimerLoader request{resourcepath, parent, cacheCount, cacheLevel};
    if (m_isTimerLoad)
        m_timerLoads.push_back(request);
    else
        LoadNow(request);
}

void GameObjectPool::LoadNow(const TimerLoader& request) {
    const engine::Object first = InstantiateResource(request.path, request.level);
    if (!first) return;
    // Freed before TakeMany, which takes it again: a cacheCount of 3 leaves three clones, not
    // four, and 0 still leaves this one.
    FreeToPool(first);
    const engine::Object* prefab = m_cacheResources.TryGet(request.path);
    if (prefab == nullptr) return;
    const std::vector<engine::Object> clones = TakeMany(*prefab, request.cacheCount);
    for (const engine::Object& clone : clones) {
        clone.SetParent(request.parent);
        clone.SetLocalScale(1);
        clone.SetLocalPosition({});
        clone.SetLocalAngles({});
    }
    for (const engine::Object& clone : clones) FreeToPool(clone);
}

void GameObjectPool::PreLoadResource(engine::Object res, int cacheCount, CacheLevel cacheLevel) {
    // Registered under its name as the path, so the next line finds this object instead of loading
    // a template.
    m_cacheResources.Add(res.Name(), res);
    FreeToPool(InstantiateResource(res.Name(), cacheLevel));
    PreLoadGameObject(res, cacheCount, cacheLevel);
}

void GameObjectPool::PreLoadGameObject(engine::Object obj, int cacheCount, CacheLevel cacheLevel) {
    for (const engine::Object& clone : TakeMany(obj, cacheCount)) FreeToPool(clone);
}

void GameObjectPool::FreeToPool(engine::Object obj, bool hide) {
    if (!obj) return;
    CacheObject* entry = m_allCaches.TryGet(obj.Id());
    // Without the InUse check, a clone freed twice would be queued twice and handed to two users
    // at once.
    if (entry == nullptr || !entry->InUse) return;
    entry->InUse = false;
    entry->UsingStartTime = 0;
    m_objectPools[entry->SourceId].push_back(obj.Id());
    obj.SetActive(!hide);
}

void GameObjectPool::FreeResource(const std::string& resourcePath) {
    const engine::Object* prefab = m_cacheResources.TryGet(resourcePath);
    if (prefab == nullptr) return;
    if (*prefab) prefab->Destroy();
    m_cacheResources.Remove(resourcePath);
}

void GameObjectPool::FreeToDispose(engine::Object obj) {
    if (!IsCacheObject(obj)) return;
    m_allCaches.Remove(obj.Id());
    obj.Destroy();
}

bool GameObjectPool::IsCacheObject(engine::Object obj) const {
    return obj && m_allCaches.Contains(obj.Id());
}

bool GameObjectPool::IsCacheResource(const std::string& resourcePath) const {
    return std::ranges::any_of(Split(resourcePath, "|", Pieces::Filled),
                               [this](std::string_view path) { return m_cacheResources.Contains(std::string(path)); });
}

void GameObjectPool::PoolUpdate() {
    RunTimerLoads();
    ReleaseHidden();
}

void GameObjectPool::StartTimerLoader(double totalLoadTime) {
    m_totalLoadTime = totalLoadTime;
    m_isTimerLoad = true;
}

void GameObjectPool::EndTimerLoader() {
    int total = 0;
    for (const TimerLoader& request : m_timerLoads) total += request.cacheCount;
    double time = GameTime();
    for (TimerLoader& request : m_timerLoads) {
        // Each request adds its share of the time: 6 seconds for counts 1, 2 and 3, from time 10,
        // give 11, 13 and 16. If all counts are 0, the division is skipped.
        if (total > 0) time += m_totalLoadTime * request.cacheCount / total;
        request.startTime = time;
        request.start = true;
    }
    m_totalLoadTime = m_nextLoadTime = 0;
    m_isTimerLoad = false;
}

void GameObjectPool::RunTimerLoads() {
    for (size_t i = 0; i < m_timerLoads.size();) {
        if (!m_timerLoads[i].start || GameTime() <= m_nextLoadTime) {
            ++i;
            continue;
        }
        const TimerLoader request = std::move(m_timerLoads[i]);
        m_timerLoads.erase(m_timerLoads.begin() + static_cast<std::ptrdiff_t>(i));
        // After the erase, i is the following request. In the example above, the first runs at
        // once, the second after 13 and the third after 16.
        m_nextLoadTime = i < m_timerLoads.size() ? m_timerLoads[i].startTime : 0;
        LoadNow(request);
    }
}

void GameObjectPool::ReleaseHidden() {
    constexpr double Interval = 0.2, LeastUse = 0.5;  // seconds
    const double now = GameTime();
    if (now - m_lastFreeUpdateTime <= Interval) return;
    m_lastFreeUpdateTime = now;
    for (const auto& [id, entry] : m_allCaches) {
        // Counts from the handing out, not the hiding: a clone that starts hidden has half a
        // second to be shown.
        if (!entry.InUse || entry.UsingStartTime <= 0 || now - entry.UsingStartTime <= LeastUse) continue;
        if (!entry.Cache)
            m_removeIds.push_back(id);
        else if (entry.Level != CacheLevel::NoRelease && !entry.Cache.IsActiveInHierarchy())
            m_autoFrees.push_back(entry.Cache);
    }
    // Removal waits until the loop over the same map is done.
    for (const int id : m_removeIds) m_allCaches.Remove(id);
    m_removeIds.clear();
    for (const engine::Object& hidden : m_autoFrees) FreeToPool(hidden);
    m_autoFrees.clear();
}
