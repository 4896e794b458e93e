// The object that a drag or clip handle refers to, and the target that turns a drag into a window's
// events.
#pragma once

#include <optional>

#include "gui/engine/exchange/clip.h"

namespace zn {

struct ClipObj {
    platform::COleDataSource offered;
    std::optional<platform::COleDataObject> taken;  // only in a handle that reads
    bool from_clipboard = false;
};

// Any event may destroy the window, and this object with it. So no function uses the object after
// it has raised an event.
class SkinDropTarget : public platform::COleDropTarget {
 public:
    using CWnd = platform::CWnd;
    using COleDataObject = platform::COleDataObject;
    using POINT = platform::POINT;

    uint32_t OnDragEnter(CWnd* window, COleDataObject* data, uint32_t keys, POINT at) override;
    uint32_t OnDragOver(CWnd* window, COleDataObject* data, uint32_t keys, POINT at) override;
    void OnDragScroll(CWnd* window, uint32_t keys, POINT at) override;
    void OnDrop(CWnd* window, COleDataObject* data, uint32_t effect, POINT at) override;
    void OnDragLeave(CWnd* window) override;

 private:
    std::shared_ptr<ClipObj> drag_;  // from entering to leaving or the drop
    uint32_t keys_ = 0;
};

}  // namespace zn
