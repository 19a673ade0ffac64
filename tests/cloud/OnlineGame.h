// A game that is logged in to a real back end: the player's profile, his record in the cloud, and frames in which
// answers come.
#pragma once

#include <memory>
#include <string>

#include "cloud/CloudFixture.h"
#include "cloud/CloudLoginManager.h"
#include "cloud/CloudStore.h"
#include "cloud/CloudSyncManager.h"
#include "core/BaseApplication.h"
#include "core/ServerFlag.h"
#include "economy/GrantedPurchases.h"
#include "economy/PlayerFixture.h"
#include "engine/services/Http.h"
#include "engine/services/Jobs.h"
#include "engine/services/Routine.h"

class OnlineGame {
public:
    explicit OnlineGame(const std::string& address, CloudServerType type = CloudServerType::Hestor)
        : connection(type, address) {
        GlobalVars::InitFinished = true;
        // Owners of later rooms, who aren't here.
        for (const char* key : {"Pets", "PetInChallenge", "Archivements"})
            CloudSyncManager::AddCustomerSyncMethod(
                key, [](CloudGameUser&) {}, [](CloudGameUser&) {});
        GrantedPurchases::MergeWithCloud();
        Begin();
    }
    ~OnlineGame() {
        engine::Http::SetLine({});
        engine::Http::Wait(5);
        engine::Http::Pump();
        engine::Jobs::Wait(5);
        engine::Jobs::Pump();
        GlobalVars::InitFinished = false;
        DB::DeleteAll();
        ServerFlag::Instance().LoadServerExtend();
    }

    // The game starts on a device: this one, or one that only has the account.
    void Begin() {
        sync.reset();
        login.reset();
        store.reset();
        store = std::make_unique<CloudStore>();
        login = std::make_unique<CloudLoginManager>();
        sync = std::make_unique<CloudSyncManager>();
    }
    void TakeOtherDevice() {
        DB::DeleteAll();
        profile.Start();
        Begin();
    }

    template <typename Condition>
    bool Until(Condition isMet) {
        for (int frame = 0; frame < 3000 && !isMet(); ++frame) {
            engine::Time::Advance(1.0 / 60);
            engine::Http::Wait(0.02);
            engine::Http::Pump();
            engine::Jobs::Wait(0.02);
            engine::Jobs::Pump();
            BaseApplication::RunCompletions();
            engine::Routines::Step();
        }
        return isMet();
    }
    // Until nothing is under way. An answer that has come is heard a frame later.
    bool Settle() {
        constexpr int QuietFrames = 3;
        int quiet = 0;
        return Until([&] {
            const bool isQuiet = engine::Http::Running() == 0 && engine::Jobs::Running() == 0 &&
                                 engine::Routines::Running() == 0 && !login->IsUploading();
            quiet = isQuiet ? quiet + 1 : 0;
            return quiet > QuietFrames;
        });
    }
    // To the end of its last save.
    bool LogIn() {
        login->AutoLogin();
        const bool isOver = Until([&] { return login->CurrLoginState() != KiiLoginState::Logining; });
        return isOver && login->IsLoggedIn() && Settle();
    }

    Connection connection;
    TestProfile profile;
    std::unique_ptr<CloudStore> store;
    std::unique_ptr<CloudLoginManager> login;
    std::unique_ptr<CloudSyncManager> sync;
};
