// Other names of memcpy, which only programs outside the suite call. The suite itself calls memcpy.
#pragma once

#include <cstring>

namespace zn {

inline void memcpyMMX(void* to, const void* from, unsigned size) { memcpy(to, from, size); }
inline void memcpySSE(void* to, const void* from, unsigned size) { memcpy(to, from, size); }
inline void fast_memcpy(void* to, const void* from, unsigned size) { memcpy(to, from, size); }

}  // namespace zn
