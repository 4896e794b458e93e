// Keeps the jobs and "baklist.xml" in step. An order in the file becomes a job as soon as its
// recorder can be copied from, and leaves the file only when its job leaves the list. Orders that
// name no recorder are removed at once.
//
// A backup contains only what the login in its order may copy. The console has one connection to
// each recorder, so orders with another login wait until those with the present one are done.
#pragma once

#include <map>
#include <set>

#include "app/context/consoles/logins.h"
#include "programs/backup/jobs/bak_job_list.h"
#include "programs/backup/running/background.h"
#include "programs/backup/running/notices.h"

namespace zn {

class BakOrders {
 public:
    struct Order {
        ListedBackup job;
        ipkey recorder;  // has the address 0 while the host's name can't be resolved
    };

    BakOrders(BakJobList& jobs, Background& background, Notices& notices)
        : jobs_(jobs), background_(background), notices_(notices) {}

    // Call this whenever the file or a connection may have changed. Doesn't wait.
    void TakeJobsFromFile();
    // Writes the jobs into the file. Call this after each change of the jobs.
    void write_down();
    // For a timer: looks again, also for hosts that could not be found, and writes what could not
    // be written.
    void try_again();
    // Gives orders with another login their turn. An order whose login is refused again and again
    // fails; an order whose recorder is away waits, however long.
    void on_login_failed(const ipkey& recorder, uint32_t result);
    // This PC's recorder is connected. Its jobs get its port, which may be another one by now.
    void follow_local_recorder(const ipkey& key);
    // The recorder has a new port or password. Its jobs, here and in the file, get the port, and
    // those with the old login the password.
    void update_login(const ipkey& old_key, const Login& old_login, const ipkey& key,
                      const std::u16string& password);

 private:
    using Jobs = std::map<int64_t, ListedBackup>;                      // by their numbers
    using Caller = std::tuple<ipkey, std::u16string, std::u16string>;  // recorder, user, password

    void sort_out(const std::vector<Order>& orders);
    void give_up(const Order& order, uint32_t refusal);
    void call(const Order& order);
    static Caller caller_of(const Order& order) {
        return {order.recorder, order.job.id, order.job.pwd};
    }

    BakJobList& jobs_;
    Background& background_;
    Notices& notices_;
    bool looks_ = false, look_again_ = false;
    std::map<ipkey, Caller> called_;
    std::set<Caller> failed_;          // not called again until all others have had their turn
    std::map<Caller, int> refusals_;   // how often in a row the login itself was refused
    std::map<Caller, uint32_t> lost_;  // refused too often, and why; their orders are given up next
    Jobs written_;                     // what is in the file, or about to be
    std::set<int64_t> done_;           // jobs that are done, but perhaps still in the file
    bool is_behind_ = false;           // the file could not be written
};

}  // namespace zn
