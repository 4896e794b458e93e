// Keeps the jobs and "baklist.xml" in step. An export is taken up as soon as its recorder is there
// to copy from, and leaves the file only when it leaves the jobs.
//
// Whoever orders one gets what the login in his order may copy. The console has one connection to a
// recorder, so orders with other logins wait until those of this one are done.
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
        ipkey recorder;  // with the address 0 while the host's name is not known
    };

    BakOrders(BakJobList& jobs, Background& background, Notices& notices)
        : jobs_(jobs), background_(background), notices_(notices) {}

    // Whenever something may have changed. Does not wait.
    void TakeJobsFromFile();
    // After each change of the jobs.
    void write_down();
    // For a timer: looks again, also for hosts that could not be found, and writes what could not
    // be written.
    void try_again();
    // An order with another login may have its turn. One whose login is refused again and again
    // fails; one whose recorder is away waits, however long.
    void on_login_failed(const ipkey& recorder, uint32_t result);
    // The recorder of this PC is there, perhaps at another port than its jobs say.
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
    std::set<Caller> failed_;          // until each has had its turn
    std::map<Caller, int> refusals_;   // of the login itself, in a row
    std::map<Caller, uint32_t> lost_;  // with the last refusal, until their orders are given up
    Jobs written_;                     // or about to be
    std::set<int64_t> done_;           // and perhaps still in the file
    bool is_behind_ = false;           // the file could not be written
};

}  // namespace zn
