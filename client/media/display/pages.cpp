// The display's pages, their divisions and sub-pages.
#include <utility>

#include "client/media/display/display_impl.h"
#include "client/media/display/model/cells.h"
#include "common/text/copy_text.h"

namespace zn {
namespace {

// Shows other slots of the page, which ends full view and zoom.
void show_slots(MdDispImpl& display, DispPage& page, int division, int sub_page, bool unselect) {
    const MdsMap before = display.shown_cameras();
    {
        const CsGuard guard(display.lock);
        page.division = division;
        page.sub_page = sub_page;
        page.full_view = -1;
        if (unselect) page.selection.clear();
        if (&page != display.current()) return;
        display.zoom.reset();
        display.deinterlace_full_view();
        display.redraw_all();
    }
    display.tell_shown_cameras(before);
}

// Removes the page, and returns its data.
Param remove_page(MdDispImpl& display, int index) {
    const CsGuard guard(display.lock);
    for (UCAMID& slot : display.pages[index].slots) display.release(slot);
    const Param data = display.pages[index].data;
    display.pages.erase(display.pages.begin() + index);
    return data;
}

bool has_visible_camera(const MdDisp& display, int sub_page) {
    const int division = display.GetCurPageDiv();
    for (int index = sub_page * division; index < (sub_page + 1) * division; ++index) {
        UCAMID camera;
        uint32_t state = 0;
        if (display.GetUCAMIDIndex(index, camera) && display.GetCamState(camera, state) &&
            !(state & (kCameraOff | kCameraCovert)))
            return true;
    }
    return false;
}

// Goes to the next or previous sub-page that has a camera in use that this user may see.
void turn_sub_page(MdDisp& display, bool forward) {
    const int count = display.GetSubPageCount(display.GetCurPage());
    for (int step = 1; step < count; ++step) {
        const int sub_page = (display.GetCurSubPage() + (forward ? step : count - step)) % count;
        if (has_visible_camera(display, sub_page)) return void(display.SetCurSubPage(sub_page));
    }
}

}  // namespace

DispPage* MdDispImpl::page(int index) {
    return index >= 0 && index < static_cast<int>(pages.size()) ? &pages[index] : nullptr;
}

MdsMap MdDispImpl::shown_cameras() {
    const DispPage* page = current();
    return page ? page->cameras_of(page->index_of(0), page->division) : MdsMap{};
}

int MdDisp::InsertPage(int index, const char16_t* name, Param data) {
    const int count = GetPageCount();
    if ((impl_->most_pages >= 0 && count >= impl_->most_pages) || index < -1 || index >= count)
        return -1;
    DispPage page;
    page.name = name ? name : u"";
    page.data = data;
    if (impl_->default_division != -1) page.division = impl_->default_division;
    for (const DispPage& other : impl_->pages) {
        if (!page.name.empty() && page.name.compare_nocase(other.name) == 0) return -1;
    }
    if (index == -1) index = count;
    const MdsMap before = impl_->shown_cameras();
    {
        const CsGuard guard(impl_->lock);
        impl_->pages.insert(impl_->pages.begin() + index, std::move(page));
        if (index <= GetCurPage()) impl_->redraw_all();
    }
    impl_->tell_shown_cameras(before);
    impl_->send(kEvtPageInserted, index);
    return index;
}

int MdDisp::RemPage(int page) {
    if (!impl_->page(page)) return 0;
    const bool was_current = page == GetCurPage();
    const MdsMap before = impl_->shown_cameras();
    const Param data = remove_page(*impl_, page);
    if (page <= GetCurPage()) RedrawAllView();
    impl_->tell_shown_cameras(before);
    impl_->send(kEvtPageRemoved, page, data);
    if (was_current && page < GetPageCount()) {
        impl_->send(kEvtCurrentPage, -1, page);
    } else if (was_current) {
        SetCurPage(page - 1);
    }
    return 1;
}

void MdDisp::RemAllPage() {
    const MdsMap before = impl_->shown_cameras();
    std::vector<Param> data;
    while (GetPageCount() > 0) data.push_back(remove_page(*impl_, 0));
    impl_->tell_shown_cameras(before);
    for (size_t page = 0; page < data.size(); ++page)
        impl_->send(kEvtPageRemoved, page, data[page]);
    impl_->send(kEvtAllPagesRemoved);
}

void MdDisp::SetMaxPage(int count) { impl_->most_pages = count; }
int MdDisp::GetPageCount() const { return static_cast<int>(impl_->pages.size()); }
int MdDisp::GetCurPage() const { return impl_->current_page; }

int MdDisp::SetCurPage(int page) {
    const int old = GetCurPage();
    if (page == old) return 1;
    if (!impl_->page(page)) return 0;
    const MdsMap before = impl_->shown_cameras();
    {
        const CsGuard guard(impl_->lock);
        impl_->current_page = page;
        impl_->deinterlace_full_view();
        impl_->redraw_all();
    }
    impl_->tell_shown_cameras(before);
    impl_->send(kEvtCurrentPage, old, page);
    return 1;
}

void MdDisp::PrevPage() {
    if (GetPageCount() > 1) SetCurPage((GetCurPage() > 0 ? GetCurPage() : GetPageCount()) - 1);
}

void MdDisp::NextPage() {
    if (GetPageCount() > 1) SetCurPage(GetCurPage() + 1 < GetPageCount() ? GetCurPage() + 1 : 0);
}

int MdDisp::GetPageName(int index, char16_t* name, int size) const {
    const DispPage* page = impl_->page(index);
    return page && copy_text(page->name.c_str(), name, size);
}

int MdDisp::SetPageName(int index, const char16_t* name) {
    DispPage* page = impl_->page(index);
    if (!page || !name) return 0;
    const ZnStringW old = std::exchange(page->name, ZnStringW(name));
    impl_->send_record(kEvtPageChanged,
                       PageChgInfo{index, old.c_str(), page->data, name, page->data});
    return 1;
}

Param MdDisp::GetPageData(int index) const {
    const DispPage* page = impl_->page(index);
    return page ? page->data : 0;
}

int MdDisp::SetPageData(int index, Param data) {
    DispPage* page = impl_->page(index);
    if (!page) return 0;
    const Param old = std::exchange(page->data, data);
    const ZnStringW name = page->name;
    impl_->send_record(kEvtPageChanged, PageChgInfo{index, name.c_str(), old, name.c_str(), data});
    return 1;
}

int MdDisp::IsSupportedDiv(int division) { return is_division(division); }
int MdDisp::GetDefDiv() const { return impl_->default_division; }
int MdDisp::GetMaxDiv() const { return impl_->largest_division; }

int MdDisp::SetDefDiv(int division) {
    if (is_division(division)) impl_->default_division = division;
    return is_division(division);
}

int MdDisp::SetMaxDiv(int division) {
    if (is_division(division)) impl_->largest_division = division;
    return is_division(division);
}

int MdDisp::GetPageDiv(int index) const {
    const DispPage* page = impl_->page(index);
    return page ? page->division : -1;
}

void MdDisp::SetPageDiv(int index, int division) {
    DispPage* page = impl_->page(index);
    if (!page || !is_division(division)) return;
    const DispPage old = *page;
    const bool unselect = old.selection.size() > 1 || GetSelPos(index) >= division;
    show_slots(*impl_, *page, division, 0, unselect);
    if (old.full_view >= 0) impl_->send(kEvtFullView, old.full_view, 0);
    if (old.division != division) impl_->send(kEvtDivision, old.division, division);
    if (unselect) impl_->tell_selection(old.selection, {});
}

int MdDisp::GetSubPageCount(int index) const {
    const DispPage* page = impl_->page(index);
    return page ? page->sub_page_count() : -1;
}

int MdDisp::GetSubPage(int index) const {
    const DispPage* page = impl_->page(index);
    return page ? page->sub_page : -1;
}

int MdDisp::SetSubPage(int index, int sub_page) {
    DispPage* page = impl_->page(index);
    if (!page) return 0;
    const DispPage old = *page;
    show_slots(*impl_, *page, page->division, sub_page, true);
    if (old.sub_page != sub_page) impl_->send(kEvtSubPage, old.sub_page, sub_page);
    impl_->tell_selection(old.selection, {});
    return 1;
}

void MdDisp::PrevSubPage() { turn_sub_page(*this, false); }
void MdDisp::NextSubPage() { turn_sub_page(*this, true); }

int MdDisp::GetMds(MdsMap& cameras, int index, int division, int sub_page) const {
    const DispPage* page = impl_->page(index);
    if (!page) return 0;
    if (division == -1) division = page->division;
    const int first = division * (sub_page == -1 ? page->sub_page : sub_page);
    if (!DispPage::is_slot(first) || first + division > DispPage::kSlots) return 0;
    cameras = page->cameras_of(first, division);
    return 1;
}

}  // namespace zn
