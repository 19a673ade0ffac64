/*
 * Checks coroutines that are spread over frames: when their parts run, what they can wait for, and
 * how they end by failure or by a stop. PlayFrame plays one frame by moving the clock, stepping
 * the routines and then ending the frame. Counters and log strings outside the coroutines record
 * their progress, and FrameWitness shows when a coroutine's local variables are destroyed.
 */
#include <stdexcept>

#include <gtest/gtest.h>

#include "engine/base/Time.h"
#include "engine/services/Routine.h"

using namespace engine;

namespace {

void PlayFrame(double seconds = 0.05) {
    // The clock has to move first, since Step alone does not continue a routine started in the
    // same frame.
    Time::Advance(seconds);
    Routines::Step();
    Routines::EndFrame();
}

// Runs in frames + 1 parts: with 2 frames, parts goes 1, 2, 3. The counter is held by reference
// and must outlive the routine.
Routine Count(int& parts, int frames) {
    ++parts;
    for (int i = 0; i < frames; ++i) {
        co_await NextFrame();
        ++parts;
    }
}

// Says when it is destroyed.
struct FrameWitness {
    int* destroyed;
    explicit FrameWitness(int& counter) : destroyed(&counter) {}
    // With no copies, one coroutine frame counts once.
    FrameWitness(const FrameWitness&) = delete;
    ~FrameWitness() { ++*destroyed; }
};

}  // namespace

TEST(Routine, RunsItsFirstPartAtOnceAndThenOnePartAFrame) {
    int parts = 0;
    const RunningRoutine routine = Routines::Start(Count(parts, 2));
    EXPECT_EQ(parts, 1);
    Routines::Step();  // still the frame in which it was started
    EXPECT_EQ(parts, 1);
    PlayFrame();
    EXPECT_EQ(parts, 2);
    EXPECT_TRUE(routine.Running());
    PlayFrame();
    EXPECT_EQ(parts, 3);
    EXPECT_FALSE(routine.Running());
}

TEST(Routine, WaitsForSecondsAndForTheEndOfTheFrame) {
    std::string log;
    // The lambda is handed over uncalled. A lambda coroutine reads its captures from the lambda
    // object, so that object must live as long as the routine.
    Routines::Start([&]() -> Routine {
        co_await EndOfFrame();
        log += "end ";
        co_await EndOfFrame();
        log += "next end ";
        // Counted from the second frame: 0.05 and 0.10 are too short, 0.15 is enough, so the last
        // part comes in the fifth.
        co_await Seconds(0.12);
        log += "later";
    });
    PlayFrame();
    EXPECT_EQ(log, "end ");
    PlayFrame();
    EXPECT_EQ(log, "end next end ");
    PlayFrame();
    PlayFrame();
    EXPECT_EQ(log, "end next end ");
    PlayFrame();
    EXPECT_EQ(log, "end next end later");
}

TEST(Routine, WaitsForOthersAndGetsTheirFailures) {
    std::string log;
    const auto inner = [&](bool fail) -> Routine {
        log += "inner ";
        co_await NextFrame();
        if (fail) throw std::runtime_error("expected by the test");
        log += "done ";
    };
    Routines::Start([&]() -> Routine {
        // When the inner routine ends, the outer one goes on in the same frame; one PlayFrame
        // therefore logs both done and the second inner.
        co_await inner(false);
        try {
            co_await inner(true);
        } catch (const std::runtime_error&) {
            log += "caught";
        }
    });
    EXPECT_EQ(log, "inner ");
    PlayFrame();
    EXPECT_EQ(log, "inner done inner ");
    PlayFrame();
    EXPECT_EQ(log, "inner done inner caught");
}

TEST(Routine, AFailureEndsOneRoutineOnly) {
    int parts = 0, destroyed = 0;
    const RunningRoutine failing = Routines::Start([&]() -> Routine {
        const FrameWitness witness(destroyed);
        co_await NextFrame();
        throw std::runtime_error("expected by the test");
    });
    Routines::Start(Count(parts, 1));
    PlayFrame();
    EXPECT_EQ(parts, 2);
    EXPECT_EQ(destroyed, 1);
    EXPECT_FALSE(failing.Running());
}

TEST(Routine, StopsFromOutsideAndFromInside) {
    int destroyed = 0, parts = 0;
    const auto forever = [&]() -> Routine {
        const FrameWitness witness(destroyed);
        while (true) {
            ++parts;
            co_await NextFrame();
        }
    };
    RunningRoutine outer = Routines::Start([&]() -> Routine {
        const FrameWitness witness(destroyed);
        co_await forever();
    });
    outer.Stop();
    // Stop destroys the outer routine and the one it waits for before it returns.
    EXPECT_EQ(destroyed, 2);
    PlayFrame();
    EXPECT_EQ(parts, 1);

    RunningRoutine self;
    self = Routines::Start([&]() -> Routine {
        const FrameWitness witness(destroyed);
        // The first part runs inside Start, before self is assigned, so the stop has to come a
        // frame later.
        co_await NextFrame();
        self.Stop();
        // The routine's own frame is still in use here and must last until the next co_await,
        // which does not return.
        EXPECT_EQ(destroyed, 2);
        co_await NextFrame();
        ADD_FAILURE() << "goes on after its stop";
    });
    PlayFrame();
    EXPECT_EQ(destroyed, 3);
    EXPECT_FALSE(self.Running());
    PlayFrame();

    Routines::Start(forever);
    Routines::StopAll();
    EXPECT_EQ(destroyed, 4);
}
