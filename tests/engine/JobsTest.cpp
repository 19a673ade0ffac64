#include <atomic>
#include <chrono>
#include <stdexcept>
#include <thread>

#include <gtest/gtest.h>

#include "engine/services/Jobs.h"

using namespace engine;

TEST(Jobs, CompletesOnTheMainThreadAlsoAfterAThrow) {
    std::string order;
    std::atomic<std::thread::id> worker;
    std::thread::id completedOn;
    Jobs::Run([&] { worker = std::this_thread::get_id(); }, Free([&] {
                  order += "a";
                  completedOn = std::this_thread::get_id();
              }));
    Jobs::Run([] { throw std::runtime_error("expected by the test"); }, Free([&] { order += "b"; }));
    Jobs::Run({}, Free([&] {
                  order += "c";
                  Jobs::Run({}, Free([&] { order += "d"; }));
                  throw std::runtime_error("expected by the test");
              }));
    ASSERT_TRUE(Jobs::Wait(10));
    EXPECT_EQ(order, "");
    Jobs::Pump();
    EXPECT_EQ(order, "abc");
    EXPECT_EQ(completedOn, std::this_thread::get_id());
    EXPECT_NE(worker.load(), completedOn);
    Jobs::Pump();
    EXPECT_EQ(order, "abcd");
}

TEST(Jobs, ShutdownStopsAndJoinsThem) {
    std::atomic<bool> innerEnded = false;
    bool completed = false;
    const auto waitForStop = [] {
        while (!Jobs::Stopping()) std::this_thread::sleep_for(std::chrono::milliseconds(1));
    };
    Jobs::Run(
        [&] {
            waitForStop();
            Jobs::Run([&] {
                waitForStop();
                innerEnded = true;
            });
        },
        Free([&] { completed = true; }));
    EXPECT_FALSE(Jobs::Wait(0.01));
    Jobs::Shutdown();
    EXPECT_TRUE(innerEnded);
    EXPECT_EQ(Jobs::Running(), 0);
    Jobs::Pump();
    EXPECT_FALSE(completed);
}
