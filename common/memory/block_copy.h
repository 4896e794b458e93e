// Copies of blocks that do not overlap, under the names that programs of others call. They are from
// the days when one of them was faster; the suite itself calls memcpy.
#pragma once

#include <cstring>

namespace zn {

inline void memcpyMMX(void* to, const void* from, unsigned size) { memcpy(to, from, size); }
inline void memcpySSE(void* to, const void* from, unsigned size) { memcpy(to, from, size); }
inline void fast_memcpy(void* to, const void* from, unsigned size) { memcpy(to, from, size); }

}  // namespace zn
