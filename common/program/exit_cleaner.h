// What a library gives back when the program ends.
#pragma once

namespace zn {

// Constructing one registers it: initexit_cleanup_all() runs all of them in that order. It must
// live until then. Copies are not registered.
class exit_cleaner {
 public:
    exit_cleaner();
    exit_cleaner(const exit_cleaner&) {}
    exit_cleaner& operator=(const exit_cleaner&) { return *this; }
    virtual ~exit_cleaner() = default;
    virtual void cleanup() = 0;
};

// The one that runs last; a later one replaces an earlier one.
class exit_super_cleaner {
 public:
    exit_super_cleaner();
    exit_super_cleaner(const exit_super_cleaner&) {}
    exit_super_cleaner& operator=(const exit_super_cleaner&) { return *this; }
    virtual ~exit_super_cleaner() = default;
    virtual void cleanup() = 0;
};

void initexit_reg_cleaner(exit_cleaner* cleaner);
void initexit_reg_super_cleaner(exit_super_cleaner* cleaner);
void initexit_cleanup_all();

}  // namespace zn
