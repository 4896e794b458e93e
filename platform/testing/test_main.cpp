#include <gtest/gtest.h>

#include "platform/testing/test_aid.h"

// Each test begins in a zone with summer time, which the programs that it starts inherit: where
// hours are reckoned wrongly, that shows itself. In UTC it would not.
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
