// The hearts that a level costs: how many there are, their slow return, and times in which they are free.
#pragma once

#include <string>

#include "core/LogOut.h"
#include "core/Stored.h"

class HeartManager {
public:
    static inline Stored<int> MaxHeartCount{LogOut::Keeps("MaxHeartCount"), 5};
    static inline Stored<int> HeartCount{LogOut::Keeps("HeartCount"), 5};
    // From here on the next heart is counted (UTC).
    static inline Stored<engine::DateTime> GetHeartTime{LogOut::Keeps("GetHeartTime1")};

    // Puts what was stored in order, and gives the hearts that have come back meanwhile.
    static void ReadHeart();

    static bool IsFullHeart() { return HeartCount == MaxHeartCount; }
    static bool CanUseHeart() { return HeartCount > 0; }
    // Seconds for one heart.
    static int GetHeartInterval();
    // Since GetHeartTime.
    static engine::TimeSpan GetNextHeartSpan();
    // Until the next heart comes back: never more than one takes, also with a clock that was set back.
    static int SecondsToNextHeart();
    // Gives the hearts that have come back since the last call.
    static void RefreshHeart();

    // The player has seen that none are left, and none has come since.
    static inline bool NoMoreHeartState = false;

    // Hearts that come back by themselves have no source.
    static void AddHeart(int count, const std::string& source = {});
    // Never below none.
    static void UseHeart();

    // Fills the hearts, and makes levels free for so long; a running time becomes longer.
    static void StartFreeHeart(engine::TimeSpan length);
    static bool IsFreeHeart();
    // "24:19:59"; ask IsFreeHeart first.
    static std::string GetFreeHeartRestTimeStr();

    // A level begins: it costs a heart, unless they are free, or there is none.
    static void EnterStage();
    // The level that began last has cost one.
    static bool IsHeartAtStake() { return isRedueceHeartTemporary; }
    // Gives back the heart that the level cost, once.
    static void ExitStageRecoverHeart();

    static void SubmitDataToAnalytics();

private:
    // UTC; the first of all times while hearts cost.
    static inline Stored<engine::DateTime> freeHeartEndTime{LogOut::Keeps("FreeHeartEndTime")};
    // The running level's heart may be given back, also by a later run.
    static inline Stored<bool> isRedueceHeartTemporary{"HeartOfLevel"};
};
