#include "common/sync/job_pool.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <atomic>
#include <map>
#include <mutex>
#include <thread>

namespace zn {
namespace {

using testing::Each;
using testing::Pair;

// What the jobs of one test do and have done. `key1` of each job is the diary's address.
struct Diary {
    std::atomic<int> begun = 0, steps = 0, ended = 0;
    std::atomic<bool> refuse = false, finish = false;
    std::mutex lock;
    std::map<std::thread::id, int> jobs_by_thread;
};

int job(int32_t message, JOBCTX* context) {
    Diary& diary = *reinterpret_cast<Diary*>(context->key1);
    EXPECT_EQ(context->size, sizeof *context);
    switch (message) {
        case kJobBegin:
            ++diary.begun;
            return !diary.refuse;
        case kJobStep: {
            ++diary.steps;
            std::lock_guard guard(diary.lock);
            if (context->second++ == 0) ++diary.jobs_by_thread[std::this_thread::get_id()];
            return !diary.finish;
        }
        default:
            ++diary.ended;
            return 0;
    }
}

void wait_until(auto condition) {
    while (!condition()) std::this_thread::yield();
}

class JobPoolTest : public testing::Test {
 protected:
    void make(int workers, int mode, WorkerProc proc = nullptr) {
        pool = jobpool_create(workers, mode, proc, 16, 0);
    }
    void add(int count) {
        for (int i = 0; i < count; ++i) EXPECT_EQ(jobpool_addjob(pool, job, key, i), 1);
    }
    ~JobPoolTest() override { jobpool_destroy(pool); }

    Diary diary;
    const Param key = reinterpret_cast<Param>(&diary);
    JobPool* pool = nullptr;
};

TEST_F(JobPoolTest, SpreadsItsJobsEvenly) {
    make(4, 0);
    jobpool_start(pool);
    add(8);
    wait_until([&] { return jobpool_jobcount(pool) == 0; });
    const int steps = diary.steps;
    wait_until([&] { return diary.steps > steps + 100; });
    jobpool_stop(pool);
    EXPECT_EQ(diary.jobs_by_thread.size(), 4u);
    EXPECT_THAT(diary.jobs_by_thread, Each(Pair(testing::_, 2)));
    EXPECT_EQ(diary.ended, 0);
}

TEST_F(JobPoolTest, GivesOneJobToAWorkerInOtherModes) {
    make(2, 1);
    add(5);
    jobpool_start(pool);
    wait_until([&] { return jobpool_jobcount(pool) == 3; });
    const int steps = diary.steps;
    wait_until([&] { return diary.steps > steps + 20; });
    EXPECT_EQ(jobpool_jobcount(pool), 3);
    diary.finish = true;
    wait_until([&] { return diary.ended == 5; });
}

TEST_F(JobPoolTest, EndsJobsThatAreRemovedWhereverTheyAre) {
    make(1, 1);
    add(2);
    jobpool_start(pool);
    wait_until([&] { return diary.steps > 0; });
    EXPECT_EQ(jobpool_deletejob(pool, key, 7), 1);
    EXPECT_EQ(jobpool_deletejob(pool, key, 1), 1);  // still in the queue
    EXPECT_EQ(jobpool_deletejob(pool, key, 0), 1);  // at its worker
    wait_until([&] { return diary.ended == 2; });
    EXPECT_EQ(diary.jobs_by_thread.begin()->second, 1) << "the second one ran";
}

TEST_F(JobPoolTest, RefusedJobsAreNeverQueued) {
    make(1, 0);
    diary.refuse = true;
    EXPECT_EQ(jobpool_addjob(pool, job, key, 0), 0);
    EXPECT_EQ(jobpool_addjob(pool, nullptr, key, 0), 0);
    EXPECT_EQ(jobpool_jobcount(pool), 0);
    EXPECT_EQ(diary.ended, 0);
}

TEST_F(JobPoolTest, SurplusWorkersFinishWhatTheyHave) {
    make(3, 0);
    EXPECT_EQ(jobpool_set_worker_count(pool, 1), 1);  // changes nothing while the pool is stopped
    add(3);
    jobpool_start(pool);
    wait_until([&] { return jobpool_jobcount(pool) == 0; });
    EXPECT_EQ(jobpool_set_worker_count(pool, 1), 1);
    jobpool_stop(pool);
    jobpool_start(pool);
    const int steps = diary.steps;
    wait_until([&] { return diary.steps > steps + 20; });
    diary.finish = true;
    wait_until([&] { return diary.ended == 3; });
    diary.finish = false;
    EXPECT_EQ(jobpool_set_worker_count(pool, 99), 1);
    add(3);
    wait_until([&] { return jobpool_jobcount(pool) == 0; });
}

TEST_F(JobPoolTest, WorkersReportTheirStartTurnsAndEnd) {
    static std::atomic<int> started, ended, passes;
    started = ended = passes = 0;
    make(2, 0, [](int32_t message, WORKERCTX* worker) {
        EXPECT_TRUE(worker->buffer);
        if (message == kWorkerStart) ++started;
        if (message == kWorkerEnd) ++ended;
        return message == kWorkerPass ? ++passes > 3 : 0;
    });
    add(1);
    jobpool_start(pool);
    wait_until([&] { return diary.steps > 0; });
    EXPECT_GT(passes, 3);
    jobpool_stop(pool);
    EXPECT_EQ(started, 2);
    EXPECT_EQ(ended, 2);
}

}  // namespace
}  // namespace zn
