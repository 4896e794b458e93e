#include "platform/kernel/objects.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <atomic>
#include <cstring>
#include <filesystem>
#include <memory>
#include <set>
#include <string>
#include <thread>
#include <vector>

#include "platform/files/root.h"
#include "platform/kernel/futex.h"
#include "platform/testing/test_aid.h"

namespace platform {
namespace {

// A handle that is closed at the end of its scope.
class Owned {
 public:
    Owned(ObjectHandle handle) : handle_(handle) {}
    ~Owned() { close_object(handle_); }
    Owned(const Owned&) = delete;
    Owned& operator=(const Owned&) = delete;
    operator ObjectHandle() const { return handle_; }

 private:
    ObjectHandle handle_;
};

WaitResult::Outcome wait_for(ObjectHandle object, uint32_t milliseconds = kForever) {
    return wait_for_objects({&object, 1}, false, milliseconds).outcome;
}

WaitResult wait_any(std::vector<ObjectHandle> objects, uint32_t milliseconds = kForever) {
    return wait_for_objects(objects, false, milliseconds);
}

WaitResult wait_all(std::vector<ObjectHandle> objects, uint32_t milliseconds = kForever) {
    return wait_for_objects(objects, true, milliseconds);
}

// Another program, which creates objects of each kind by name and does what the test tells it.
const zntest::Part partner("kernel_partner", [](zntest::Channel& parent) {
    const Owned mutex = create_mutex(u"mutex");
    const Owned semaphore = create_semaphore(u"semaphore", 1, 5);
    const Owned event = create_event(u"event", false, false);
    const Owned answer = create_event(u"answer", false, false);
    const Owned memory = create_memory(u"memory", 100'000);
    auto* const text = static_cast<char*>(map_memory(memory));
    if (!mutex || !semaphore || !event || !answer || !text) return 1;
    parent.say("ready");
    for (;;) {
        const std::string order = parent.hear();
        if (order == "lock") {
            wait_for(mutex);
        } else if (order == "unlock") {
            unlock_mutex(mutex);
        } else if (order == "answer") {
            wait_for(event);
            set_event(answer);
        } else if (order == "write") {
            strcpy(text, "written");
        } else {
            return 0;
        }
        parent.say("done");
    }
});

class Partner : public zntest::Process {
 public:
    explicit Partner(const std::string& root = "") : Process("kernel_partner", {}, root) {
        EXPECT_EQ(hear(), "ready");
    }
    void tell(const std::string& order) {
        say(order);
        EXPECT_EQ(hear(), "done") << order;
    }
};

TEST(KernelObjects, ProgramsShareObjectsOfEveryKind) {
    Partner other;
    const Owned mutex = open_mutex(u"mutex");
    other.tell("lock");
    EXPECT_EQ(wait_for(mutex, 0), WaitResult::kTimeout);
    EXPECT_FALSE(unlock_mutex(mutex));
    other.tell("unlock");
    EXPECT_EQ(wait_for(mutex, 0), WaitResult::kSignalled);

    // The first creator's parameters hold.
    const Owned semaphore = create_semaphore(u"semaphore", 3, 3);
    EXPECT_EQ(wait_for(semaphore, 0), WaitResult::kSignalled);
    EXPECT_EQ(wait_for(semaphore, 0), WaitResult::kTimeout);

    const Owned event = open_event(u"event");
    const Owned answer = open_event(u"answer");
    other.say("answer");
    set_event(event);
    EXPECT_EQ(wait_for(answer), WaitResult::kSignalled);
    EXPECT_EQ(other.hear(), "done");

    const Owned memory = create_memory(u"memory", 200'000);
    EXPECT_EQ(memory_size(memory), 100'000u);
    other.tell("write");
    void* const view = map_memory(memory);
    EXPECT_STREQ(static_cast<char*>(view), "written");
    unmap_memory(view);
}

TEST(KernelObjects, EndWithTheLastProgramThatHoldsThem) {
    Partner other;
    const Owned mutex = open_mutex(u"mutex");
    other.tell("lock");
    other.kill();
    EXPECT_EQ(wait_for(mutex), WaitResult::kAbandoned);
    EXPECT_TRUE(unlock_mutex(mutex));
    EXPECT_EQ(wait_for(mutex), WaitResult::kSignalled);
    EXPECT_FALSE(open_semaphore(u"semaphore"));
    EXPECT_FALSE(open_event(u"event"));
    EXPECT_FALSE(open_memory(u"memory"));
}

TEST(KernelObjects, LiveAsLongAsAHandleAViewOrAWait) {
    const ObjectHandle memory = create_memory(u"held", 10);
    void* const view = map_memory(memory);
    close_object(memory);
    EXPECT_TRUE(close_object(open_memory(u"held")));
    memset(view, 1, 10);
    unmap_memory(view);
    EXPECT_FALSE(open_memory(u"held"));

    const ObjectHandle closed = create_event(u"held", false, false);
    const Owned event = open_event(u"held");
    std::atomic<bool> waiting = false;
    std::thread waiter([&] { waiting = true, wait_for(closed); });
    while (!waiting) std::this_thread::yield();
    close_object(closed);
    set_event(event);
    waiter.join();

    std::set<ObjectHandle> numbers;
    for (int i = 0; i < 1000; ++i) {
        const ObjectHandle brief = create_event({}, false, false);
        EXPECT_TRUE(numbers.insert(brief).second) << "used again";
        close_object(brief);
    }
}

TEST(KernelObjects, AnotherRootIsAnotherPc) {
    Partner here;
    const zntest::TempFolder folder;
    // This holds even when the other root began as a copy of this one.
    std::filesystem::copy_file(root_folder() + "/objects", folder.path() + "/objects");
    Partner elsewhere(folder.path());
    here.tell("lock");
    elsewhere.tell("lock");
}

const zntest::Part winner("kernel_winner", [](zntest::Channel& parent) {
    const Owned start = create_event(u"start", true, false);
    parent.say("ready");
    wait_for(start);
    int won = 0;
    for (char16_t i = 1; i <= 500; ++i) {
        won += wait_for(create_semaphore({&i, 1}, 1, 1), 0) == WaitResult::kSignalled;
    }
    parent.say(std::to_string(won));
    parent.hear();
    return 0;
});

TEST(KernelObjects, ProgramsThatCreateANameAtOnceGetOneObject) {
    const Owned start = create_event(u"start", true, false);
    std::vector<std::unique_ptr<zntest::Process>> programs;
    for (int i = 0; i < 4; ++i) {
        programs.push_back(std::make_unique<zntest::Process>("kernel_winner"));
        EXPECT_EQ(programs.back()->hear(), "ready");
    }
    set_event(start);
    int won = 0;
    for (const auto& program : programs) won += std::stoi(program->hear());
    EXPECT_EQ(won, 500);
}

TEST(KernelObjects, WaitForAnyTakesTheFirstThatHasSomething) {
    const Owned quiet = create_event({}, false, false);
    const Owned manual = create_event({}, true, true);
    const Owned semaphore = create_semaphore({}, 1, 1);
    EXPECT_EQ(wait_any({quiet, semaphore, manual}, 0).index, 1);
    EXPECT_EQ(wait_any({quiet, semaphore, manual}, 0).index, 2);
    EXPECT_EQ(wait_any({quiet, semaphore}, 1).outcome, WaitResult::kTimeout);
    EXPECT_EQ(wait_any({quiet, 12345}, 0).outcome, WaitResult::kFailed);
}

TEST(KernelObjects, WaitForAllTakesNothingUntilAllAreThere) {
    const Owned first = create_event({}, false, true);
    const Owned second = create_semaphore({}, 0, 1);
    EXPECT_EQ(wait_all({first, second}, 1).outcome, WaitResult::kTimeout);
    EXPECT_EQ(wait_for(first, 0), WaitResult::kSignalled);

    std::thread giver([&] {
        release_semaphore(second, 1);
        set_event(first);
    });
    EXPECT_EQ(wait_all({first, second}).outcome, WaitResult::kSignalled);
    giver.join();
    EXPECT_EQ(wait_any({first, second}, 0).outcome, WaitResult::kTimeout);
    EXPECT_EQ(wait_all({first, first}, 0).outcome, WaitResult::kFailed);
}

// `one` waits for an event, `owner` for a mutex, and `either` for both. When the mutex is unlocked,
// perhaps only `either` wakes up, and then takes the event. The mutex is still free, so `owner`
// must be woken, too. In the same way, `one` must be woken for the event when `either` takes the
// mutex.
TEST(KernelObjects, NoSleeperIsForgotten) {
    const Owned a = create_event({}, false, false);
    const Owned b = create_event({}, false, false);
    const Owned mutex = create_mutex();
    for (int round = 0; round < 100; ++round) {
        wait_for(mutex);
        std::atomic<int> taken = 0;
        std::thread either([&] {
            if (wait_any({a, b, mutex}).index == 2) unlock_mutex(mutex);
            ++taken;
        });
        std::thread one([&] { wait_for(b), ++taken; });
        std::thread owner([&] { wait_for(mutex), unlock_mutex(mutex), ++taken; });
        if (round % 2) std::this_thread::yield();
        set_event(b);
        unlock_mutex(mutex);
        owner.join();
        // Wakes the threads that rightly still wait. Hangs if `one` was forgotten: `b` is set then,
        // and setting it again wakes nobody.
        while (taken < 3) set_event(a), set_event(b), std::this_thread::yield();
        one.join();
        either.join();
        reset_event(a);
        reset_event(b);
    }
}

TEST(KernelObjects, PulseWakesOnlyThoseWhoWait) {
    const Owned event = create_event({}, true, false);
    std::atomic<bool> gone = false;
    std::thread waiter([&] { wait_for(event), gone = true; });
    while (!gone) pulse_event(event), std::this_thread::yield();
    waiter.join();
    EXPECT_EQ(wait_for(event, 0), WaitResult::kTimeout);
}

TEST(KernelObjects, ThreadsCanBeWaitedForAndAbandonTheirMutexes) {
    const Owned mutex = create_mutex();
    const ObjectHandle thread = start_thread(
        [](void* given) -> uint32_t {
            const ObjectHandle mutex = *static_cast<const Owned*>(given);
            wait_for(mutex);
            wait_for(mutex);
            unlock_mutex(mutex);
            return 0;
        },
        const_cast<Owned*>(&mutex));
    EXPECT_EQ(wait_for(thread), WaitResult::kSignalled);
    EXPECT_TRUE(close_object(thread));
    EXPECT_FALSE(close_object(thread));
    EXPECT_EQ(wait_any({mutex}).outcome, WaitResult::kAbandoned);
}

TEST(KernelObjects, AWaitAlsoWatchesAWord) {
    const Owned event = create_event({}, false, false);
    std::atomic<uint32_t> word = 7;
    const WatchedWord watched{&word, 7};
    const ObjectHandle objects[] = {event};
    EXPECT_EQ(wait_for_objects(objects, false, 1, &watched).outcome, WaitResult::kTimeout);
    std::thread changer([&] { word = 8, futex_wake_all(word); });
    EXPECT_EQ(wait_for_objects(objects, false, kForever, &watched).outcome,
              WaitResult::kWordChanged);
    EXPECT_EQ(wait_for_objects({}, false, kForever, &watched).outcome, WaitResult::kWordChanged);
    changer.join();
}

}  // namespace
}  // namespace platform
