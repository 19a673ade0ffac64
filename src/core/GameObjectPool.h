// Scene objects that are needed many times (pieces, effects, flying pictures) are cloned once, handed out, given back
// and handed out again. Clones belong to their source, an object or a template loaded by its path. Who hides a clone
// without giving it back gets it taken back.
#pragma once

#include <string>
#include <vector>

#include "engine/base/OrderedMap.h"
#include "engine/scene/Object.h"

class GameObjectPool {
public:
    // NoCache pools nothing. NoRelease: the clone isn't taken back while it is hidden. The others are all alike.
    enum class CacheLevel : int { NoCache, Cache5min, Cache10min, Cache30min, NoRelease };

    static GameObjectPool& Instance();

    // A clone that stands where the source stands. One that was used before is as active as it was given back.
    engine::Object Instantiate(engine::Object source, CacheLevel level);
    // A clone of the template at that path, which begins hidden; none, and an error in the log, where it is missing.
    engine::Object InstantiateResource(const std::string& resourcePath, CacheLevel cacheLevel);

    // Leave at least so many hidden clones ready (one, if the count is lower).
    void PreLoadResource(const std::string& resourcepath, engine::Object parent, int cacheCount, CacheLevel cacheLevel);
    void PreLoadResource(engine::Object res, int cacheCount, CacheLevel cacheLevel);
    void PreLoadGameObject(engine::Object obj, int cacheCount, CacheLevel cacheLevel);

    // Between the two calls, the preloads by path are only noted; afterwards they run spread over so many seconds.
    void StartTimerLoader(double totalLoadTime);
    void EndTimerLoader();
    // Noted preloads that have not run yet.
    int TimerLoadCount() const { return static_cast<int>(m_timerLoads.size()); }

    // Gives a clone back. Whatever is no clone in use is ignored.
    void FreeToPool(engine::Object obj, bool hide = true);
    // Destroys a template, or a clone, and forgets it.
    void FreeResource(const std::string& resourcePath);
    void FreeToDispose(engine::Object obj);

    // Whether the pool made the object; whether it keeps a template of that path, or of one of several ("A|B").
    bool IsCacheObject(engine::Object obj) const;
    bool IsCacheResource(const std::string& resourcePath) const;

    // Once a fixed step: runs due preloads, and takes back what was hidden.
    void PoolUpdate();
    // Forgets everything, without destroying it; for tests.
    void Reset() { *this = {}; }

private:
    struct CacheObject {
        engine::Object Cache;
        int SourceId = 0;
        double UsingStartTime = 0;
        CacheLevel Level = CacheLevel::NoCache;
        bool InUse = false;
    };
    struct TimerLoader {
        std::string path;
        engine::Object parent;
        int cacheCount = 0;
        CacheLevel level = CacheLevel::NoCache;
        double startTime = 0;  // when the next one may run
        bool start = false;
    };

    engine::Object TakeFree(engine::Object source, CacheLevel level);
    engine::Object FindTemplate(const std::string& resourcePath);
    std::vector<engine::Object> TakeMany(engine::Object source, int count);
    void LoadNow(const TimerLoader& request);
    void RunTimerLoads();
    void ReleaseHidden();

    engine::OrderedMap<int, CacheObject> m_allCaches;         // by the clone's id
    engine::OrderedMap<int, std::vector<int>> m_objectPools;  // free clones by their source's id, the oldest first
    engine::OrderedMap<std::string, engine::Object> m_cacheResources;  // templates by path
    std::vector<engine::Object> m_autoFrees;                           // kept between passes, so that none allocates
    std::vector<int> m_removeIds;

    std::vector<TimerLoader> m_timerLoads;
    bool m_isTimerLoad = false;
    double m_totalLoadTime = 0;
    double m_nextLoadTime = 0;
    double m_lastFreeUpdateTime = 0;
};
