// What is dragged onto a console's display.
#pragma once

#include "gui/engine/exchange/clip.h"

namespace zn {

// A camera of a recorder, dragged from the camera's button.
constexpr char16_t kSvrItemFormat[] = u"SvrItem";
struct SvrItem {
    uint32_t address, port;
    int32_t camera;  // below 0: all
};
static_assert(sizeof(SvrItem) == 12);

// A view, dragged to another position of its display.
constexpr char16_t kDispDragFormat[] = u"DispDrag";
struct DispDrag {
    int32_t position, process, camera;
};
static_assert(sizeof(DispDrag) == 12);

uint16_t drag_format(const char16_t* name);  // registers the format if necessary

// Both return when the drag has ended.
void start_drag(const SvrItem& item);
void start_drag(const DispDrag& view);

}  // namespace zn
