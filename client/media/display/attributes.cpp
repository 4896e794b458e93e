// What consoles tell the display about cameras, and about how to show them.
#include <utility>

#include "client/media/display/display_impl.h"
#include "common/text/copy_text.h"

namespace zn {
namespace {

// How many lines of a till's text are kept for a camera: more than fit into the tallest view.
constexpr size_t kMostPosLines = 200;

template <class Value>
bool change(Value& value, const std::type_identity_t<Value>& to) {
    return std::exchange(value, to) != to;
}

bool change_bit(uint32_t& bits, uint32_t bit, bool on) {
    return change(bits, on ? bits | bit : bits & ~bit);
}

int read_word(MdDispImpl& display, const UCAMID& camera, uint32_t CamView::* word, uint32_t& out) {
    const CsGuard guard(display.lock);
    const CamView* view = display.view(camera);
    if (view) out = view->*word;
    return view != nullptr;
}

}  // namespace

CamView* MdDispImpl::view(const UCAMID& camera) {
    const auto found = views.find(camera);
    return found == views.end() ? nullptr : &found->second;
}

CamView* MdDispImpl::view_at(int position) {
    return current() ? view(current()->camera_at(position)) : nullptr;
}

// Draws the camera anew when `edit` says that it has changed something.
template <class Edit>
int MdDispImpl::edit_view(const UCAMID& camera, Edit edit) {
    const CsGuard guard(lock);
    CamView* found = view(camera);
    if (!found || !edit(*found)) return 0;
    if (!suppressed) redraw(camera);
    return 1;
}

int MdDisp::GetCamType(const UCAMID& camera, uint32_t& type) const {
    return read_word(*impl_, camera, &CamView::type, type);
}

int MdDisp::SetCamType(const UCAMID& camera, uint32_t type) {
    return impl_->edit_view(camera, [&](CamView& view) { return change(view.type, type); });
}

int MdDisp::GetCamState(const UCAMID& camera, uint32_t& state) const {
    return read_word(*impl_, camera, &CamView::state, state);
}

int MdDisp::SetCamState(const UCAMID& camera, uint32_t state) {
    return impl_->edit_view(camera, [&](CamView& view) { return change(view.state, state); });
}

int MdDisp::SetInstRec(const UCAMID& camera, int on) {
    return impl_->edit_view(
        camera, [&](CamView& view) { return change_bit(view.state, kCameraInstantRecording, on); });
}

int MdDisp::IsCovertCam(const UCAMID& camera) const {
    uint32_t state = 0;
    return GetCamState(camera, state) && state & kCameraCovert;
}

int MdDisp::SetCovertCam(const UCAMID& camera, int on) {
    return impl_->edit_view(
        camera, [&](CamView& view) { return change_bit(view.state, kCameraCovert, on); });
}

int MdDisp::SetLinkLost(const UCAMID& camera) {
    return impl_->edit_view(camera, [](CamView& view) { return change(view.link_lost, true); });
}

int MdDisp::GetRecType(const UCAMID& camera, uint32_t& type) const {
    return read_word(*impl_, camera, &CamView::record_type, type);
}

int MdDisp::SetRecType(const UCAMID& camera, uint32_t type) {
    return impl_->edit_view(camera, [&](CamView& view) { return change(view.record_type, type); });
}

int MdDisp::SetAudPlay(const UCAMID& camera, int on) {
    return impl_->edit_view(camera, [&](CamView& view) { return change(view.heard, on != 0); });
}

int MdDisp::SetCurBuf(const UCAMID& camera, int on) {
    return impl_->edit_view(camera, [&](CamView& view) { return change(view.buffering, on != 0); });
}

int MdDisp::GetCamName(const UCAMID& camera, char16_t* name, int size) const {
    const CamView* view = impl_->view(camera);
    return view && copy_text(view->name, name, size);
}

int MdDisp::SetCamName(const UCAMID& camera, const char16_t* name) {
    return name && impl_->edit_view(camera, [&](CamView& view) { return change(view.name, name); });
}

int MdDisp::GetOsdText(const UCAMID& camera, char16_t* text, int size) const {
    const CsGuard guard(impl_->lock);
    const CamView* view = impl_->view(camera);
    return view && copy_text(view->text, text, size);
}

int MdDisp::IsLiveView(const UCAMID& camera) const {
    const CamView* view = impl_->view(camera);
    return !view || view->live;
}

int MdDisp::IsLiveView(int position) const {
    UCAMID camera;
    return GetUCAMID(position, camera) && IsLiveView(camera);
}

int MdDisp::SetOsdFlags(const UCAMID& camera, uint32_t flags) {
    return impl_->edit_view(camera, [&](CamView& view) {
        view.osd = flags;
        return true;
    });
}

int MdDisp::AddPOSText(const UCAMID& camera, const char16_t* line) {
    return line && impl_->edit_view(camera, [&](CamView& view) {
        view.pos_lines.push_back(line);
        if (view.pos_lines.size() > kMostPosLines) view.pos_lines.pop_front();
        return true;
    });
}

int MdDisp::ClearPOSText(const UCAMID& camera) {
    return impl_->edit_view(camera, [](CamView& view) {
        view.pos_lines.clear();
        return true;
    });
}

int MdDisp::SetClrCtrl(int position, ClrCtrl kind, int value) {
    CamView* view = impl_->view_at(position);
    if (view) view->colour_controls[kind] = value;
    return view != nullptr;
}

int MdDisp::GetClrCtrl(int position, ClrCtrl kind, int& value) const {
    const CamView* view = impl_->view_at(position);
    if (!view || !view->colour_controls.contains(kind)) return 0;
    value = view->colour_controls.at(kind);
    return 1;
}

MdDisp::ClrCtrl MdDisp::GetClrCtrl(int position) const {
    ClrCtrl kinds = 0;
    if (const CamView* view = impl_->view_at(position)) {
        for (const auto& [kind, value] : view->colour_controls) kinds |= kind;
    }
    return kinds;
}

int MdDisp::SetDispType(int type) {
    const int old = impl_->type;
    if (type == old) return 1;
    {
        const CsGuard guard(impl_->lock);
        impl_->type = type;
        impl_->sequence_position = -1;
        impl_->last_in_sequence = {};
    }
    impl_->send(kEvtType, old, type);
    return 1;
}

int MdDisp::SetAllLogo(int on) {
    {
        const CsGuard guard(impl_->lock);
        impl_->logo = on;
        impl_->redraw_all();
    }
    return impl_->send(kEvtLogo, on);
}

int MdDisp::IsAllLogo() const { return impl_->logo; }

void MdDisp::SetAllCovert(int on) {
    const CsGuard guard(impl_->lock);
    impl_->all_covert = on;
    impl_->redraw_all();
}

int MdDisp::SetImgType(int type, HIMG image) {
    const platform::Picture* picture = GetImgPicture(image);
    if (!picture) return 0;
    const CsGuard guard(impl_->lock);
    impl_->images[type] = picture->copy(picture->bounds());
    return IsCreated();
}

int MdDisp::SetIconImg(int size, HIMG strip, const SIZE& icon) {
    const CsGuard guard(impl_->lock);
    return impl_->overlay.set_strip(size, strip, icon);
}

int MdDisp::SetIconType(int type, int place_in_strips) {
    const CsGuard guard(impl_->lock);
    impl_->overlay.cut_icon(type, place_in_strips);
    return 1;
}

void MdDisp::SetDateFormat(const char16_t* format) {
    const CsGuard guard(impl_->lock);
    impl_->overlay.set_date_format(format);
    impl_->redraw_all();
}

void MdDisp::SetTimeFormat(const char16_t* format) {
    const CsGuard guard(impl_->lock);
    impl_->overlay.set_time_format(format);
    impl_->redraw_all();
}

void MdDisp::SetRecTypeOsd(uint32_t record_type, char16_t letter) {
    const CsGuard guard(impl_->lock);
    impl_->overlay.set_letter(record_type, letter);
}

void MdDisp::SetDispWmark(int32_t process, int on) {
    const CsGuard guard(impl_->lock);
    impl_->overlay.show_watermarks(process, on);
}

}  // namespace zn
