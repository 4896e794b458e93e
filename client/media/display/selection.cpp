// The display's positions: finding and selecting them, full view and zoom.
#include <utility>

#include "client/media/display/display_impl.h"
#include "client/media/display/model/cells.h"

namespace zn {

std::optional<RECT> MdDispImpl::position_rect(int position) {
    const DispPage* page = current();
    if (!page || position < 0) return {};
    if (zoom) return centred_rect(rect, zoom->size);
    if (position == page->full_view) return rect;
    return cell_rect(rect, page->division, position);
}

bool MdDispImpl::is_on_screen(int position) {
    const DispPage* page = current();
    if (!page || position < 0) return false;
    if (page->full_view >= 0) return position == page->full_view;
    return zoom ? position == zoom->position : position < page->division;
}

int MdDisp::GetPosRect(int position, RECT& on_screen) const {
    const CsGuard guard(impl_->lock);
    const std::optional<RECT> rect = impl_->position_rect(position);
    if (rect) on_screen = *rect;
    return rect.has_value();
}

int MdDisp::GetPos(const POINT& on_screen) const {
    if (!IsCreated() || IsAllLogo() || !platform::contains(impl_->rect, on_screen)) return -1;
    if (IsFullView()) return GetFullViewPos();
    const int division = GetCurPageDiv();
    for (int position = 0; position < division; ++position) {
        if (platform::contains(*cell_rect(impl_->rect, division, position), on_screen))
            return position;
    }
    return -1;
}

int MdDisp::GetPos(int index, const UCAMID& camera, int nth) const {
    const DispPage* page = impl_->page(index);
    const std::vector<int> positions = page ? page->positions_of(camera) : std::vector<int>{};
    return nth >= 0 && nth < std::ssize(positions) ? positions[nth] : -1;
}

int MdDisp::PosToIndex(int index, int position) const {
    const DispPage* page = impl_->page(index);
    return page && position >= 0 ? page->index_of(position) : -1;
}

int MdDisp::IndexToPos(int index, int slot) const {
    const DispPage* page = impl_->page(index);
    return page ? page->position_of(slot) : -1;
}

int MdDisp::GetUCAMIDIndex(int index, int slot, UCAMID& camera) const {
    const CsGuard guard(impl_->lock);
    const DispPage* page = impl_->page(index);
    const bool exists = page && DispPage::is_slot(slot);
    camera = exists ? page->slots[slot] : UCAMID{};
    return exists;
}

int MdDisp::IsAssignedCam(int page, int slot) const {
    UCAMID camera;
    return GetUCAMIDIndex(page, slot, camera) && is_camera(camera);
}

void MdDisp::SetMultiSelPos(int index, const int* positions, int count) {
    DispPage* page = impl_->page(index);
    if (!page || !positions || count <= 0) return;
    std::set<int> now;
    for (int i = 0; i < count; ++i) {
        if (is_camera(page->camera_at(positions[i]))) now.insert(positions[i]);
    }
    const std::set<int> before = page->selection;
    if (now == before) return;
    {
        const CsGuard guard(impl_->lock);
        page->selection = now;
        for (int position = 0; index == GetCurPage() && position < page->division; ++position) {
            if (before.contains(position) != now.contains(position)) impl_->redraw(position);
        }
    }
    impl_->tell_selection(before, now);
}

int MdDisp::GetMultiSelPos(int index, int nth) const {
    const DispPage* page = impl_->page(index);
    if (!page || nth < 0 || nth >= std::ssize(page->selection)) return -1;
    return *std::next(page->selection.begin(), nth);
}

int MdDisp::FullView(int index, int position) {
    DispPage* page = impl_->page(index);
    if (!page || !is_camera(page->camera_at(position))) return 0;
    {
        const CsGuard guard(impl_->lock);
        page->full_view = position;
        impl_->deinterlace_full_view();
        impl_->redraw_all();
    }
    impl_->send(kEvtFullView, position, 1);
    return 1;
}

int MdDisp::RestoreView(int index) {
    DispPage* page = impl_->page(index);
    if (!page) return 0;
    const int position = page->full_view;
    {
        const CsGuard guard(impl_->lock);
        page->full_view = -1;
        impl_->zoom.reset();
        impl_->deinterlace_full_view();
        impl_->redraw_all();
    }
    impl_->send(kEvtFullView, position, 0);
    return 1;
}

int MdDisp::GetFullViewPos(int index) const {
    const DispPage* page = impl_->page(index);
    return page ? page->full_view : -1;
}

int MdDisp::SetScaleView(int position, float scale_x, float scale_y, const POINT& offset,
                         const SIZE& size) {
    if (position < 0) return 0;
    const CsGuard guard(impl_->lock);
    impl_->zoom = {position, scale_x, scale_y, offset, size};
    impl_->redraw(position);
    return 1;
}

int MdDisp::GetScaleViewRect(RECT& on_screen) const {
    const CsGuard guard(impl_->lock);
    if (impl_->zoom) on_screen = centred_rect(impl_->rect, impl_->zoom->size);
    return impl_->zoom.has_value();
}

void MdDisp::RestoreScaleView() {
    const CsGuard guard(impl_->lock);
    impl_->zoom.reset();
}

}  // namespace zn
