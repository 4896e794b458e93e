#include "common/sync/job_pool.h"

#include <algorithm>
#include <chrono>
#include <condition_variable>
#include <list>
#include <memory>
#include <mutex>
#include <new>
#include <vector>

#include "common/sync/threads.h"

namespace zn {
namespace {

struct Job {
    JobProc proc;
    JOBCTX context;
    bool removed = false;

    int call(JobMessage message) {
        context.size = sizeof context;
        return proc(message, &context);
    }
};

// Only a worker itself changes its list; others read it and mark its jobs.
using Jobs = std::list<Job>;

struct Worker {
    JobPool* pool;
    int index;
    std::unique_ptr<char[]> buffer = {};
    Jobs jobs = {};
    Handle thread = 0;
    bool ended = false;  // its thread has ended, because the pool needs fewer workers
};

}  // namespace

struct JobPool {
    WorkerProc proc;
    Param user;

    std::mutex lock;  // guards all below except Worker::thread, which only the pool's owner uses
    std::condition_variable stopping;
    bool stopped = true;
    int mode;
    int active;
    Jobs pending;
    std::vector<Worker> workers;
};

namespace {

int call(Worker& worker, WorkerMessage message) {
    const JobPool& pool = *worker.pool;
    if (!pool.proc) return 1;
    WORKERCTX context{sizeof context, worker.index, worker.buffer.get(), pool.user};
    return pool.proc(message, &context);
}

// False when the pool stops.
bool pause(JobPool& pool, int ms) {
    std::unique_lock guard(pool.lock);
    return !pool.stopping.wait_for(guard, std::chrono::milliseconds(ms),
                                   [&] { return pool.stopped; });
}

// The active worker with the fewest jobs, the first one among equals. The caller holds the lock.
int least_loaded(const JobPool& pool) {
    const auto end = pool.workers.begin() + pool.active;
    const auto least = std::ranges::min_element(
        pool.workers.begin(), end, {}, [](const Worker& worker) { return worker.jobs.size(); });
    return least->index;
}

// Takes one new job at most, so that the other workers get some. False when this worker is to end.
bool take_job(Worker& worker) {
    JobPool& pool = *worker.pool;
    std::lock_guard guard(pool.lock);
    if (pool.stopped) return false;
    if (worker.index >= pool.active) {
        worker.ended = worker.jobs.empty();
        return !worker.ended;
    }
    const bool wants =
        worker.jobs.empty() || (pool.mode == 0 && least_loaded(pool) == worker.index);
    if (wants && !pool.pending.empty()) {
        worker.jobs.splice(worker.jobs.end(), pool.pending, pool.pending.begin());
    }
    return true;
}

bool is_removed(JobPool& pool, const Job& job) {
    std::lock_guard guard(pool.lock);
    return job.removed;
}

void serve_jobs(Worker& worker) {
    JobPool& pool = *worker.pool;
    for (auto job = worker.jobs.begin(); job != worker.jobs.end();) {
        const bool goes_on =
            !is_removed(pool, *job) && job->call(kJobStep) && !is_removed(pool, *job);
        const auto served = job++;
        if (!goes_on) {
            served->call(kJobEnd);
            std::lock_guard guard(pool.lock);
            worker.jobs.erase(served);
        }
        if (!pause(pool, 1)) return;
    }
}

uint32_t work(void* argument) {
    Worker& worker = *static_cast<Worker*>(argument);
    call(worker, kWorkerStart);
    while (take_job(worker)) {
        if (worker.jobs.empty()) {
            pause(*worker.pool, 200);
        } else if (call(worker, kWorkerPass)) {
            serve_jobs(worker);
        } else {
            pause(*worker.pool, 1);
        }
    }
    call(worker, kWorkerEnd);
    return 0;
}

// Waits for the thread of a worker that was told to end.
void join(Worker& worker) {
    thr_wait_close(worker.thread);
    worker.thread = 0;
    worker.ended = false;
}

bool mark_first(Jobs& jobs, Param key1, Param key2) {
    const auto found = std::ranges::find_if(
        jobs, [&](const Job& job) { return job.context.key1 == key1 && job.context.key2 == key2; });
    if (found == jobs.end()) return false;
    found->removed = true;
    return true;
}

}  // namespace

JobPool* jobpool_create(int workers, int mode, WorkerProc proc, int buffer_size, Param user) {
    if (workers <= 0) return nullptr;
    try {
        auto pool = std::make_unique<JobPool>();
        pool->proc = proc;
        pool->user = user;
        pool->mode = mode;
        pool->active = workers;
        for (int i = 0; i < workers; ++i) {
            Worker& worker = pool->workers.emplace_back(Worker{pool.get(), i});
            if (buffer_size > 0) worker.buffer = std::make_unique<char[]>(buffer_size);
        }
        return pool.release();
    } catch (const std::bad_alloc&) {
        return nullptr;
    }
}

int jobpool_start(JobPool* pool) {
    int all_started = 1;
    std::unique_lock guard(pool->lock);
    pool->stopped = false;
    for (Worker& worker : pool->workers) {
        if (worker.ended) {
            guard.unlock();
            join(worker);
            guard.lock();
        }
        const bool needed = worker.index < pool->active || !worker.jobs.empty();
        if (worker.thread || !needed) continue;
        worker.thread = thr_create(work, &worker);
        if (!worker.thread) all_started = 0;
    }
    return all_started;
}

void jobpool_stop(JobPool* pool) {
    {
        std::lock_guard guard(pool->lock);
        pool->stopped = true;
    }
    pool->stopping.notify_all();
    for (Worker& worker : pool->workers) {
        if (worker.thread) join(worker);
    }
}

void jobpool_destroy(JobPool* pool) {
    if (!pool) return;
    jobpool_stop(pool);
    for (Worker& worker : pool->workers) {
        for (Job& job : worker.jobs) job.call(kJobEnd);
    }
    for (Job& job : pool->pending) job.call(kJobEnd);
    delete pool;
}

int jobpool_set_mode(JobPool* pool, int mode) {
    std::lock_guard guard(pool->lock);
    pool->mode = mode;
    return 1;
}

int jobpool_set_worker_count(JobPool* pool, int count) {
    {
        std::lock_guard guard(pool->lock);
        count = std::clamp<int>(count, 1, pool->workers.size());
        if (pool->stopped || count == pool->active) return 1;
        pool->active = count;
    }
    return jobpool_start(pool);
}

int jobpool_addjob(JobPool* pool, JobProc proc, Param key1, Param key2) {
    if (!pool || !proc) return 0;
    try {
        Jobs made;
        Job& job = made.emplace_back(Job{proc, {.key1 = key1, .key2 = key2}});
        if (!job.call(kJobBegin)) return 0;
        std::lock_guard guard(pool->lock);
        pool->pending.splice(pool->pending.end(), made);
        return 1;
    } catch (const std::bad_alloc&) {
        return 0;
    }
}

int jobpool_deletejob(JobPool* pool, Param key1, Param key2) {
    if (!pool) return 0;
    // Searches the queue first, because a job may meanwhile go from the queue to a worker, but
    // never back.
    {
        std::lock_guard guard(pool->lock);
        if (mark_first(pool->pending, key1, key2)) return 1;
    }
    for (Worker& worker : pool->workers) {
        {
            std::lock_guard guard(pool->lock);
            if (worker.jobs.empty()) continue;
        }
        if (!call(worker, kWorkerPass)) continue;
        std::lock_guard guard(pool->lock);
        if (mark_first(worker.jobs, key1, key2)) return 1;
    }
    return 1;
}

int jobpool_jobcount(JobPool* pool) {
    if (!pool) return 0;
    std::lock_guard guard(pool->lock);
    return pool->pending.size();
}

}  // namespace zn
