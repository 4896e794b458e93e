// Cameras come into the display's slots, change places, and go.
#include "client/media/display/display_impl.h"

namespace zn {
namespace {

constexpr int kEveryPage = -2;

PosCamInfo slot_info(const DispPage& page, int page_index, int slot) {
    return {page_index, page.position_of(slot), slot, page.slots[slot]};
}

void describe(CamView& view, const MdDisp::AssignInfo& record) {
    view.key = record.camera;
    view.live = record.live;
    view.type = record.type;
    view.state = record.state;
    view.record_type = record.record_type;
    if (record.caption) view.caption = record.caption;
    if (record.name) view.name = record.name;
}

bool matches(const UCAMID& slot, const UCAMID& wanted) {
    return wanted.process >= 0 && slot.process == wanted.process &&
           (wanted.camera == -1 || slot.camera == wanted.camera);
}

}  // namespace

bool MdDispImpl::takes_slot(int index) const {
    return DispPage::is_slot(index) && (largest_division == -1 || index < largest_division);
}

void MdDispImpl::release(UCAMID& slot) {
    CamView* old = view(slot);
    if (old && --old->slots == 0) views.erase(slot);
    slot = {};
}

// Empties the slots for which `chosen(index, camera)` holds, and tells of each.
template <class Choice>
int MdDispImpl::empty_slots(int wanted_page, Choice chosen) {
    const MdsMap before = shown_cameras();
    std::vector<PosCamInfo> emptied;
    {
        const CsGuard guard(lock);
        for (int index = 0; index < std::ssize(pages); ++index) {
            if (wanted_page != kEveryPage && index != wanted_page) continue;
            for (int slot = 0; slot < DispPage::kSlots; ++slot) {
                if (!chosen(slot, pages[index].slots[slot])) continue;
                emptied.push_back(slot_info(pages[index], index, slot));
                release(pages[index].slots[slot]);
                if (index == current_page) redraw(emptied.back().position);
            }
        }
    }
    tell_shown_cameras(before);
    for (const PosCamInfo& info : emptied) send_record(MdDisp::kEvtRemoved, info);
    return !emptied.empty();
}

int MdDisp::AssignCam(const AssignInfo* records, int count) {
    const MdsMap before = impl_->shown_cameras();
    std::vector<PosCamInfo> assigned;
    {
        const CsGuard guard(impl_->lock);
        for (int i = 0; records && i < count; ++i) {
            const AssignInfo& record = records[i];
            DispPage* page = impl_->page(record.page);
            const int slot =
                record.index == -1 ? PosToIndex(record.page, record.position) : record.index;
            if (!page || !impl_->takes_slot(slot) || page->slots[slot] == record.camera) continue;
            impl_->release(page->slots[slot]);
            page->slots[slot] = record.camera;
            assigned.push_back(slot_info(*page, record.page, slot));
            if (record.camera == UCAMID{}) continue;
            CamView& view = impl_->views[record.camera];
            ++view.slots;
            describe(view, record);
            if (record.live) continue;
            ViewPicture& picture = impl_->picture_of(view, page->position_of(slot));
            picture = {.handed_out = picture.handed_out, .format = picture.format};
            view.text.clear();
        }
        impl_->last_in_sequence = {};
        for (const PosCamInfo& info : assigned) {
            if (info.page == GetCurPage()) impl_->redraw(info.position);
        }
    }
    impl_->tell_shown_cameras(before);
    for (const PosCamInfo& info : assigned) impl_->send_record(kEvtAssigned, info);
    return !assigned.empty();
}

int MdDisp::SetPos(int index, int from, int to) {
    DispPage* page = impl_->page(index);
    const int first = PosToIndex(index, from), second = PosToIndex(index, to);
    if (from == to || !impl_->takes_slot(first) || !impl_->takes_slot(second)) return 0;
    const MdsMap before = impl_->shown_cameras();
    {
        const CsGuard guard(impl_->lock);
        std::swap(page->slots[first], page->slots[second]);
        impl_->redraw(from);
        impl_->redraw(to);
    }
    const PosCamInfo swapped[] = {slot_info(*page, index, first), slot_info(*page, index, second)};
    impl_->tell_shown_cameras(before);
    for (const PosCamInfo& info : swapped) impl_->send_record(kEvtAssigned, info);
    return 1;
}

int MdDisp::RemCamIndex(int page, int index) {
    return page >= 0 &&
           impl_->empty_slots(page, [&](int slot, const UCAMID&) { return slot == index; });
}

int MdDisp::RemCamPage(int page) {
    return page >= 0 && impl_->empty_slots(page, [](int, const UCAMID&) { return true; });
}

int MdDisp::RemCamPage(int page, const UCAMID& camera) {
    return page >= 0 &&
           impl_->empty_slots(page, [&](int, const UCAMID& slot) { return matches(slot, camera); });
}

int MdDisp::RemCam(const UCAMID& camera) {
    return impl_->empty_slots(kEveryPage,
                              [&](int, const UCAMID& slot) { return matches(slot, camera); });
}

int MdDisp::RemCam(const UCAMBIT& wanted) {
    return impl_->empty_slots(kEveryPage, [&](int, const UCAMID& slot) {
        return slot.process == wanted.process && slot.camera >= 0 && slot.camera < 64 &&
               wanted.cameras >> slot.camera & 1;
    });
}

int MdDisp::RemAllCam() {
    impl_->empty_slots(kEveryPage, [](int, const UCAMID& slot) { return slot != UCAMID{}; });
    impl_->send(kEvtAllRemoved);
    return 1;
}

int MdDisp::GetCamCount(const UCAMID& camera) const {
    const CamView* view = impl_->view(camera);
    return view ? view->slots : 0;
}

int MdDisp::GetCurCamCount(const UCAMID& camera) const {
    const DispPage* page = impl_->current();
    return page ? static_cast<int>(page->positions_of(camera).size()) : 0;
}

}  // namespace zn
