#include "gui/controls/cameras/thumb_ctrl.h"

#include <algorithm>
#include <utility>

#include "common/time/time_format.h"
#include "media/image/jpeg.h"
#include "platform/drawing/drawing.h"
#include "platform/fitted.h"

namespace zn {
namespace {

constexpr SIZE kLargestCopy{176, 144};
constexpr int kCopyQuality = 90;
constexpr int kGap = 2, kPadding = 4, kTimeHeight = 18;

// A small copy, in which each pixel is the mean of those that it stands for. As a JPEG it takes a
// tenth of the room, and a search can find thousands of pictures.
std::vector<uint8_t> reduced_copy(const uint8_t* pixels, int width, int height) {
    if (!pixels || width <= 0 || height <= 0) return {};
    const RECT fit = fitted({0, 0, kLargestCopy.cx, kLargestCopy.cy}, {width, height});
    const int across = std::min(width, width_of(fit)), down = std::min(height, height_of(fit));
    const int stride = (across * 3 + 3) & ~3;
    std::vector<uint8_t> copy(stride * down);
    for (int y = 0; y < down; ++y) {
        for (int x = 0; x < across; ++x) {
            const RECT from{x * width / across, y * height / down, (x + 1) * width / across,
                            (y + 1) * height / down};
            int sums[3] = {};
            for (int row = from.top; row < from.bottom; ++row) {
                const uint8_t* pixel = pixels + (static_cast<size_t>(row) * width + from.left) * 3;
                for (int n = width_of(from); n > 0; --n) {
                    for (int& sum : sums) sum += *pixel++;
                }
            }
            for (int i = 0; i < 3; ++i)
                copy[y * stride + x * 3 + i] = sums[i] / (width_of(from) * height_of(from));
        }
    }
    std::vector<uint8_t> file(jpeg_capacity(across, down));
    int length = 0;
    if (!RGB24_to_JPEG(copy.data(), file.data(), length, across, down, kCopyQuality)) return {};
    return {file.begin(), file.begin() + length};
}

}  // namespace

int ThumbCtrl::AddItem(const uint8_t* pixels, int width, int height, utime time, Param data) {
    items_.push_back({reduced_copy(pixels, width, height), time, data});
    content_changed();
    show(GetItemCount() - 1);
    return GetItemCount() - 1;
}

// Ignores a call from inside a kRemoved notification: the owner would free the same data twice.
void ThumbCtrl::RemAllItems() {
    if (std::exchange(removing_, true)) return;
    selected_ = -1;
    for (; !items_.empty(); items_.pop_back())
        Notify(kRemoved, GetItemCount() - 1, items_.back().data);
    removing_ = false;
    content_changed();
    repaint();
}

void ThumbCtrl::OnRelease(ReleaseEvent* event) {
    RemAllItems();
    ChartCtrl::OnRelease(event);
}

int ThumbCtrl::GetItemTime(int index, utime& time) const {
    return element_at(items_, index) && (time = items_[index].time, true);
}

void ThumbCtrl::SetCurSel(int index) {
    selected_ = element_at(items_, index) ? index : -1;
    selected_ >= 0 ? show(selected_) : repaint();
}

void ThumbCtrl::SetItemSize(int width, int height) {
    picture_size_ = {std::max(width, 1), std::max(height, 1)};
    content_changed();
    repaint();
}

void ThumbCtrl::_SetItemNull(HIMG taken_over) {
    no_picture_.reset(taken_over);
    repaint();
}

SIZE ThumbCtrl::cell_size() const {
    return {picture_size_.cx + 2 * (kGap + kPadding),
            picture_size_.cy + 2 * kGap + kPadding + kTimeHeight};
}

int ThumbCtrl::columns() const { return std::max(client().right / cell_size().cx, 1); }

RECT ThumbCtrl::cell_of(int index) const {
    const SIZE size = cell_size();
    return CRect({index % columns() * size.cx, index / columns() * size.cy}, size);
}

int ThumbCtrl::item_at(POINT point) const {
    point.y += scrolled();
    const int index = point.y / cell_size().cy * columns() + point.x / cell_size().cx;
    return element_at(items_, index) && contains(cell_of(index), point) ? index : -1;
}

void ThumbCtrl::show(int index) {
    reveal(cell_of(index).top, cell_of(index).bottom);
    repaint();
}

void ThumbCtrl::select_and_tell(int index, int32_t code) {
    if (!element_at(items_, index)) return;
    SetCurSel(index);
    Notify(code, index, items_[index].data);
}

int ThumbCtrl::OnMousePress(MouseEvent* event) {
    SetFocus();
    if (event->keys & MK_LBUTTON) select_and_tell(item_at(event->point), kSelected);
    return 1;
}

int ThumbCtrl::OnMouseDblClk(MouseEvent* event) {
    if (event->keys & MK_LBUTTON) select_and_tell(item_at(event->point), kDoubleClicked);
    return 1;
}

int ThumbCtrl::OnKeyPress(KeyEvent* event) {
    const int step = event->key == VK_LEFT    ? -1
                     : event->key == VK_RIGHT ? 1
                     : event->key == VK_UP    ? -columns()
                     : event->key == VK_DOWN  ? columns()
                                              : 0;
    if (!step) return ChartCtrl::OnKeyPress(event);
    const auto alive = life();
    const int before = selected_;
    select_and_tell(before < 0 ? 0 : before + step, kSelected);
    // A busy owner unselects the item. The next key must not begin at the first one again.
    if (*alive && selected_ < 0) SetCurSel(before);
    return 1;
}

void ThumbCtrl::paint(HDC dc, const Drawing& drawing) {
    const int top = scrolled();
    for (int index = top / cell_size().cy * columns(); index < GetItemCount(); ++index) {
        const RECT box = inflated(moved(cell_of(index), {0, -top}), -kGap, -kGap);
        if (box.top >= client().bottom) break;
        const Item& item = items_[index];
        const CRect picture({box.left + kPadding, box.top + kPadding}, picture_size_);
        drawing.Draw(index == selected_ ? IDDRI_THM_SELBOX : IDDRI_THM_BOX, dc, box);
        const OwnedImg copy(item.jpeg.empty() ? nullptr
                                              : LoadImg(item.jpeg.data(), count_of(item.jpeg)));
        if (copy) {
            SIZE size{};
            GetImgSize(copy.get(), &size.cx, &size.cy);
            fill_rect(dc, picture, platform::look::kVideo);
            DrawImage(dc, CRect(fitted(picture, size)), copy.get());
        } else if (no_picture_) {
            draw_plate(dc, picture, *GetImgPicture(no_picture_.get()));
        }
        draw_text(dc, TimeFormat().clock_of(item.time),
                  {box.left, picture.bottom, box.right, box.bottom}, IDDRI_THM_TCOLOR);
    }
}

std::u16string ThumbCtrl::Describe() const {
    std::u16string text;
    for (int index = 0; index < GetItemCount(); ++index)
        text +=
            (index == selected_ ? u"*" : u"") + TimeFormat().clock_of(items_[index].time) + u"\n";
    return text;
}

}  // namespace zn
