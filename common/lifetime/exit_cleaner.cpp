#include "common/lifetime/exit_cleaner.h"

#include <vector>

namespace zn {
namespace {

// Libraries register while they load, in an order that nobody fixes: so both are made on first use.
std::vector<exit_cleaner*>& cleaners() {
    static std::vector<exit_cleaner*> all;
    return all;
}

exit_super_cleaner*& super_cleaner() {
    static exit_super_cleaner* last = nullptr;
    return last;
}

}  // namespace

exit_cleaner::exit_cleaner() { initexit_reg_cleaner(this); }
exit_super_cleaner::exit_super_cleaner() { initexit_reg_super_cleaner(this); }

void initexit_reg_cleaner(exit_cleaner* cleaner) { cleaners().push_back(cleaner); }
void initexit_reg_super_cleaner(exit_super_cleaner* cleaner) { super_cleaner() = cleaner; }

void initexit_cleanup_all() {
    // By position: a clean-up may register further ones, which run too.
    for (std::size_t i = 0; i < cleaners().size(); ++i) cleaners()[i]->cleanup();
    if (super_cleaner()) super_cleaner()->cleanup();
}

}  // namespace zn
