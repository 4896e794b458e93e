// Calls the function that handles a request or an answer, by its number. Only programs outside the
// suite use it.
#pragma once

#include <cstdint>
#include <map>

#include "common/types.h"

namespace zn {

// The two context words are given to InitMap, the argument to Do.
using MapProc = int (*)(uint32_t id, Param context1, Param context2, Param argument);

struct ProcMapItem {
    uint32_t id;
    MapProc proc;  // null ends a table
};

class ProcMap {
 public:
    virtual ~ProcMap() = default;

    // Adds a table. An id that already has a handler keeps it. The context words replace earlier
    // ones.
    virtual int InitMap(const ProcMapItem* items, Param context1, Param context2);
    // Returns the handler's result, or 1 for an id without a handler.
    virtual int Do(uint32_t id, Param argument);

 protected:
    int _map_add(const ProcMapItem* item);
    MapProc _map_find(uint32_t id) const;

 private:
    std::map<uint32_t, MapProc> procs_;
    Param context1_ = 0, context2_ = 0;
};

}  // namespace zn
