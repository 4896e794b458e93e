// For tests that write recordings of their own to drive D: of this PC, before the recorder starts.
#pragma once

#include "common/types.h"

namespace zn {
class ZNBEngine;
}

namespace zntest {

zn::utime now();
zn::utime noon_before(int days);
zn::utime noon();  // two days ago; the same for as long as the test runs

// The recorder's database, open for recording until CloseZNB: a new one, or the one that is there.
zn::ZNBEngine* new_database();
zn::ZNBEngine* open_database();

}  // namespace zntest
