#include <gtest/gtest.h>

#include <string>
#include <thread>
#include <vector>

#include "common/program/exit_cleaner.h"
#include "common/program/module_path.h"
#include "platform/testing/test_aid.h"

namespace zn {
namespace {

std::string order;

struct Cleaner : exit_cleaner {
    explicit Cleaner(char name) : name(name) {}
    void cleanup() override { order += name; }
    char name;
};

struct LateCleaner : exit_cleaner {
    void cleanup() override {
        order += 'l';
        static Cleaner registered_now('n');
    }
};

struct SuperCleaner : exit_super_cleaner {
    void cleanup() override { order += 's'; }
};

// Runs in a process of its own, because the clean-up ends the library's services.
const zntest::Part cleaning("cleaning", [](zntest::Channel& parent) {
    static SuperCleaner replaced, last;
    static Cleaner a('a');
    static LateCleaner late;
    static Cleaner copy = a, b('b');
    initexit_cleanup_all();
    parent.say(order);
    return 0;
});

TEST(ExitCleaner, RunInOrderOfConstructionAndTheSuperCleanerLast) {
    zntest::Process program("cleaning");
    EXPECT_EQ(program.hear(), "albns");
    EXPECT_EQ(program.wait(), 0);
}

// A service registers its clean-up in the thread that first uses it, whichever that is.
const zntest::Part registering("registering", [](zntest::Channel& parent) {
    std::vector<std::thread> threads;
    for (int i = 0; i < 4; ++i) {
        threads.emplace_back([] {
            for (int i = 0; i < 5000; ++i) new Cleaner('x');
        });
    }
    for (std::thread& thread : threads) thread.join();
    initexit_cleanup_all();
    parent.say(std::to_string(order.size()));
    return 0;
});

TEST(ExitCleaner, RegistersFromAnyThread) {
    zntest::Process program("registering");
    EXPECT_EQ(program.hear(), "20000");
}

TEST(ModulePath, ProgramsLieInTheProgramFolder) {
    ZnStringW path, folder, name;
    GetModulePath(path);
    GetModuleDir(folder);
    GetModuleFileNameW(name);
    EXPECT_EQ(path, u"C:\\zorvane\\zncmn_test");
    EXPECT_EQ(folder, u"C:\\zorvane");
    EXPECT_EQ(name, u"zncmn_test");
    char16_t few[4];
    GetModuleFileNameW(few, 4);
    EXPECT_EQ(std::u16string(few), u"znc");

    GetWorkingDir(folder);
    EXPECT_EQ(folder, u"C:\\zorvane");
    SetWorkingDir(u"D:\\w");
    EXPECT_EQ(GetWorkingDir(few, 4), 0);
    GetWorkingDir(folder);
    EXPECT_EQ(folder, u"D:\\w");
    SetWorkingDir(u"");
}

}  // namespace
}  // namespace zn
