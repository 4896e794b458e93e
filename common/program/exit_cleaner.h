// Work that libraries have to do before the program ends.
#pragma once

namespace zn {

// The constructor registers the object, which must live until the program ends.
// initexit_cleanup_all() then calls all registered objects, the first one first. Copies are not
// registered.
class exit_cleaner {
 public:
    exit_cleaner();
    exit_cleaner(const exit_cleaner&) {}
    exit_cleaner& operator=(const exit_cleaner&) { return *this; }
    virtual ~exit_cleaner() = default;
    virtual void cleanup() = 0;
};

// The object that is called after all others. There is only one: a later one replaces it.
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
