// The lock of the suite's objects, without contention, compared with the standard library's.
#include "common/sync/cs.h"

#include <benchmark/benchmark.h>

namespace zn {
namespace {

template <class Lock>
void LockAndUnlock(benchmark::State& state) {
    Lock lock;
    for (auto _ : state) {
        lock.lock();
        benchmark::ClobberMemory();
        lock.unlock();
    }
}

BENCHMARK(LockAndUnlock<std::recursive_mutex>);
BENCHMARK(LockAndUnlock<Cs>);

}  // namespace
}  // namespace zn
