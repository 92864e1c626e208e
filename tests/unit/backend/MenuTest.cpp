#include "backend/ui/KeyRepeat.h"

#include <gtest/gtest.h>

TEST(Menu, AHeldKeyActsEquallyOftenAtEveryFrameRate) {
    for (const int rate : {13, 60, 240}) {
        double heldFor = 0;
        int early = 0, late = 0;
        for (int frame = 0; frame < rate / 2; ++frame) early += keyRepeats(heldFor, 1. / rate);
        for (int frame = 0; frame < rate; ++frame) late += keyRepeats(heldFor, 1. / rate);
        EXPECT_EQ(early, 0) << rate;
        EXPECT_NEAR(late, 10, 1) << rate;
    }
}
