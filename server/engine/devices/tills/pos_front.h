// The recorder's tills: their text goes to the consoles and into the store of transactions, and
// their cameras record while a transaction lasts. Any thread may call.
#pragma once

#include <atomic>
#include <memory>
#include <mutex>
#include <set>
#include <string>
#include <vector>

#include "common/sync/worker.h"

namespace zn {

class DvrSvrCtx;
class TransactionStore;

class PosImpl {
 public:
    explicit PosImpl(DvrSvrCtx& context);
    ~PosImpl();

    // Applies the settings of the tills and of their receipt formats. A till for which neither has
    // changed goes on with its transaction, unless the receipts get another folder.
    void UpdateSetup();
    // Ends all tills for good. Call it before the scheduler stops.
    void Stop();

    // Null while the recorder has no till.
    std::shared_ptr<TransactionStore> store() const;
    // Deletes the transactions of recordings that were overwritten. Never waits.
    void POSTblDelete();

 private:
    class Terminal;

    std::shared_ptr<TransactionStore> receipts() const;  // even without a till
    void TakeAlong();
    void DeleteTooOld();

    DvrSvrCtx& context_;
    std::atomic<bool> has_tills_ = false;

    std::mutex setup_lock_;  // guards the two below; taken before lock_
    std::vector<std::unique_ptr<Terminal>> terminals_;
    // Where receipts are kept: on C: until the settings name another drive.
    std::u16string folder_ = u"C:\\POSDB";

    mutable std::mutex lock_;  // guards the two below
    std::shared_ptr<TransactionStore> store_;
    std::set<std::u16string> left_behind_;  // earlier folders, which may still hold receipts

    Worker deleter_{2, Worker::kBelowNormal};
};

}  // namespace zn
