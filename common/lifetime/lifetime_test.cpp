#include <gtest/gtest.h>

#include <atomic>
#include <semaphore>
#include <string>
#include <thread>
#include <vector>

#include "common/lifetime/exit_cleaner.h"
#include "common/lifetime/module_path.h"
#include "common/lifetime/timers.h"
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

// In a process of its own, since the clean-up ends the library's services.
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

// Services register when a thread first uses them.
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

TEST(Timers, CallUntilStoppedAlsoFromWithin) {
    static std::counting_semaphore<> called(0);
    const Param outside = tmStartTimer(
        1, [](Param, Param user) { called.release(user); }, 1);
    called.acquire();
    called.acquire();
    EXPECT_EQ(tmStopTimer(outside), 1);
    EXPECT_EQ(tmStopTimer(outside), 0);

    static std::atomic<int> stopped = -1;
    tmStartTimer(
        1, [](Param timer, Param) { stopped = tmStopTimer(timer), stopped.notify_one(); }, 0);
    stopped.wait(-1);
    EXPECT_EQ(stopped, 1);
    EXPECT_EQ(tmStartTimer(
                  0, [](Param, Param) {}, 0),
              0);
    EXPECT_EQ(tmStopTimer(0), 0);
}

}  // namespace
}  // namespace zn
