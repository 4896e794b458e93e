#include "common/registry/task_bar.h"

#include "common/registry/registry.h"

namespace zn {
namespace {

constexpr char16_t kKey[] = u"Software\\Zorvane\\Task bar";

uint32_t kept(const char16_t* name, uint32_t value) {
    get_reg_dword(HKEY_CURRENT_USER, kKey, name, &value);
    return value;
}

void keep(const char16_t* name, uint32_t value) {
    if (kept(name, ~value) != value) set_reg_dword(HKEY_CURRENT_USER, kKey, name, value);
}

}  // namespace

int ShowTrayWnd(int show) {
    const int before = kept(u"Visible", 1);
    keep(u"Visible", show != 0);
    return before;
}

unsigned GetTrayWndState() { return kept(u"State", 0); }

void SetTrayWndState(unsigned state) { keep(u"State", state); }

}  // namespace zn
