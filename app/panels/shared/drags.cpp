#include "app/panels/shared/drags.h"

#include "platform/desktop/exchange/drag_drop.h"

namespace zn {
namespace {

template <class Record>
void drag(const char16_t* format, const Record& record) {
    using namespace platform;
    const HDRAG drag = CreateDrag();
    if (SetDragData(drag, drag_format(format), &record, sizeof record))
        StartDrag(drag, DROPEFFECT_COPY | DROPEFFECT_MOVE | DROPEFFECT_LINK);
    DestroyDrag(drag);
}

}  // namespace

uint16_t drag_format(const char16_t* name) {
    RegClipFormat(name);
    return GetClipFormat(name);
}

void start_drag(const SvrItem& item) {
    // Adds a 0 to the item's three numbers, because programs outside this suite may expect four.
    const struct {
        SvrItem item;
        uint32_t zero;
    } padded{item, 0};
    drag(kSvrItemFormat, padded);
}

void start_drag(const DispDrag& view) { drag(kDispDragFormat, view); }

}  // namespace zn
