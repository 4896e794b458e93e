#include "gui/engine/core/skin_engine.h"
#include "gui/engine/exchange/clip_object.h"
#include "gui/engine/helpers/engines.h"

namespace zn {

uint32_t SkinDropTarget::OnDragEnter(CWnd* window, COleDataObject* data, uint32_t keys, POINT at) {
    keys_ = keys;
    drag_ = std::make_shared<ClipObj>();
    drag_->taken = *data;
    return call_engine(window->m_hWnd, [&, drag = drag_](SkinEngine& engine) {
        return engine.OnDragEnter(drag.get(), keys, at);
    });
}

uint32_t SkinDropTarget::OnDragOver(CWnd* window, COleDataObject*, uint32_t keys, POINT at) {
    keys_ = keys;
    return call_engine(window->m_hWnd, [&, drag = drag_](SkinEngine& engine) {
        return engine.OnDragOver(drag.get(), keys, at);
    });
}

void SkinDropTarget::OnDragScroll(CWnd* window, uint32_t keys, POINT at) {
    keys_ = keys;
    call_engine(window->m_hWnd, [&, drag = drag_](SkinEngine& engine) {
        return engine.OnDragScroll(drag.get(), keys, at), 0;
    });
}

void SkinDropTarget::OnDrop(CWnd* window, COleDataObject*, uint32_t effect, POINT at) {
    call_engine(window->m_hWnd, [&, drag = std::move(drag_), keys = keys_](SkinEngine& engine) {
        return engine.OnDrop(drag.get(), keys, effect, at), 0;
    });
}

void SkinDropTarget::OnDragLeave(CWnd* window) {
    call_engine(window->m_hWnd, [drag = std::move(drag_)](SkinEngine& engine) {
        return engine.OnDragLeave(drag.get()), 0;
    });
}

}  // namespace zn
