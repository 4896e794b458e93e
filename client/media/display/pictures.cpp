// The way of a picture from a media process into its view, and out again to the console.
#include <algorithm>
#include <utility>

#include "client/media/display/display_impl.h"
#include "media/base/video_formats.h"
#include "platform/windows/message.h"

namespace zn {
namespace {

size_t planar_bytes(VIDDATFMT format) { return vdf_calc_size(format.resolution, kDecodedYvu); }

SharedBytes if_whole(SharedBytes bytes, VIDDATFMT format) {
    return bytes && planar_bytes(format) && bytes->size() >= planar_bytes(format) ? bytes : nullptr;
}

void store(ViewPicture& picture, const MdDisp::Frame& frame) {
    picture.kept = if_whole(frame.kept, frame.format);
    picture.deinterlaced = nullptr;
    const bool lent = frame.data && !frame.kept && !frame.no_signal;
    picture.copy.assign(frame.data, frame.data + (lent ? planar_bytes(frame.format) : 0));
    // An emptied view keeps its format, so that its zoom can follow the size of the next picture.
    if (frame.format.resolution) picture.format = frame.format;
    picture.time = frame.time;
    picture.watermarked = frame.watermarked;
    picture.damaged = frame.damaged;
}

void post_format(MdDispImpl& display, const UCAMID& camera, uint16_t resolution) {
    const auto message = display.messages.find(MdDisp::kEvtFormat);
    if (message == display.messages.end()) return;
    const auto drop = [](Param, Param record) { delete reinterpret_cast<UCAMID*>(record); };
    const auto record = reinterpret_cast<Param>(new UCAMID(camera));
    if (!platform::post_message(display.event_window, message->second, resolution, record, drop))
        drop(0, record);
}

// The same part of the scene stays on the screen when the picture changes its size.
void follow_size(MdDispImpl::Zoom& zoom, SIZE before, SIZE now) {
    if (before.cx == 0 || now.cx == 0) return;
    zoom.scale_x *= static_cast<float>(before.cx) / now.cx;
    zoom.scale_y *= static_cast<float>(before.cy) / now.cy;
}

}  // namespace

ViewPicture& MdDispImpl::picture_of(CamView& view, int position) const {
    return view.pictures[type == MdDisp::kTypeSequence ? position : 0];
}

ViewPicture* MdDispImpl::picture_at(int position) {
    CamView* view = view_at(position);
    return view ? &picture_of(*view, position) : nullptr;
}

void MdDispImpl::deinterlace_full_view() {
    for (auto& [camera, view] : views) {
        for (auto& [position, picture] : view.pictures) picture.deinterlaced = nullptr;
    }
    ViewPicture* picture = current() ? picture_at(current()->full_view) : nullptr;
    if (picture && picture->kept)
        picture->deinterlaced = deinterlacer.apply(*picture->kept, picture->format);
}

int MdDisp::IsDispFrame(const UCAMID& camera) const {
    const CsGuard guard(impl_->lock);
    const DispPage* page = impl_->current();
    return page && is_camera(camera) && std::ranges::count(page->slots, camera) > 0;
}

int MdDisp::onDispFrame(const UCAMID& camera, const Frame& frame) {
    MdDispImpl& display = *impl_;
    const CsGuard guard(display.lock);
    const DispPage* page = display.current();
    CamView* view = display.view(camera);
    if (!page || !view) return 0;
    const bool in_sequence = display.type == kTypeSequence;
    if (in_sequence) {
        if (display.last_in_sequence == std::pair(camera, frame.time)) return 0;
        display.last_in_sequence = {camera, frame.time};
        display.sequence_position = (display.sequence_position + 1) % page->division;
    }

    ViewPicture& picture = display.picture_of(*view, display.sequence_position);
    const uint16_t old_resolution = picture.format.resolution;
    store(picture, frame);
    if (picture.format.resolution != old_resolution) {
        post_format(display, camera, picture.format.resolution);
        if (display.zoom && display.picture_at(display.zoom->position) == &picture) {
            follow_size(*display.zoom, square_size(old_resolution),
                        square_size(picture.format.resolution));
        }
    }
    if (display.picture_at(page->full_view) == &picture) display.deinterlace_full_view();

    const uint32_t old_state = view->state;
    view->state = frame.no_signal ? old_state | kCameraVideoLoss : old_state & ~kCameraVideoLoss;
    if (frame.text) view->text = frame.text;
    const bool was_waiting =
        std::exchange(view->buffering, false) | std::exchange(view->link_lost, false);
    const bool same_status_image = !view->shows_picture() && view->state == old_state;
    if (same_status_image && view->live && !was_waiting) return 1;
    if (in_sequence) {
        display.redraw(display.sequence_position);
    } else {
        display.redraw(camera);
    }
    return 1;
}

int MdDisp::GetViewImg(int position, const uint8_t*& bytes, VIDDATFMT* format, utime* time) {
    const CsGuard guard(impl_->lock);
    ViewPicture* picture = impl_->picture_at(position);
    if (!picture) return 0;
    picture->handed_out = picture->deinterlaced ? picture->deinterlaced : picture->kept;
    bytes = picture->handed_out ? picture->handed_out->data() : nullptr;
    if (format) *format = picture->format;
    if (time) *time = picture->time;
    return 1;
}

int MdDisp::GetImgSize(int position, SIZE& size) const {
    const CsGuard guard(impl_->lock);
    const ViewPicture* picture = impl_->picture_at(position);
    if (!picture || planar_bytes(picture->format) == 0) return 0;
    size = square_size(picture->format.resolution);
    return 1;
}

int MdDisp::IsCloseUp(const UCAMID& camera, bool first_position) const {
    const CsGuard guard(impl_->lock);
    const DispPage* page = impl_->current();
    return page && page->camera_at(first_position ? 0 : page->full_view) == camera;
}

SharedBytes MdDisp::GetKeptImg(int position, VIDDATFMT& format) const {
    const CsGuard guard(impl_->lock);
    const ViewPicture* picture = impl_->picture_at(position);
    if (!picture) return nullptr;
    format = picture->format;
    return picture->kept;
}

void MdDisp::UpdateViewImg(int position, SharedBytes bytes) {
    const CsGuard guard(impl_->lock);
    ViewPicture* picture = impl_->picture_at(position);
    if (!picture) return;
    picture->kept = if_whole(std::move(bytes), picture->format);
    impl_->deinterlace_full_view();
    impl_->redraw(position);
}

void MdDisp::SetDeintFilter(int kind) {
    const CsGuard guard(impl_->lock);
    impl_->deinterlacer.set_kind(kind);
    impl_->deinterlace_full_view();
    impl_->redraw(GetFullViewPos());
}

int MdDisp::GetDeintFilter() const { return impl_->deinterlacer.kind(); }

}  // namespace zn
