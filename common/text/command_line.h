// Command lines as named items: options with or without a value, and bare words. Only programs
// outside the suite use them.
//
// An option begins with '-' or '/'. Names and values can't have these characters, not even in
// double quotes: a name loses them, and a value ends there. So leave the program's path out of the
// text. A word in double quotes may hold blanks.
#pragma once

namespace zn {

struct CmdArg;
using HCMDARG = CmdArg*;

HCMDARG CreateCmdArg();
void DestroyCmdArg(HCMDARG table);
// Registers an option whose next word is its value.
void RegCmdArgOpt(HCMDARG table, const char16_t* name);
// Adds the items of a command line to those that are there.
void SetCmdArg(HCMDARG table, const char16_t* text);
// The value of the first item of that name, valid while the item stays; null when there is none.
const char16_t* GetCmdArgItem(HCMDARG table, const char16_t* name);
// Items are ordered by name.
int GetCmdArgItem(HCMDARG table, int index, const char16_t*& name, const char16_t*& value);
int GetCmdArgCount(HCMDARG table);
int IsExistCmdArgItem(HCMDARG table, const char16_t* name);
int RemCmdArgItem(HCMDARG table, const char16_t* name);  // the first of that name
void RemAllCmdArg(HCMDARG table);

class ZnCmdArg {
 public:
    ZnCmdArg() = default;
    virtual ~ZnCmdArg() { Destroy(); }
    ZnCmdArg(const ZnCmdArg&) = delete;
    ZnCmdArg& operator=(const ZnCmdArg&) = delete;

    int Create() {
        if (table_) return 0;
        table_ = CreateCmdArg();
        return table_ != nullptr;
    }
    void Destroy() {
        DestroyCmdArg(table_);
        table_ = nullptr;
    }
    void RegOpt(const char16_t* name) { RegCmdArgOpt(table_, name); }
    void SetCmdArg(const char16_t* text) { zn::SetCmdArg(table_, text); }
    const char16_t* GetItem(const char16_t* name) { return GetCmdArgItem(table_, name); }
    int GetItem(int index, const char16_t*& name, const char16_t*& value) {
        return GetCmdArgItem(table_, index, name, value);
    }
    int IsExist(const char16_t* name) { return IsExistCmdArgItem(table_, name); }
    int RemItem(const char16_t* name) { return RemCmdArgItem(table_, name); }
    void RemAllItem() { RemAllCmdArg(table_); }
    int GetCount() { return GetCmdArgCount(table_); }

 private:
    HCMDARG table_ = nullptr;
};

}  // namespace zn
