// The types that every interface of the suite uses.
#pragma once

#include <cstdint>

#include "platform/types.h"

namespace zn {

using platform::COLORREF;
using platform::Param;
using platform::POINT;
using platform::RECT;
using platform::SIZE;
using platform::SYSTEMTIME;
using platform::TIME_ZONE_INFORMATION;

// Milliseconds since the beginning of year 0, UTC unless a function says that it is local.
using utime = int64_t;

// A thread, mutex, semaphore, event or shared memory; 0 means none.
using Handle = int32_t;

}  // namespace zn
