// Takes the exports out of "baklist.xml", each as soon as its recorder is there to copy from. Until
// then they stay in the file, also when the console ends.
#pragma once

#include "programs/backup/jobs/bak_job_list.h"
#include "programs/backup/running/background.h"
#include "programs/backup/running/notices.h"

namespace zn {

class BakOrders {
 public:
    struct Order {
        PKB_REMOTE_BACKUP_REQ job;
        ipkey recorder;  // with the address 0 while the host's name is not known
    };

    BakOrders(BakJobList& jobs, Background& background, Notices& notices)
        : jobs_(jobs), background_(background), notices_(notices) {}

    // Whenever something may have changed. Does not wait.
    void TakeJobsFromFile();
    // Before a new version takes this program's place: it makes all exports that are not done.
    void give_back();
    // For a timer: names of hosts that could not be found are looked up again.
    void try_again();
    // The recorder has a new port or password. Its jobs, here and in the file, get them.
    void update_login(const ipkey& old_key, const ipkey& key, const std::u16string& password);

 private:
    void sort_out(const std::vector<Order>& orders);
    void take(const std::vector<Order>& orders);

    BakJobList& jobs_;
    Background& background_;
    Notices& notices_;
    bool looks_ = false, look_again_ = false;
    bool has_unknown_hosts_ = false;
};

}  // namespace zn
