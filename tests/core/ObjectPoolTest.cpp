/*
 * Exercises what hands out objects and takes them back: the pool of clones, data attached to
 * objects, reusable resources and the scene singleton. The pool works with simulated time: Pass
 * moves the timer and then runs the pool's update, which takes back hidden clones and makes spread
 * preloads. Tests tell reuse from new creation by comparing the returned handles, so a call to
 * Instantiate inside an expectation also takes a clone out of the pool and affects the lines after
 * it.
 */
#include <gtest/gtest.h>

#include "core/GameObjectPool.h"
#include "core/MBSingleton.h"
#include "core/ReuseableRes.h"
#include "core/Timer.h"
#include "core/TransformDataManager.h"
#include "engine/base/Log.h"
#include "engine/scene/Scene.h"

using engine::Object;
using Level = GameObjectPool::CacheLevel;

namespace {

class ObjectPoolTest : public testing::Test {
protected:
    void SetUp() override {
        Timer::Reset();
        Pass(1);
        m_parent = Object::Create("Parent");
        m_source = Object::Create("Source", m_parent);
        m_source.SetLocalPosition({10, 20, 0});
    }
    void TearDown() override {
        // The pool lets go of its clones before the scene they live in is reset.
        m_pool.Reset();
        engine::Scene::Reset();
        Timer::Reset();
    }
    void Pass(double seconds) {
        // The timer moves first, so that the update already sees the new time.
        Timer::Advance(seconds);
        m_pool.PoolUpdate();
    }

    GameObjectPool m_pool;
    Object m_parent, m_source;
};

}  // namespace

TEST_F(ObjectPoolTest, ClonesAreUsedAgainWhereTheirSourceStands) {
    const Object clone = m_pool.Instantiate(m_source, Level::Cache5min);
    EXPECT_EQ(clone.Parent(), m_parent);
    EXPECT_EQ(clone.LocalPosition(), m_source.LocalPosition());
    clone.SetLocalPosition({});
    clone.SetParent({});
    m_pool.FreeToPool(clone, false);
    m_pool.FreeToPool(clone, true);  // no longer in use: ignored
    // Freed with false, the clone stays active, and the second call must not hide it.
    EXPECT_TRUE(clone.IsActive());
    // A free clone serves its own source only; another source gets an object of its own.
    const Object other = Object::Create("Other");
    EXPECT_NE(m_pool.Instantiate(other, Level::Cache5min), clone);
    EXPECT_EQ(m_pool.Instantiate(m_source, Level::Cache5min), clone);
    EXPECT_EQ(clone.Parent(), m_parent);
    EXPECT_EQ(clone.LocalPosition(), m_source.LocalPosition());
    EXPECT_NE(m_pool.Instantiate(m_source, Level::Cache5min), clone);

    const Object plain = m_pool.Instantiate(m_source, Level::NoCache);
    // NoCache clones are unknown to the pool, so freeing one leaves it as it is.
    EXPECT_FALSE(m_pool.IsCacheObject(plain));
    m_pool.FreeToPool(plain);
    EXPECT_TRUE(plain.IsActive());

    // Somebody destroys a free clone.
    m_pool.FreeToPool(clone);
    clone.DestroyNow();
    // A destroyed clone must not be handed out; the pool has to come up with a living object.
    EXPECT_TRUE(m_pool.Instantiate(m_source, Level::Cache5min));
}

TEST_F(ObjectPoolTest, HiddenClonesAreTakenBack) {
    const Object hidden = m_pool.Instantiate(m_source, Level::Cache5min);
    const Object shown = m_pool.Instantiate(m_source, Level::Cache5min);
    const Object kept = m_pool.Instantiate(m_source, Level::NoRelease);
    const Object gone = m_pool.Instantiate(m_source, Level::Cache5min);
    hidden.SetActive(false);
    kept.SetActive(false);
    gone.DestroyNow();
    // Being hidden for 0.4 s isn't enough to be taken back, while 0.7 s in all is.
    Pass(0.4);
    EXPECT_NE(m_pool.Instantiate(m_source, Level::Cache5min), hidden);
    Pass(0.3);
    EXPECT_EQ(m_pool.Instantiate(m_source, Level::Cache5min), hidden);
    const Object next = m_pool.Instantiate(m_source, Level::Cache5min);
    // Neither the visible clone nor the hidden one marked NoRelease may come back, and the
    // destroyed one must not disturb the update.
    EXPECT_TRUE(next != shown && next != kept);

    // The same clone can be kept by its next user.
    m_pool.FreeToPool(hidden);
    // The level is that of the latest call: taken with NoRelease, the clone is no longer taken
    // back when hidden. The lines below make sense for this very clone only, hence the ASSERT.
    ASSERT_EQ(m_pool.Instantiate(m_source, Level::NoRelease), hidden);
    hidden.SetActive(false);
    Pass(1);
    EXPECT_NE(m_pool.Instantiate(m_source, Level::Cache5min), hidden);
}

TEST_F(ObjectPoolTest, PreloadsCanBeSpreadOverTime) {
    const Object few = Object::Create("Few", m_parent), many = Object::Create("Many", m_parent);
    m_pool.PreLoadResource(few, 0, Level::Cache30min);
    EXPECT_FALSE(few.IsActive());
    // Source, Few, Many and one clone: a count of 0 still makes one.
    EXPECT_EQ(m_parent.ChildCount(), 4);  // a clone of Few
    // The same source can't be preloaded twice.
    EXPECT_THROW(m_pool.PreLoadResource(few, 0, Level::Cache30min), engine::Error);
    m_pool.PreLoadResource(many, 1, Level::Cache30min);
    // Names can be joined with a bar, and one known name among them is enough.
    EXPECT_TRUE(m_pool.IsCacheResource("Nobody|Many"));

    const Object target = Object::Create("Target");
    // Requests up to EndTimerLoader are spread over 2 seconds. The 1 + 3 = 4 clones start with one
    // at 0.02 s; at 1.92 s one request is still open, and at 2.02 s all are there. TimerLoadCount
    // counts requests, not clones.
    m_pool.StartTimerLoader(2);
    m_pool.PreLoadResource("Few", target, 1, Level::Cache30min);
    m_pool.PreLoadResource("Many", target, 3, Level::Cache30min);
    m_pool.EndTimerLoader();
    EXPECT_EQ(m_pool.TimerLoadCount(), 2);
    Pass(0.02);
    EXPECT_EQ(target.ChildCount(), 1);
    Pass(1.9);
    EXPECT_EQ(m_pool.TimerLoadCount(), 1);
    Pass(0.1);
    EXPECT_EQ(m_pool.TimerLoadCount(), 0);
    EXPECT_EQ(target.ChildCount(), 4);
    EXPECT_EQ(target.Child(3).LocalPosition(), engine::Vector3());
    EXPECT_FALSE(target.Child(3).IsActive());
}

TEST_F(ObjectPoolTest, DataHangsOnAnObject) {
    TransformDataManager data;
    EXPECT_EQ(data.GetTransData<int>(m_source), nullptr);
    data.SetTransData(m_source, 7);
    // An object holds one value, so the text replaces the number. Asking for another type than the
    // stored one throws, while no value at all gives null.
    data.SetTransData(m_source, std::string("friend"));
    EXPECT_EQ(*data.GetTransData<std::string>(m_source), "friend");
    EXPECT_THROW(data.GetTransData<int>(m_source), engine::Error);
    data.ClearData(m_source);
    EXPECT_EQ(data.GetTransData<int>(m_source), nullptr);
}

namespace {

// The test decides by HasEnded when this resource counts as finished.
struct Track : ReuseableRes {
    bool IsFinish() override { return HasEnded; }
    bool HasEnded = false;
};

class OnlyOne : public MBSingleton<OnlyOne> {};

}  // namespace

TEST_F(ObjectPoolTest, FreeResourcesAreUsedAgainForAWhile) {
    ZephReuseableResManager<Track> tracks;
    const auto track = std::make_shared<Track>();
    track->Name = "Rain";
    tracks.AddLoadedRes(track);
    EXPECT_EQ(tracks.LoadRes("Rain"), track);
    // The track is in use after the first call, so the same name gives another one.
    EXPECT_NE(tracks.LoadRes("Rain"), track);
    track->HasEnded = true;
    tracks.Update();
    // Update has already taken the finished track back, so there is nothing left to free.
    EXPECT_FALSE(tracks.FreeRes(track));
    EXPECT_EQ(tracks.LoadRes("Rain"), track);
    tracks.FreeRes(track);
    // After 21 s unused, the next Update drops the track.
    Timer::Advance(21);
    tracks.Update();
    EXPECT_NE(tracks.LoadRes("Rain"), track);
}

TEST_F(ObjectPoolTest, ASceneSingletonIsMadeOnceAndNeverAfterItsEnd) {
    std::string log;
    engine::Log::SetSink([&](engine::Log::Level, std::string_view message) { log += message; });
    const engine::Ref<OnlyOne> one = OnlyOne::Instance();
    ASSERT_TRUE(one);
    EXPECT_TRUE(one->Owner().Name().ends_with("OnlyOne"));
    // Making the instance may log something; from here on, finding it again must stay silent.
    log.clear();
    EXPECT_EQ(OnlyOne::Instance(), one);
    EXPECT_EQ(log, "");
    const engine::Ref<OnlyOne> second = m_source.Add<OnlyOne>();
    // The first instance keeps its place and the newcomer is gone by the end of the frame.
    OnlyOne::SetInstance(second);
    engine::Scene::EndFrame();
    EXPECT_FALSE(second);
    EXPECT_EQ(OnlyOne::Instance(), one);
    one->Owner().DestroyNow();
    // Once its object is destroyed, the singleton isn't made again: Instance gives an empty
    // reference and logs why.
    EXPECT_FALSE(OnlyOne::Instance());
    EXPECT_NE(log.find("already destroyed"), std::string::npos);
    // The sink refers to the local log and must be gone before that is.
    engine::Log::SetSink({});
}
