// Long-lived jobs, such as the connections of a server, on a limited number of threads. Only
// programs outside the suite use them.
//
// Each worker thread serves its own jobs in turn, one short step each. All callbacks run outside
// the pool's lock; a job is only ever called by one thread at a time.
#pragma once

#include "common/types.h"

namespace zn {

enum JobMessage : int32_t {
    kJobBegin = 0,  // sent by jobpool_addjob, on the caller's thread; 0 refuses the job
    kJobStep = 1,   // 0 ends the job
    kJobEnd = 2,    // the job's last message, whatever ended it
};

struct JOBCTX {
    uint32_t size = sizeof(JOBCTX);
    Param first = -1, second = 0;  // free for the job's own use
    Param key1, key2;
};
using JobProc = int (*)(int32_t message, JOBCTX* job);

enum WorkerMessage : int32_t {
    kWorkerStart = 0,
    kWorkerEnd = 1,
    // Before each turn of the worker's jobs, and before jobpool_deletejob searches them. 0 skips
    // the turn or the search.
    kWorkerPass = 2,
};

struct WORKERCTX {
    uint32_t size;
    int32_t index;
    void* buffer;  // this worker's own; null when the pool has none
    Param user;
};
using WorkerProc = int (*)(int32_t message, WORKERCTX* worker);

struct JobPool;

// In mode 0 a new job goes to the worker with the fewest jobs; in all other modes a worker has one
// job at a time. Null when there are no workers or no memory. The pool does not run yet.
JobPool* jobpool_create(int workers, int mode, WorkerProc proc, int buffer_size, Param user);
// 1 when every thread could be started.
int jobpool_start(JobPool* pool);
// Waits for every worker; the jobs stay where they are.
void jobpool_stop(JobPool* pool);
// Ends all jobs.
void jobpool_destroy(JobPool* pool);

int jobpool_set_mode(JobPool* pool, int mode);
// Does nothing while the pool is stopped. Workers above the count finish the jobs that they have.
int jobpool_set_worker_count(JobPool* pool, int count);

int jobpool_addjob(JobPool* pool, JobProc proc, Param key1, Param key2);
// Ends the first job with these keys, but doesn't wait for that: the job may still run one step,
// and then gets kJobEnd on its worker's thread. Returns 1 even when there is no such job.
int jobpool_deletejob(JobPool* pool, Param key1, Param key2);
// Jobs that no worker has taken yet.
int jobpool_jobcount(JobPool* pool);

}  // namespace zn
