#include "programs/backup/frame/orders.h"

#include <algorithm>
#include <set>

#include "app/common/items/host_address.h"
#include "app/context/recorders/addresses.h"
#include "app/context/recorders/ctx_mgr.h"
#include "common/files/fs.h"
#include "gui/engine/loaders/loaders.h"
#include "services/storage/backup_list.h"
#include "services/storage/backup_list_lock.h"

namespace zn {
namespace {

using Order = BakOrders::Order;
using Listed = PKB_REMOTE_BACKUP_REQ;

bool is_impossible(const Listed& job) {
    return job.ipv4.empty() || job.ipv4 == u"0.0.0.0" || job.port == 0;
}

// The list is not held while names are looked up.
std::vector<Order> read_orders() {
    std::vector<Order> orders;
    edit_backup_list([&](const Listed& job) {
        if (is_impossible(job)) return ListedJob::kRemoved;
        orders.push_back({job, {}});
        return ListedJob::kKept;
    });
    for (Order& order : orders)
        order.recorder = {resolve_address(order.job.ipv4.c_str()), order.job.port};
    return orders;
}

// Those that are no longer in the file are left out. None when the file cannot be changed: they
// would be taken again and again.
std::vector<BakJob> take_out(std::vector<Order> wanted) {
    std::vector<BakJob> taken;
    const bool done = edit_backup_list([&](const Listed& job) {
        const auto found = std::ranges::find(wanted, job, &Order::job);
        if (found == wanted.end()) return ListedJob::kKept;
        taken.push_back(export_job(job, found->recorder));
        wanted.erase(found);
        return ListedJob::kRemoved;
    });
    return done ? taken : std::vector<BakJob>();
}

bool has_damaged_list() { return fs_is_exist((backup_list_path() + u".bad").c_str()); }

}  // namespace

void BakOrders::TakeJobsFromFile() {
    if (std::exchange(looks_, true)) {
        look_again_ = true;
        return;
    }
    background_.Do([this] {
        return [this, orders = read_orders()] {
            looks_ = false;
            sort_out(orders);
            if (std::exchange(look_again_, false)) TakeJobsFromFile();
        };
    });
}

void BakOrders::sort_out(const std::vector<Order>& orders) {
    CtxMgr* const manager = GetCtxMgr();
    if (!manager) return;
    std::vector<Order> ready;
    std::set<ipkey> called{local_recorder_key()};  // which is called at the start, and for ever
    has_unknown_hosts_ = false;
    for (const Order& order : orders) {
        const auto& [job, recorder] = order;
        if (!recorder.address()) {
            has_unknown_hosts_ = true;
        } else if (manager->GetMdProc(recorder, kProcBackup)) {
            ready.push_back(order);
        } else if (!manager->GetCtx(recorder) && called.insert(recorder).second) {
            manager->ConnectDvrSvr(dotted_address(recorder.address()).c_str(), job.port,
                                   job.id.c_str(), job.pwd.c_str(), job.svrname.c_str());
        }
    }
    if (!ready.empty()) take(ready);
}

void BakOrders::take(const std::vector<Order>& orders) {
    background_.Do([this, orders] {
        const bool was_damaged = has_damaged_list();
        const std::vector<BakJob> taken = take_out(orders);
        return [this, taken, damaged = !was_damaged && has_damaged_list()] {
            for (const BakJob& job : taken) jobs_.Add(job);
            if (damaged) notices_.Tell(LoadStringW(u"IDS_BAK_LIST_DAMAGED"));
        };
    });
}

void BakOrders::give_back() {
    for (const BakJob& job : jobs_.jobs()) {
        if (!job.is_scheduled()) add_to_backup_list(job);
    }
}

void BakOrders::try_again() {
    if (has_unknown_hosts_) TakeJobsFromFile();
}

void BakOrders::update_login(const ipkey& old_key, const ipkey& key,
                             const std::u16string& password) {
    jobs_.UpdateLogin(old_key, [&](BakJob& job) {
        job.recorder = key;
        job.port = key.port();
        job.pwd = password;
    });
    background_.Do([old_key, key, password]() -> Background::Then {
        std::set<std::u16string> names;
        for (const Order& order : read_orders()) {
            if (order.recorder == old_key) names.insert(order.job.ipv4);
        }
        edit_backup_list([&](Listed& job) {
            if (!names.contains(job.ipv4) || job.port != old_key.port()) return ListedJob::kKept;
            job.port = key.port();
            job.pwd = password;
            return ListedJob::kChanged;
        });
        return {};
    });
}

}  // namespace zn
