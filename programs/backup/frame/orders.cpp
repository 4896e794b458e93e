#include "programs/backup/frame/orders.h"

#include <algorithm>
#include <set>

#include "app/common/items/host_address.h"
#include "app/context/recorders/addresses.h"
#include "app/context/recorders/ctx_mgr.h"
#include "common/files/fs.h"
#include "gui/engine/loaders/loaders.h"
#include "programs/backup/running/runner.h"
#include "services/identity/messages.h"
#include "services/storage/backup_list.h"
#include "services/storage/backup_list_lock.h"

namespace zn {
namespace {

using Order = BakOrders::Order;

constexpr int kMostRefusals = 3;

// Whether the recorder refuses the user or his password. Other refusals may end by themselves, such
// as kResultOutsideHours (he may not log in at this hour) and kResultTooManyConnections.
bool is_about_login(uint32_t result) {
    return result == kResultUnknownUser || result == kResultWrongPassword ||
           result == kResultUserDisabled || result == kResultOutsideTerm ||
           result == kResultPasswordExpired;
}

bool is_impossible(const ListedBackup& job) {
    return job.ipv4.empty() || job.ipv4 == u"0.0.0.0" || job.port == 0;
}

// Whether the job copies from this PC's recorder. The job's port doesn't count: the recorder may
// have another one since the job was ordered, and another program may have the old one.
bool is_of_this_pc(const ListedBackup& job) {
    return job.ipv4 == dotted_address(kLocalAddress) && job.svrname == kLocalRecorderName;
}

// Looks host names up only after the list is free for other programs again. Returns nothing when
// the list can't be saved: jobs that have no number there would be taken up again and again.
std::vector<Order> read_orders() {
    std::vector<Order> orders;
    const bool done = edit_backup_list([&](ListedBackup& job) {
        if (is_impossible(job)) return ListedJob::kRemoved;
        const bool is_new = job.number == 0;
        if (is_new) job.number = new_job_number();
        orders.push_back({job, {}});
        return is_new ? ListedJob::kChanged : ListedJob::kKept;
    });
    if (!done) return {};
    for (Order& order : orders) {
        order.recorder = is_of_this_pc(order.job)
                             ? local_recorder_key()
                             : ipkey(resolve_address(order.job.ipv4.c_str()), order.job.port);
    }
    return orders;
}

bool write_jobs(std::map<int64_t, ListedBackup> jobs, const std::set<int64_t>& done) {
    const bool edited = edit_backup_list([&](ListedBackup& listed) {
        if (done.contains(listed.number)) return ListedJob::kRemoved;
        const auto job = jobs.extract(listed.number);
        if (!job) return ListedJob::kKept;
        const ListedBackup before = listed;
        listed.begun = job.mapped().begun;
        listed.backupsize = job.mapped().backupsize;
        listed.folder = job.mapped().folder;
        listed.failure = job.mapped().failure;
        listed.remark = job.mapped().remark;
        return listed == before ? ListedJob::kKept : ListedJob::kChanged;
    });
    return edited && std::ranges::all_of(jobs, [](const auto& missing) {
               return add_to_backup_list(missing.second);
           });
}

bool has_damaged_list() { return fs_is_exist((backup_list_path() + u".bad").c_str()); }

}  // namespace

void BakOrders::TakeJobsFromFile() {
    if (std::exchange(looks_, true)) {
        look_again_ = true;
        return;
    }
    background_.Do([this] {
        const bool was_damaged = has_damaged_list();
        const std::vector<Order> orders = read_orders();
        return [this, orders, damaged = !was_damaged && has_damaged_list()] {
            looks_ = false;
            if (damaged) notices_.Tell(LoadStringW(u"IDS_BAK_LIST_DAMAGED"));
            sort_out(orders);
            if (std::exchange(look_again_, false)) TakeJobsFromFile();
        };
    });
}

void BakOrders::sort_out(const std::vector<Order>& orders) {
    CtxMgr* const manager = GetCtxMgr();
    if (!manager) return;
    std::set<ipkey> in_use;
    for (const BakJob& job : jobs_.jobs()) {
        if (is_logged_in_for(job, job.recorder)) in_use.insert(job.recorder);
    }
    for (const Order& order : orders) {
        if (!done_.contains(order.job.number) && is_logged_in_for(order.job, order.recorder))
            in_use.insert(order.recorder);
    }
    std::set<ipkey> called;
    for (const Order& order : orders) {
        const auto& [job, recorder] = order;
        if (done_.contains(job.number) || !recorder.address()) continue;
        // This PC's recorder needs no call: the console connects to it at its start, and again
        // whenever it is lost.
        const bool may_call =
            !is_of_this_pc(job) && recorder != local_recorder_key() && !in_use.contains(recorder);
        if (is_logged_in_for(job, recorder)) {
            refusals_.erase(caller_of(order));
            if (manager->GetMdProc(recorder, kProcBackup) && !written_.contains(job.number))
                jobs_.Add(export_job(job, recorder));
        } else if (const auto lost = lost_.find(caller_of(order)); lost != lost_.end()) {
            give_up(order, lost->second);
        } else if (may_call && !failed_.contains(caller_of(order)) &&
                   called.insert(recorder).second) {
            call(order);
        }
    }
    if (called.empty()) failed_.clear();
    // The orders with these logins have just been given up. When a new order has such a login, the
    // login is tried again, because it may work by then.
    lost_.clear();
}

// Makes a job of an order whose login is refused. When its turn comes, it fails, and the user is
// told why.
void BakOrders::give_up(const Order& order, uint32_t refusal) {
    const auto& [job, recorder] = order;
    if (!written_.contains(job.number)) jobs_.Add(export_job(job, recorder));
    jobs_.UpdateLogin(recorder, [&](BakJob& taken) {
        if (taken.number == job.number) taken.refusal = refusal;
    });
}

void BakOrders::call(const Order& order) {
    const auto& [job, recorder] = order;
    // An order that is done may have left a connection to this recorder, with another login.
    GetCtxMgr()->RemCtx(recorder);
    called_[recorder] = caller_of(order);
    GetCtxMgr()->ConnectDvrSvr(dotted_address(recorder.address()).c_str(), job.port, job.id.c_str(),
                               job.pwd.c_str(), job.svrname.c_str());
}

void BakOrders::on_login_failed(const ipkey& recorder, uint32_t result) {
    const auto caller = called_.extract(recorder);
    if (!caller) return;
    failed_.insert(caller.mapped());
    if (is_about_login(result) && ++refusals_[caller.mapped()] >= kMostRefusals) {
        refusals_.erase(caller.mapped());
        lost_[caller.mapped()] = result;
    }
    TakeJobsFromFile();
}

void BakOrders::follow_local_recorder(const ipkey& key) {
    std::set<ipkey> before;
    for (const BakJob& job : jobs_.jobs()) {
        if (is_of_this_pc(job)) before.insert(job.recorder);
    }
    for (const ipkey& old_key : before) {
        jobs_.UpdateLogin(old_key, [&](BakJob& job) {
            if (!is_of_this_pc(job)) return;
            job.recorder = key;
            job.port = key.port();
        });
    }
}

void BakOrders::write_down() {
    Jobs jobs;
    for (const BakJob& job : jobs_.jobs()) {
        if (job.number) jobs.emplace(job.number, job);
    }
    if (jobs == written_ && !std::exchange(is_behind_, false)) return;
    for (const auto& [number, job] : std::exchange(written_, jobs)) {
        if (!jobs.contains(number)) done_.insert(number);
    }
    background_.Do([this, jobs, done = done_] {
        return [this, done, written = write_jobs(jobs, done)] {
            if (!written) return void(is_behind_ = true);
            for (const int64_t number : done) done_.erase(number);
        };
    });
}

void BakOrders::try_again() {
    TakeJobsFromFile();
    if (is_behind_) write_down();
}

void BakOrders::update_login(const ipkey& old_key, const Login& old_login, const ipkey& key,
                             const std::u16string& password) {
    const auto update = [=](ListedBackup& job) {
        job.port = key.port();
        if (job.id == old_login.id && job.pwd == old_login.password) job.pwd = password;
    };
    jobs_.UpdateLogin(old_key, [&](BakJob& job) {
        job.recorder = key;
        update(job);
    });
    background_.Do([old_key, update]() -> Background::Then {
        std::set<std::u16string> names;
        for (const Order& order : read_orders()) {
            if (order.recorder == old_key) names.insert(order.job.ipv4);
        }
        edit_backup_list([&](ListedBackup& job) {
            if (!names.contains(job.ipv4) || job.port != old_key.port()) return ListedJob::kKept;
            update(job);
            return ListedJob::kChanged;
        });
        return {};
    });
}

}  // namespace zn
