#include <gtest/gtest.h>

#include "server/Allowance.h"

TEST(Allowance, WhoeverAsksTooMuchWaitsAlone) {
    server::Allowance allowance;
    int taken = 0;
    for (int i = 0; i < 1000; ++i) taken += allowance.Take("greedy", 100);
    EXPECT_EQ(taken, 300);
    EXPECT_TRUE(allowance.Take("honest", 100));
    for (int i = 0; i < 1000; ++i) taken += allowance.Take("greedy", 102);
    EXPECT_EQ(taken, 310);
    for (int i = 0; i < 1000; ++i) taken += allowance.Take("greedy", 1000);
    EXPECT_EQ(taken, 610);
}
