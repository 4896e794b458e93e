// Draws the display's positions: picture or status image, overlay, selection. A position is drawn
// whole and in one step, straight into the window's picture, by whichever thread has changed it.
#include <algorithm>

#include "client/media/display/display_impl.h"
#include "media/base/video_formats.h"
#include "platform/desktop/tree/painting.h"
#include "platform/drawing/drawing.h"
#include "platform/fitted.h"

namespace zn {
namespace {

using namespace platform;

class WindowDc {
 public:
    explicit WindowDc(HWND window) : dc_(get_dc(window)) {}
    ~WindowDc() { release_dc(dc_); }
    WindowDc(const WindowDc&) = delete;
    WindowDc& operator=(const WindowDc&) = delete;
    operator HDC() const { return dc_; }

 private:
    const HDC dc_;
};

int status_image(const CamView& view) {
    if (view.shows_picture()) return MdDisp::kImgNone;
    if (view.type & kCameraIp && view.state & kCameraNotConnected) return MdDisp::kImgNotConnected;
    if (view.state & kCameraCovert) return MdDisp::kImgCovert;
    if (view.state & kCameraOff) return MdDisp::kImgNotInUse;
    return view.state & kCameraVideoLoss ? MdDisp::kImgNoSignal : MdDisp::kImgNotConnected;
}

// Returns the part of the picture that the cell shows, in the picture's own pixels, which need not
// be square. `size` is the picture's size in these pixels. `square` is its size with square pixels,
// and this is the size that the zoom's factors enlarge.
RECT zoomed_part(const MdDispImpl::Zoom& zoom, const RECT& cell, SIZE size, SIZE square) {
    const float scale_x = zoom.scale_x * square.cx / size.cx;
    const float scale_y = zoom.scale_y * square.cy / size.cy;
    if (!(scale_x > 0 && scale_y > 0)) return {};
    const auto back = [](int length, float scale) {
        return static_cast<int>(std::clamp(length / scale + 0.5f, 0.f, 1e6f));
    };
    return CRect({back(zoom.offset.x, scale_x), back(zoom.offset.y, scale_y)},
                 SIZE{back(width_of(cell), scale_x), back(height_of(cell), scale_y)});
}

void fill_around(HDC dc, const RECT& whole, const RECT& hole) {
    const SavedDc saved(dc);
    ExcludeClipRect(dc, hole.left, hole.top, hole.right, hole.bottom);
    fill_rect(dc, whole, look::kVideo);
}

void draw_selection(HDC dc, const RECT& cell) {
    Draw3dRect(dc, cell, look::kSelection, look::kSelection);
    Draw3dRect(dc, inflated(cell, -1, -1), look::kSelection, look::kSelection);
}

}  // namespace

std::optional<RECT> MdDispImpl::scale(int position, const ViewPicture& picture, const RECT& cell) {
    const uint16_t resolution = picture.format.resolution;
    const SIZE size = frame_size(resolution), square = square_size(resolution);
    const RECT part = zoom ? zoomed_part(*zoom, cell, size, square) : RECT{0, 0, size.cx, size.cy};
    const RECT place = zoom ? cell : fitted(cell, square);
    const bool scaled = picture.bytes() && scaler_.scale(position, picture.bytes(), size, part,
                                                         {width_of(place), height_of(place)});
    return scaled ? std::optional(place) : std::nullopt;
}

// Clears the cell first: where there is no such image, the old picture must not stay.
void MdDispImpl::draw_image(HDC dc, const RECT& cell, int image) {
    fill_rect(dc, cell, look::kVideo);
    const auto found = images.find(image);
    if (image != MdDisp::kImgNone && found != images.end()) draw_plate(dc, cell, *found->second);
}

void MdDispImpl::draw_position(HDC dc, int position) {
    const std::optional<RECT> place = position_rect(position);
    if (!place) return;
    const RECT cell = in_window(*place);
    if (zoom) fill_around(dc, in_window(rect), cell);
    if (!RectVisible(dc, &cell)) return;
    CamView* view = view_at(position);
    const bool selected = view && current()->selection.contains(position);
    if (logo) view = nullptr;

    const ViewPicture* picture = view ? &picture_of(*view, position) : nullptr;
    const std::optional<RECT> scaled =
        view && view->shows_picture() ? scale(position, *picture, cell) : std::nullopt;
    const Overlay::Plan plan =
        view ? overlay.plan(*view, *picture, cell, current()->division) : Overlay::Plan{};

    const SavedDc saved(dc);
    IntersectClipRect(dc, cell.left, cell.top, cell.right, cell.bottom);
    draw_at_once(dc, [&] {
        if (scaled) {
            fill_around(dc, cell, *scaled);
            scaler_.draw(dc, *scaled);
        } else {
            draw_image(dc, cell, view ? status_image(*view) : MdDisp::kImgLogo);
        }
        if (selected) draw_selection(dc, cell);
        overlay.draw(dc, plan);
    });
}

void MdDispImpl::paint(HDC dc) {
    if (!draws() || !current()) return;
    if (all_covert) return draw_image(dc, in_window(rect), MdDisp::kImgAllCovert);
    for (int position = 0; position < DispPage::kSlots; ++position) {
        if (is_on_screen(position)) draw_position(dc, position);
    }
}

void MdDispImpl::redraw(int position) {
    if (draws() && window && !all_covert && is_on_screen(position))
        draw_position(WindowDc(window), position);
}

void MdDispImpl::redraw(const UCAMID& camera) {
    if (!current()) return;
    for (const int position : current()->positions_of(camera)) redraw(position);
}

void MdDispImpl::redraw_all() {
    if (window && (!suppressed || all_covert)) paint(WindowDc(window));
}

void MdDisp::onPaint(HDC dc) {
    const CsGuard guard(impl_->lock);
    impl_->paint(dc);
}

void MdDisp::RedrawAllView() {
    const CsGuard guard(impl_->lock);
    impl_->redraw_all();
}

void MdDisp::RedrawView(int position) {
    const CsGuard guard(impl_->lock);
    impl_->redraw(position);
}

void MdDisp::SetRedraw(int suppress) {
    impl_->suppressed = std::max(impl_->suppressed + (suppress ? 1 : -1), 0);
}

}  // namespace zn
