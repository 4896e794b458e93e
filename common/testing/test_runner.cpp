#include "common/testing/test_runner.h"

#include <cstdio>
#include <memory>
#include <utility>
#include <vector>

#include "platform/text/format.h"

namespace zn {
namespace {

std::vector<std::unique_ptr<UnitTest>>& tests() {
    static std::vector<std::unique_ptr<UnitTest>> all;
    return all;
}

template <class... Args>
void print(const char* pattern, const Args&... args) {
    fputs(platform::format(pattern, args...).c_str(), stdout);
    fflush(stdout);
}

}  // namespace

void UnitTestSuite::AddTest(UnitTest* test) { tests().emplace_back(test); }

void UnitTestSuite::Run() {
    const auto all = std::exchange(tests(), {});
    print("Running test suites...\n");
    try {
        for (const auto& test : all) {
            print("%ls\t", test->GetTestName());
            test->RunTest();
            print("OK\n");
        }
        print("Test success!\n");
    } catch (const UnitTestException& failure) {
        print("Test failed at - File: %ls, Line: %d\n", failure.file, failure.line);
    }
}

void __zntest_assert__(bool condition, const char16_t* file, int line, const char16_t* check) {
    if (!condition) throw UnitTestException{file, line, check};
}

}  // namespace zn
