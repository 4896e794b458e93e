// Small pictures of one size, by number: the icons of list views and headers.
#pragma once

#include <vector>

#include "platform/drawing/classes/cdc.h"

namespace platform {

constexpr uint32_t ILD_NORMAL = 0;
constexpr uint32_t ILD_TRANSPARENT = 0x1;
constexpr uint32_t ILD_BLEND50 = 0x4;  // pale, as an item that was cut

class CImageList {
 public:
    // Empties the list. The last three arguments change nothing: every list keeps full colour and
    // alpha, and grows as it must.
    bool Create(int width, int height, uint32_t flags = 0, int initial = 0, int growth = 0);
    bool DeleteImageList();

    // Each answers the number of the first new image, or -1. A strip holds images side by side.
    int Add(const CBitmap* strip, COLORREF transparent);
    int Add(const Picture& strip);
    int Add(HICON icon);

    int GetImageCount() const { return static_cast<int>(images_.size()); }
    CSize GetIconSize() const { return size_; }

    bool Draw(HDC dc, int image, POINT at, uint32_t style = ILD_NORMAL) const;
    bool Draw(const CDC* dc, int image, POINT at, uint32_t style = ILD_NORMAL) const;

 private:
    SIZE size_{};
    std::vector<std::shared_ptr<const Picture>> images_;
};

}  // namespace platform
