// A list of pairs of a group and a user who belongs to it, with a file of its own. Nothing in the
// suite uses this class, because a user of the suite has only one group, which stands in his
// account (records.h). Programs of others may use it.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "common/text/zn_string.h"
#include "common/types.h"

namespace zn {

struct GUSET {
    uint32_t size;  // of the record
    char16_t group[256];
    char16_t user[256];
    int32_t built_in;  // cannot be deleted
};
static_assert(sizeof(GUSET) == 1032);

// Functions return 1 or 0. Not thread-safe. The file holds the pairs in their order, each
// enciphered by itself.
class GUSet {
 public:
    // Adds the file's pairs to the list, or none when one is damaged or already in the list.
    // Ignores a last pair that is cut off.
    int Load(const char16_t* path);
    int Save(const char16_t* path) const;
    static int Create(const char16_t* path);   // makes an empty file, in place of an old one
    static int IsExist(const char16_t* path);  // how many pairs the file has; -1 when it is missing

    int Add(GUSET* pair);  // owns `pair` once it returns 1
    int Exist(const char16_t* group, const char16_t* user) const;
    int IsReserved(const char16_t* group, const char16_t* user) const;

    // These don't delete built-in pairs.
    int Del(const char16_t* group, const char16_t* user);
    int DelAll();
    int DelAllUsr(const char16_t* group);
    int DelAllGrp(const char16_t* user);

    // Append the names, each followed by a ";", and return how many they are.
    int GetUsrs(const char16_t* group, ZnStringW& users) const;
    int GetGrps(const char16_t* user, ZnStringW& groups) const;

    // Walk through all pairs, the users of a group, or the groups of a user. Begin again after a
    // change.
    int EnumInit();
    const GUSET* EnumGetNext();
    int EnumInitGrp(const char16_t* group);
    const char16_t* EnumGetNextUsr();
    int EnumInitUsr(const char16_t* user);
    const char16_t* EnumGetNextGrp();

 private:
    using Pairs = std::vector<std::unique_ptr<GUSET>>;
    using Name = char16_t (GUSET::*)[256];

    const GUSET* find(const char16_t* group, const char16_t* user) const;
    int remove_all(Name field, const char16_t* name);
    int list(Name field, const char16_t* name, Name other, ZnStringW& names) const;
    int begin(Name field, const char16_t* name);
    const GUSET* next();

    Pairs pairs_;
    size_t cursor_ = 0;
    Name wanted_field_ = nullptr;  // the field that must equal `wanted_`; null: all pairs
    std::u16string wanted_;
};

}  // namespace zn
