#include "common/program/exit_cleaner.h"

#include <atomic>
#include <mutex>
#include <vector>

namespace zn {
namespace {

// Made on first use and never destroyed, because objects may register at any time: some while the
// program's libraries load, others when a thread first uses a service, such as the timers.
struct Cleaners {
    std::mutex lock;  // guards `all`
    std::vector<exit_cleaner*> all;
    std::atomic<exit_super_cleaner*> last = nullptr;

    exit_cleaner* at(size_t i) {
        const std::lock_guard guard(lock);
        return i < all.size() ? all[i] : nullptr;
    }
};

Cleaners& cleaners() {
    static Cleaners& only = *new Cleaners;
    return only;
}

}  // namespace

exit_cleaner::exit_cleaner() { initexit_reg_cleaner(this); }
exit_super_cleaner::exit_super_cleaner() { initexit_reg_super_cleaner(this); }

void initexit_reg_cleaner(exit_cleaner* cleaner) {
    const std::lock_guard guard(cleaners().lock);
    cleaners().all.push_back(cleaner);
}

void initexit_reg_super_cleaner(exit_super_cleaner* cleaner) { cleaners().last = cleaner; }

void initexit_cleanup_all() {
    // Goes by position, because a clean-up may register further ones, which run too.
    for (size_t i = 0; exit_cleaner* cleaner = cleaners().at(i); ++i) cleaner->cleanup();
    if (exit_super_cleaner* last = cleaners().last) last->cleanup();
}

}  // namespace zn
