#include <array>
#include <functional>

#include <gtest/gtest.h>

#include "engine/base/Function.h"

using engine::Function;

TEST(Function, CallsWhatItWasGivenAndLetsGoOfIt) {
    const auto held = std::make_shared<int>(7);
    const std::array<int, 40> large{1, 2, 3};
    struct {
        const char* name;
        Function<int(int)> function;
    } cases[] = {{"small", [held](int more) { return *held + more; }},
                 {"too large to keep", [held, large](int more) { return *held + more + large[0] - 1; }}};
    for (auto& one : cases) {
        SCOPED_TRACE(one.name);
        const long others = held.use_count() - 1;
        {
            Function<int(int)> copy = one.function, moved = std::move(copy);
            EXPECT_FALSE(copy);
            EXPECT_EQ(moved(3), 10);
            EXPECT_EQ(one.function(4), 11);
            copy = moved;
            moved = nullptr;
            EXPECT_EQ(copy(5), 12);
        }
        EXPECT_EQ(held.use_count() - 1, others);
        one.function = nullptr;
        EXPECT_EQ(held.use_count(), others);
    }
}

TEST(Function, AnEmptyOneOfAnotherKindIsEmpty) {
    EXPECT_FALSE(Function<void()>(std::function<void()>()));
    EXPECT_FALSE(Function<void()>(nullptr));
    EXPECT_TRUE(Function<void()>([] {}));
}

TEST(Function, MayReplaceItselfWhileItRuns) {
    const auto held = std::make_shared<int>(1);
    Function<void()> function;
    int seen = 0;
    function = [&function, &seen, held] {
        function = nullptr;
        seen = *held;
    };
    const Function<void()> kept = function;
    kept();
    EXPECT_EQ(seen, 1);
    EXPECT_FALSE(function);
}
