// An event to another program and back, compared with the same over a bare futex.
#include <benchmark/benchmark.h>
#include <sys/mman.h>

#include "platform/kernel/futex.h"
#include "platform/kernel/objects.h"
#include "platform/testing/test_aid.h"

namespace platform {
namespace {

void wait_for(ObjectHandle event) { wait_for_objects({&event, 1}, false, kForever); }

// give() sets a word to 1; take() waits for that, and sets it back to 0.
void give(FutexWord& word) {
    word = 1;
    futex_wake_all(word);
}
void take(FutexWord& word) {
    uint32_t given = 1;
    while (!word.compare_exchange_strong(given, 0)) {
        syscall(SYS_futex, &word, FUTEX_WAIT, 0, nullptr);
        given = 1;
    }
}

FutexWord* shared_words() {
    return static_cast<FutexWord*>(map_memory(create_memory(u"words", 8192)));
}

const zntest::Part event_echo("event_echo", [](zntest::Channel& parent) {
    const ObjectHandle there = create_event(u"there", false, false);
    const ObjectHandle back = create_event(u"back", false, false);
    parent.say("ready");
    for (;;) {
        wait_for(there);
        set_event(back);
    }
    return 0;
});

const zntest::Part futex_echo("futex_echo", [](zntest::Channel& parent) {
    FutexWord* const words = shared_words();
    parent.say("ready");
    for (;;) {
        take(words[0]);
        give(words[1024]);
    }
    return 0;
});

void EventToAnotherProgramAndBack(benchmark::State& state) {
    zntest::Process other("event_echo");
    other.hear();
    const ObjectHandle there = open_event(u"there");
    const ObjectHandle back = open_event(u"back");
    for (auto _ : state) {
        set_event(there);
        wait_for(back);
    }
}

void BareFutexToAnotherProgramAndBack(benchmark::State& state) {
    FutexWord* const words = shared_words();
    zntest::Process other("futex_echo");
    other.hear();
    for (auto _ : state) {
        give(words[0]);
        take(words[1024]);
    }
}

BENCHMARK(BareFutexToAnotherProgramAndBack)->UseRealTime();
BENCHMARK(EventToAnotherProgramAndBack)->UseRealTime();

}  // namespace
}  // namespace platform
