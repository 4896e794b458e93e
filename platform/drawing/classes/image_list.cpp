#include "platform/drawing/classes/image_list.h"

#include <algorithm>

#include "platform/drawing/picture.h"

namespace platform {
namespace {

constexpr int kHalfOpacity = 128;

}  // namespace

bool CImageList::Create(int width, int height, uint32_t, int, int) {
    DeleteImageList();
    if (width <= 0 || height <= 0) return false;
    size_ = {width, height};
    return true;
}

bool CImageList::DeleteImageList() {
    const bool existed = size_.cx > 0;
    *this = {};
    return existed;
}

int CImageList::Add(const CBitmap* strip, COLORREF transparent) {
    const auto picture = strip ? bitmap_picture(*strip) : nullptr;
    if (!picture) return -1;
    const auto masked = picture->copy(picture->bounds());
    std::replace(masked->row(0), masked->row(masked->height()), pixel_of(transparent), Pixel{0});
    return Add(*masked);
}

int CImageList::Add(const Picture& strip) {
    if (size_.cx == 0 || strip.width() < size_.cx) return -1;
    const int first = GetImageCount();
    for (int x = 0; x + size_.cx <= strip.width(); x += size_.cx) {
        images_.push_back(strip.copy(CRect({x, 0}, size_)));
    }
    return first;
}

int CImageList::Add(HICON icon) {
    IconInfo info;
    if (size_.cx == 0 || !GetIconInfo(icon, &info) || !info.picture) return -1;
    images_.push_back(info.picture);
    return GetImageCount() - 1;
}

bool CImageList::Draw(HDC dc, int image, POINT at, uint32_t style) const {
    if (image < 0 || image >= GetImageCount()) return false;
    const Picture& picture = *images_[image];
    draw_picture(dc, CRect(at, size_), picture, picture.bounds(),
                 style & ILD_BLEND50 ? kHalfOpacity : -1);
    return true;
}

bool CImageList::Draw(const CDC* dc, int image, POINT at, uint32_t style) const {
    return dc && Draw(dc->m_hDC, image, at, style);
}

}  // namespace platform
