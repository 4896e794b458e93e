// Pictures by number, each a part of an image file: icons of items, frames of an animation, symbols
// on a map. A copy shares the images.
#pragma once

#include <vector>

#include "gui/engine/drawings/draw_item.h"

namespace platform {
class CImageList;
}

namespace zn {

class ImgList {
 public:
    void Create(int width, int height) { size_ = {width, height}; }
    int GetWidth() const { return size_.cx; }
    int GetHeight() const { return size_.cy; }
    int GetCount() const { return static_cast<int>(images_.size()); }
    SIZE GetSize(int index) const;  // of the image's part; for an unknown index, Create's size
    void SetMaskColor(COLORREF colour) { mask_ = colour; }
    COLORREF GetMaskColor() const { return mask_; }

    // Both answer the image's index. An index that no image has means the end of the list. An image
    // whose file is missing paints nothing.
    int InsertImg(int index, const char16_t* path, const RECT* part);
    int AddImg(const char16_t* path, const RECT* part) { return InsertImg(-1, path, part); }
    int RemImg(int index);
    void RemAllImgs() { images_.clear(); }

    // The overlay is the index of a second image, which is painted over the first.
    void DrawImg(HDC dc, int index, const RECT* target, int overlay = -1, int alpha = -1) const;
    void DrawImg(HDC dc, int index, const POINT* at, int overlay = -1, int alpha = -1) const;
    // Paints the image turned counter-clockwise, with its middle on the point. The overlay is not
    // turned, and has its corner on the point.
    void DrawAngleImg(HDC dc, int index, const POINT* at, int degrees, int overlay = -1,
                      int alpha = -1) const;

    // Copies the images for native controls. The mask colour is transparent in images without
    // alpha. 0 when empty.
    int CopyTo(platform::CImageList& list) const;

 private:
    struct Entry {
        SharedImg image;
        RECT part;
    };
    const Entry* find(int index) const;

    std::vector<Entry> images_;
    SIZE size_{};
    COLORREF mask_ = 0;
};

}  // namespace zn
