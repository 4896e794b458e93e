#include "common/testing/test_runner.h"

#include <gtest/gtest.h>

namespace zn {
namespace {

int deleted = 0;

struct Check : UnitTest {
    Check(const char16_t* name, bool holds) : UnitTest(name), holds(holds) {}
    ~Check() override { ++deleted; }
    void RunTest() override { __zntest_assert__(holds, u"a.cpp", 7, u"holds"); }
    bool holds;
};

TEST(TestRunner, StopsAtTheFirstFailureAndDeletesAll) {
    for (const auto& [name, holds] : {std::pair(u"one", true), {u"two", false}, {u"three", true}}) {
        UnitTestSuite::AddTest(new Check(name, holds));
    }
    testing::internal::CaptureStdout();
    UnitTestSuite::Run();
    UnitTestSuite::Run();
    EXPECT_EQ(testing::internal::GetCapturedStdout(),
              "Running test suites...\none\tOK\ntwo\tTest failed at - File: a.cpp, Line: 7\n"
              "Running test suites...\nTest success!\n");
    EXPECT_EQ(deleted, 3);
}

}  // namespace
}  // namespace zn
