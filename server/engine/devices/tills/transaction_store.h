// The receipts of all tills, in an SQLite database. Every line is on the disk before the next is
// read. Any thread may call, and a search does not hold up a till.
#pragma once

#include <memory>
#include <mutex>
#include <optional>

#include "services/packets/device_bodies.h"

namespace zn {

class ServerLog;

class TransactionStore {
 public:
    static constexpr int kMostRows = 1000;  // of one answer

    // Add makes the folder and the file when they are missing.
    TransactionStore(ServerLog& log, std::u16string folder);
    ~TransactionStore();

    // Adds a line, whose `note` is its whole text, and adds or updates its transaction. A line
    // without a quantity is no item: only a search in all fields finds it.
    void Add(const PosTransaction& transaction, const PosReceiptLine& line);
    // Deletes receipts of one camera. `camera` counts from 1, as in PosTransaction.
    void POSTrsTblDelete(int camera, utime from, utime to);
    // Moves to this store all receipts that another one has kept in `folder`, and deletes that
    // folder if nothing else is in it. When one of the two stores cannot be read or written,
    // everything stays where it is, and the result is false.
    bool TakeFrom(const std::u16string& folder);

    // Returns the oldest first, or nullopt for an unknown field or a database that cannot be read.
    std::optional<PKB_POS_TRS_RSP> POSTrsTblSearch(const PKB_POS_TRS_REQ& request);
    // The items of a transaction, if its camera has a bit in `cameras`.
    std::optional<PKB_POS_TRS_ITEM_RSP> POSTrsItemSearch(uint64_t key, uint32_t cameras);

 private:
    class Database;
    template <class Work>
    void Write(Work work);
    void SetAside();
    std::u16string file() const { return folder_ + u"\\receipts.db"; }
    bool exists() const;

    ServerLog& log_;
    const std::u16string folder_;
    std::mutex lock_;  // guards the two below
    std::unique_ptr<Database> writer_;
    bool failing_ = false;
    // Whether TakeFrom has logged its failure; only for the one thread that calls it.
    bool leaves_some_ = false;
};

}  // namespace zn
