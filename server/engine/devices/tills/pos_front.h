// The recorder's tills: their text goes to the consoles and into the store of transactions, and
// their cameras record while a transaction lasts. Any thread may call.
#pragma once

#include <memory>
#include <mutex>
#include <vector>

#include "common/sync/worker.h"

namespace zn {

class DvrSvrCtx;
class TransactionStore;

class PosImpl {
 public:
    explicit PosImpl(DvrSvrCtx& context);
    ~PosImpl();

    // Follows the records of tills and formats. A till for which neither has changed goes on with
    // its transaction.
    void UpdateSetup();
    // For good. Before the scheduler stops.
    void Stop();

    // Null while the recorder has no till.
    std::shared_ptr<TransactionStore> store() const;
    // Recordings were overwritten: their transactions go too. Never waits.
    void POSTblDelete();

 private:
    class Terminal;

    void DeleteTooOld();

    DvrSvrCtx& context_;

    std::mutex setup_lock_;  // guards the two below; before lock_
    std::vector<std::unique_ptr<Terminal>> terminals_;
    std::u16string folder_;

    mutable std::mutex lock_;  // guards the pointer
    std::shared_ptr<TransactionStore> store_;

    Worker deleter_{2, Worker::kBelowNormal};
};

}  // namespace zn
