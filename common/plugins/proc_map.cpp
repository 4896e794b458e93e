#include "common/plugins/proc_map.h"

namespace zn {

int ProcMap::InitMap(const ProcMapItem* items, Param context1, Param context2) {
    for (; items->proc; ++items) _map_add(items);
    context1_ = context1;
    context2_ = context2;
    return 1;
}

int ProcMap::Do(uint32_t id, Param argument) {
    const MapProc proc = _map_find(id);
    return proc ? proc(id, context1_, context2_, argument) : 1;
}

int ProcMap::_map_add(const ProcMapItem* item) {
    procs_.emplace(item->id, item->proc);
    return 1;
}

MapProc ProcMap::_map_find(uint32_t id) const {
    const auto found = procs_.find(id);
    return found == procs_.end() ? nullptr : found->second;
}

}  // namespace zn
