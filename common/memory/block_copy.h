// Other names of memcpy, for programs of others that call them. One of them was faster once; the
// suite itself calls memcpy.
#pragma once

#include <cstring>

namespace zn {

inline void memcpyMMX(void* to, const void* from, unsigned size) { memcpy(to, from, size); }
inline void memcpySSE(void* to, const void* from, unsigned size) { memcpy(to, from, size); }
inline void fast_memcpy(void* to, const void* from, unsigned size) { memcpy(to, from, size); }

}  // namespace zn
