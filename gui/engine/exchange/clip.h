// Blocks of bytes that go from one window to another, dragged or through the clipboard. A handle
// either offers blocks, one for each format, or reads those that another handle offers. Failure is
// 0 or null.
#pragma once

#include "platform/desktop/exchange/drag_drop.h"

namespace zn {

using HDRAG = struct ClipObj*;
using HCLIP = HDRAG;

// Formats of the suite's own. Registering one again answers 0.
uint32_t RegClipFormat(const char16_t* name);
uint32_t GetClipFormat(const char16_t* name);

// The side that offers.
HDRAG CreateDrag();
int SetDragData(HDRAG drag, uint16_t format, const void* data, int size);
// Follows the mouse until the drop, and answers the DROPEFFECT_ that the target chose.
uint32_t StartDrag(HDRAG drag, uint32_t allowed_effects);
void DestroyDrag(HDRAG drag);

// The side that reads. A block lasts as long as the handle. It may come from another program, so
// one that is shorter than `least_size` counts as absent.
int IsDragDataFormat(HDRAG drag, uint16_t format);
const void* GetDragData(HDRAG drag, uint16_t format, size_t least_size);
size_t GetDragDataSize(HDRAG drag, uint16_t format);
template <class Record>
const Record* GetDragData(HDRAG drag, uint16_t format) {
    return static_cast<const Record*>(GetDragData(drag, format, sizeof(Record)));
}

// The clipboard, with the same handles and functions. What is offered with `is_copy` 0 can be
// pasted once: it leaves the clipboard when its reader destroys the handle.
int SetClip(HCLIP offer, int is_copy);
HCLIP OpenClip(uint16_t format);
int EmptyClip();

}  // namespace zn
