// Dragging data from one window to another, also to one of another program of the PC.
#pragma once

#include "platform/desktop/classes/wnd.h"
#include "platform/desktop/exchange/clipboard.h"

namespace platform {

constexpr uint32_t DROPEFFECT_NONE = 0;
constexpr uint32_t DROPEFFECT_COPY = 1;
constexpr uint32_t DROPEFFECT_MOVE = 2;
constexpr uint32_t DROPEFFECT_LINK = 4;

// The side that offers.
class COleDataSource {
 public:
    // A copy of the bytes takes the place of what was offered in that format. False for a format
    // that is not registered.
    bool CacheGlobalData(uint16_t format, const void* data, size_t size);

    // Follows the mouse until its button is released. Returns the effect that the target chose, of
    // those allowed; none after Escape, or without a target that took it.
    uint32_t DoDragDrop(uint32_t allowed_effects);

    // The clipboard gets a copy.
    void SetClipboard() const { set_clipboard(offer_); }

 private:
    Offer offer_;
};

// The side that takes.
class COleDataObject {
 public:
    explicit COleDataObject(Offer offer = {}) : offer_(std::move(offer)) {}
    void AttachClipboard() { offer_ = clipboard(); }

    bool IsDataAvailable(uint16_t format) const;
    // The bytes last as long as this object, and there are none when the format is not offered.
    // They may come from another program: check their size.
    std::span<char> GetGlobalData(uint16_t format);

 private:
    Offer offer_;
};

// Takes what is dropped on a window, or on a window inside it that has no target of its own. Points
// are in the window's client coordinates, keys are MK_ flags. A drag that has entered ends by
// OnDrop or OnDragLeave.
class COleDropTarget {
 public:
    COleDropTarget() = default;
    COleDropTarget(const COleDropTarget&) = delete;
    COleDropTarget& operator=(const COleDropTarget&) = delete;
    virtual ~COleDropTarget() { Revoke(); }

    // False when the window isn't created yet or has a target already, and when this target is
    // registered for a window already.
    bool Register(CWnd* window);
    void Revoke();

    // Both answer the effect that a drop here would have.
    virtual uint32_t OnDragEnter(CWnd*, COleDataObject*, uint32_t /*keys*/, POINT) {
        return DROPEFFECT_NONE;
    }
    virtual uint32_t OnDragOver(CWnd*, COleDataObject*, uint32_t /*keys*/, POINT) {
        return DROPEFFECT_NONE;
    }
    // Called before each OnDragOver.
    virtual void OnDragScroll(CWnd*, uint32_t /*keys*/, POINT) {}
    virtual void OnDrop(CWnd*, COleDataObject*, uint32_t /*effect*/, POINT) {}
    virtual void OnDragLeave(CWnd*) {}

 private:
    HWND window_ = nullptr;
};

}  // namespace platform
