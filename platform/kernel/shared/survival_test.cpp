// Programs are killed or stopped at any point, while others go on using kernel objects with the
// same names.
#include <gtest/gtest.h>

#include <atomic>
#include <memory>
#include <random>
#include <string>
#include <vector>

#include "platform/kernel/objects.h"
#include "platform/testing/eventually.h"
#include "platform/testing/test_aid.h"

namespace platform {
namespace {

constexpr int kNames = 3;

std::u16string name(const char16_t* kind, unsigned number) {
    return kind + std::u16string(1, u'0' + number % kNames);
}

WaitResult::Outcome wait_for(ObjectHandle object, uint32_t milliseconds) {
    return wait_for_objects({&object, 1}, false, milliseconds).outcome;
}

constexpr int kPrograms = 4;

// What the programs tell the test.
struct Report {
    std::atomic<int> complaint;  // the line where something was wrong
    std::atomic<uint32_t> rounds[kPrograms];
};

Report& report() {
    static void* const view = map_memory(create_memory(u"report", sizeof(Report)));
    return *static_cast<Report*>(view);
}

#define COMPLAIN_UNLESS(condition) \
    if (!(condition)) report().complaint = __LINE__

// Two numbers that are equal whenever nobody holds the mutex, unless its last owner was killed.
struct Guarded {
    std::atomic<int> first, second;
};

void use_guarded_memory(unsigned number) {
    const ObjectHandle memory = create_memory(name(u"memory", number), sizeof(Guarded));
    const ObjectHandle mutex = create_mutex(name(u"mutex", number));
    const ObjectHandle again = open_memory(name(u"memory", number));
    auto* const guarded = static_cast<Guarded*>(map_memory(memory));
    COMPLAIN_UNLESS(guarded && mutex);
    // A name has one object only.
    COMPLAIN_UNLESS(map_memory(again) == guarded);

    const WaitResult::Outcome outcome = wait_for(mutex, kForever);
    if (outcome == WaitResult::kAbandoned) guarded->first = guarded->second.load();
    COMPLAIN_UNLESS(guarded->first == guarded->second);
    ++guarded->first;
    ++guarded->second;
    unlock_mutex(mutex);

    unmap_memory(guarded);
    unmap_memory(guarded);
    for (const ObjectHandle handle : {memory, mutex, again}) close_object(handle);
}

void use_signals(unsigned number) {
    const ObjectHandle event = create_event(name(u"event", number), false, true);
    const ObjectHandle semaphore = create_semaphore(name(u"semaphore", number), 1, 3);
    const ObjectHandle mutex = create_mutex(name(u"signal", number));
    const ObjectHandle all[] = {event, semaphore, mutex};
    const WaitResult any = wait_for_objects(all, false, 1);
    COMPLAIN_UNLESS(any.outcome != WaitResult::kFailed);
    set_event(event);
    release_semaphore(semaphore, 1);
    if (any.index == 2) unlock_mutex(mutex);
    for (const ObjectHandle handle : all) close_object(handle);
}

const zntest::Part busy("busy_with_objects", [](zntest::Channel&) {
    std::atomic<uint32_t>& rounds = report().rounds[std::stoi(zntest::part_arguments()[0])];
    std::minstd_rand random(std::random_device{}());
    for (;; ++rounds) {
        use_guarded_memory(random());
        use_signals(random());
    }
    return 0;
});

void expect_progress(int program) {
    const uint32_t before = report().rounds[program];
    EXPECT_TRUE(zntest::eventually([&] { return report().rounds[program] > before + 2; }))
        << "a program hangs";
}

TEST(KernelObjects, SurviveProgramsThatDieOrStandStill) {
    report().complaint = 0;
    std::minstd_rand random(std::random_device{}());
    std::vector<std::unique_ptr<zntest::Process>> programs(kPrograms);
    for (int round = 0; round < 40 && !testing::Test::HasFailure(); ++round) {
        const int i = random() % kPrograms;
        if (!programs[i]) {
            programs[i] = std::make_unique<zntest::Process>("busy_with_objects",
                                                            std::vector{std::to_string(i)});
        }
        expect_progress(i);
        programs[i]->stop();
        // The stopped program may own a mutex, but it must not keep others from any name.
        for (int number = 0; number < kNames; ++number) {
            const ObjectHandle event = create_event(name(u"event", number), false, false);
            const ObjectHandle fresh = create_mutex(name(u"fresh", number));
            EXPECT_TRUE(event && fresh);
            close_object(event);
            close_object(fresh);
        }
        if (random() % 2) {
            programs[i].reset();
        } else {
            programs[i]->resume();
        }
        ASSERT_EQ(report().complaint, 0) << "line";
    }
    programs.clear();
    for (int number = 0; number < kNames; ++number) {
        for (const char16_t* kind : {u"memory", u"mutex", u"event", u"semaphore", u"fresh"}) {
            const ObjectHandle free = create_mutex(name(kind, number));
            EXPECT_EQ(wait_for(free, 0), WaitResult::kSignalled);
            close_object(free);
        }
    }
}

}  // namespace
}  // namespace platform
