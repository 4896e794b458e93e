// Limits how many passwords other PCs may try for a user. Somebody who guesses can have any number
// of addresses, so all PCs together may be wrong a hundred times, and then once a minute.
//
// So that strangers cannot lock the user out, each PC from which he has logged in before has a
// hundred tries of its own. These PCs are kept in a file, because the recorder may restart while
// somebody guesses.
#pragma once

#include <cstdint>
#include <deque>
#include <map>
#include <mutex>
#include <string>
#include <utility>

#include "common/sync/worker.h"

namespace zn {

// Any thread may call; none waits for the file.
class Guesses {
 public:
    explicit Guesses(std::u16string file);
    ~Guesses();

    // kTooManyNow refuses the try like kTooMany, and asks the caller to log the guessing. A PC gets
    // it at most once a day for the same user.
    enum class Answer { kMayTry, kTooMany, kTooManyNow };
    // Call it only for a user who exists. The try counts as wrong until Accept is called.
    Answer Try(const std::u16string& user, const std::u16string& password, uint32_t address,
               int64_t now_ms);
    void Accept(const std::u16string& user, uint32_t address);

 private:
    using Pc = std::pair<std::u16string, uint32_t>;  // a user, and the address of the PC
    struct Tried {
        int64_t forgotten_at = 0;
        size_t last = 0;  // the hash of the last password
        int64_t told_at = 0;
    };

    void Load();
    void Save();
    Tried& TriedFrom(const Pc& pc);

    const std::u16string file_;
    std::mutex lock_;       // guards what follows
    std::deque<Pc> known_;  // the newest last
    bool is_saved_ = true;
    std::map<Pc, Tried> tried_;  // the address 0 stands for all PCs that are not known
    Worker saver_{1};
};

}  // namespace zn
