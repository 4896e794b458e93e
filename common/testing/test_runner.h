// A small test runner. Only programs outside the product use it, to test an installed system.
#pragma once

namespace zn {

class UnitTest {
 public:
    explicit UnitTest(const char16_t* name) : name_(name) {}  // not copied: pass a constant
    virtual ~UnitTest() = default;
    virtual void RunTest() = 0;
    const char16_t* GetTestName() const { return name_; }

 private:
    const char16_t* name_;
};

struct UnitTestException {
    const char16_t* file;
    int line;
    const char16_t* check;
};

class UnitTestSuite {
 public:
    // The suite owns the test.
    static void AddTest(UnitTest* test);
    // Runs the tests in their order up to the first that fails, reports to the standard output, and
    // deletes them all.
    static void Run();
};

// Ends the running test when the condition does not hold.
void __zntest_assert__(bool condition, const char16_t* file, int line, const char16_t* check);

}  // namespace zn
