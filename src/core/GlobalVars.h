// The state that the whole application shares: where the player is, the stage being offered or played, switches, and
// counters. Every room reads and writes the fields directly, on the main thread only. A Stored one
// outlives the run.
#pragma once

#include <array>
#include <memory>
#include <string>
#include <vector>

#include "core/AppFlow.h"
#include "core/IAdsAdapter.h"
#include "core/LogOut.h"
#include "core/PurchasedItem.h"
#include "core/PuzzleEnums.h"
#include "core/Stored.h"
#include "engine/base/DateTime.h"
#include "engine/base/Random.h"
#include "engine/scene/Object.h"

class StageData;

class GlobalVars {
public:
    // The screen that the player is on. Setting it also switches the cameras.
    static TAppFlow CurAppFlow() { return m_flow; }
    static void SetCurAppFlow(TAppFlow flow);
    // The one before; setting the present one again doesn't change it.
    static TAppFlow LastFlow() { return m_lastFlow; }

    // The objects of the cameras. The map's is there once the map has been built.
    static inline engine::Object cameraGame;
    static inline engine::Object cameraUI;
    static inline engine::Object cameraMap;

    // Start, loading and versions.
    static inline bool InitFinished = false;  // the player has entered the game
    static inline bool IsLoading = false;     // the loading cover is up
    static inline bool LowMemMode = false;    // the device is too small for the effects
    static inline bool VersionUp = false;     // a new version brought stages to a player who had finished all
    static inline int LocalTotalStageCount = 0;
    static inline bool DownloadConfigFinished = false;

    // The player and the first run.
    static inline Stored<int> ABTest{LogOut::Keeps("ABTest")};  // the player's group, 0 or 1
    static inline int ABTestGroupCount = 2;
    static inline Stored<int> UserCode{LogOut::Keeps("UserCode")};           // 0 to 99
    static inline int UserOrganic = 1;                                       // 0: brought by a campaign
    static inline Stored<engine::DateTime> RegDay{LogOut::Keeps("RegDay")};  // of the first start
    static inline int PlayMinutes = 0;                                       // since then

    // Settings of the player.
    static inline Stored<bool> UseMusic{LogOut::Keeps("Music"), true};
    static inline Stored<bool> UseSFX{LogOut::Keeps("SFX"), true};
    static inline Stored<int> UsePush{LogOut::Keeps("UsePush"), 1};
    static inline Stored<bool> UseShaderEffects{LogOut::Keeps("MoreEffect")};  // blasts bend the picture and shake it
    static inline Stored<bool> UseLevelCommmet{LogOut::Keeps("UseLevelCommmet"), true};

    // Developer switches.
    static inline bool UseFTUE = false;  // tutorials run again
    static inline bool DeveloperMode = false;
    static inline bool AutoJumpStage = false;  // levels finish by themselves

    // Stage and items.
    static inline int CurStageNum = 1;
    static inline std::shared_ptr<StageData> CurStageData;
    static inline std::array<PurchasedItem, 3> StartStageItem{};  // boosters chosen before the level
    static inline Stored<PurchasedItem> FreeStartStageItem{LogOut::Keeps("FreeStartStageItem"), PurchasedItem::None};
    static inline PurchasedItem UsingItem = PurchasedItem::None;  // the booster that is being aimed

    static IAdsAdapter& Ads() { return IAdsAdapter::Current(); }
    static inline int ConfiguredADInterval = 0;         // of the configuration, or of the operator
    static inline double ShowFullScreenADInterval = 0;  // seconds between two full-screen ads

    // The random source for tosses that decide what is offered.
    struct RandomSource {
        // From `low` to below `high`.
        int Next(int low, int high) const { return engine::Random::Range(low, high); }
    };
    static constexpr RandomSource Seed{};

    // Map and windows.
    static inline bool LockBackButton = false;
    static inline Stored<int> NeedPlayArearTip{"NeedPlayArearTip"};  // 1 while a story is due
    static inline Stored<int> GiveFacebookGold{"GiveFacebookGold"};  // coins promised for a first social log-in
    static inline bool EditStageMode = false;                        // the level editor is open

    // Clocks.
    static engine::DateTime TimeNow();
    static engine::DateTime TimeUtcNow();
    // The back end's clock; without one, the device's.
    static engine::DateTime ServerTime();
    // Whether a festival runs: never. The date is now.
    static bool IsFestival(engine::DateTime& festivalDate);

    // Sets the time between two full-screen ads from the configuration, the server and the stage.
    static void RefreshADInterval();

    // Counts a step of the first run, if it is exactly the next one. The very first step of an install draws the
    // player's group and code.
    static void InvokeStarterStep(StarterStep step);
    // Ends the first run of a player who comes back on a new device.
    static void FinishAllStarterStep();
    // Tells that a new player did something else at the first screen, such as "ClickBack".
    static void ReportAtFirstScreen(const std::string& deed);
    static StarterStep CurStarterStep() { return m_curStarterStep; }

    // The name of this install: random, made once. It is the account's name elsewhere, so it is never logged or sent
    // to other services; those get the digest.
    static std::string GetDeviceId();
    static std::string GetDeviceDigest();

private:
    static inline TAppFlow m_flow = TAppFlow::LoginScreen;
    static inline TAppFlow m_lastFlow = TAppFlow::LoginScreen;
    static inline StarterStep m_curStarterStep = StarterStep::GameInited;
};
