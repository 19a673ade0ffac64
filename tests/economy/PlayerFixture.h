// A player with empty keys, the shipped tables and a clock of his own.
#pragma once

#include <gtest/gtest.h>

#include "core/DB.h"
#include "core/GameEnviroment.h"
#include "core/GlobalVars.h"
#include "core/ResourceManager.h"
#include "core/Timer.h"
#include "economy/EconomyRoom.h"
#include "economy/GameUserItemManager.h"
#include "economy/HeartManager.h"
#include "economy/ItemTimeLimitManager.h"
#include "economy/LocalData.h"
#include "economy/PaymentManager.h"
#include "engine/base/Place.h"
#include "engine/base/Time.h"
#include "engine/services/Resources.h"
#include "leveldata/CapsConfig.h"
#include "profile/LocalUser.h"
#include "profile/ProfileRoom.h"

// Works in its constructor and destructor, so every test, for which gtest builds a new fixture,
// begins with its own profile and leaves no global state behind.
class TestProfile {
public:
    TestProfile() {
        // The clock reads Now through this, so the destructor has to take the source away again,
        // and copying is deleted.
        engine::Time::SetSource({[this] { return Now; }, [] { return engine::TimeSpan(); }, {}});
        ResourceManager::AddTextFolders(engine::InProject("assets"));
        DB::DeleteAll();
        CapsConfig::Create();
        Start();
    }
    ~TestProfile() {
        BaseManager::DestroyAll();
        CapsConfig::Instance.reset();
        GlobalVars::SetCurAppFlow(TAppFlow::LoginScreen);
        engine::Resources::RemoveFolders();
        engine::Time::SetSource({});
    }
    TestProfile(const TestProfile&) = delete;
    TestProfile& operator=(const TestProfile&) = delete;

    // What a start of the game reads back.
    void Start() {
        // The stored keys stay, so calling this in mid-test shows what outlives a restart. The
        // managers are replaced: keep no reference from Items across it.
        BaseManager::DestroyAll();
        LocalData::Load();
        LocalUser::Current.InitStatisticsData("");
        BaseManager::Create<ItemTimeLimitManager>();
        BaseManager::Create<GameUserItemManager>();
    }
    // Negative seconds turn the clock back. Nothing is refreshed by this alone.
    void Pass(double seconds) { Now = Now.AddSeconds(seconds); }
    GameUserItemManager& Items() { return *GameUserItemManager::Instance; }

    const std::unique_ptr<Room> Profile = StartProfile(), Economy = StartEconomy();
    // Fixed, because tests compare day numbers that count from it.
    engine::DateTime Now = engine::DateTime::From(2026, 12, 22, 10);
};

class PlayerFixture : public testing::Test, public TestProfile {};
