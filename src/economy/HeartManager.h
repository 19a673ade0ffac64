// The hearts that a level costs: how many there are, their slow return, and times in which they are free.
#pragma once

#include <string>

#include "engine/base/DateTime.h"

class HeartManager {
public:
    static inline int HeartCount = 5;
    static inline int MaxHeartCount = 5;
    // From here on the next heart is counted (UTC).
    static inline engine::DateTime GetHeartTime;

    // Reads the hearts back. MaxHeartCount must be known.
    static void ReadHeart();

    static bool IsFullHeart() { return HeartCount == MaxHeartCount; }
    static bool CanUseHeart() { return HeartCount > 0; }
    // Seconds for one heart.
    static int GetHeartInterval();
    // Since GetHeartTime.
    static engine::TimeSpan GetNextHeartSpan();
    // Gives the hearts that have come back since the last call.
    static void RefreshHeart();

    static void AddHeart(int count);
    static void UseHeart();

    // Fills the hearts, and makes levels free for so long; a running time becomes longer.
    static void StartFreeHeart(int minutes) { StartFree(minutes * 60.0); }
    static void StartFreeHeart1(int hours) { StartFree(hours * 3600.0); }
    static bool IsFreeHeart();
    // "24:19:59"; ask IsFreeHeart first.
    static std::string GetFreeHeartRestTimeStr();

    // A level begins: it costs a heart, unless they are free.
    static void EnterStage();
    // Gives back the heart that the level cost, once.
    static void ExitStageRecoverHeart();

    static void SubmitDataToAnalytics();

private:
    static void StartFree(double seconds);
    static void KeepHeartCount();
    static void KeepHeartTime();

    static inline engine::DateTime freeHeartEndTime;     // UTC; the first of all times while hearts cost
    static inline bool isRedueceHeartTemporary = false;  // the running level's heart may be given back
};
