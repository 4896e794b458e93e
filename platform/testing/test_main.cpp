#include <gtest/gtest.h>

#include "platform/testing/test_aid.h"

// Each test begins in a time zone with summer time, and so do the programs that it starts. There a
// wrong calculation of hours makes a test fail. In UTC it would not.
class ZoneWithSummerTime : public testing::EmptyTestEventListener {
    void OnTestProgramStart(const testing::UnitTest&) override { set(); }
    void OnTestEnd(const testing::TestInfo&) override { set(); }
    static void set() { setenv("TZ", "Europe/Berlin", 1); }
};

int main(int argc, char** argv) {
    return zntest::run_program(argc, argv, [](int count, char** arguments) {
        testing::InitGoogleTest(&count, arguments);
        testing::UnitTest::GetInstance()->listeners().Append(new ZoneWithSummerTime);
        return RUN_ALL_TESTS();
    });
}
