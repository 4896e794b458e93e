#include "gui/engine/drawings/img_list.h"

#include "gui/engine/drawings/caches.h"
#include "platform/drawing/classes/image_list.h"
#include "platform/drawing/picture.h"

namespace zn {

const ImgList::Entry* ImgList::find(int index) const {
    return index >= 0 && index < GetCount() ? &images_[index] : nullptr;
}

SIZE ImgList::GetSize(int index) const {
    const Entry* const entry = find(index);
    return entry ? SIZE{platform::CRect(entry->part).Size()} : size_;
}

int ImgList::InsertImg(int index, const char16_t* path, const RECT* part) {
    if (!find(index)) index = GetCount();
    images_.insert(images_.begin() + index, {img_lib().GetImg(path), part ? *part : RECT{}});
    return index;
}

int ImgList::RemImg(int index) {
    if (!find(index)) return 0;
    images_.erase(images_.begin() + index);
    return 1;
}

void ImgList::DrawImg(HDC dc, int index, const RECT* target, int overlay, int alpha) const {
    const Entry* const entry = find(index);
    if (!entry) return;
    DrawImage(dc, target, entry->image.get(), &entry->part, alpha);
    DrawImg(dc, overlay, target, -1, alpha);
}

void ImgList::DrawImg(HDC dc, int index, const POINT* at, int overlay, int alpha) const {
    const Entry* const entry = find(index);
    if (!entry) return;
    DrawImage(dc, at, entry->image.get(), &entry->part, alpha);
    DrawImg(dc, overlay, at, -1, alpha);
}

void ImgList::DrawAngleImg(HDC dc, int index, const POINT* at, int degrees, int overlay,
                           int alpha) const {
    const Entry* const entry = find(index);
    if (!entry) return;
    DrawAngleImage(dc, at, entry->image.get(), &entry->part, degrees, alpha);
    DrawImg(dc, overlay, at, -1, alpha);
}

// Copies the pixels with their alpha. Painting them over the mask colour instead would leave a rim
// of that colour at soft edges.
int ImgList::CopyTo(platform::CImageList& list) const {
    list.Create(size_.cx, size_.cy);
    for (const Entry& entry : images_) {
        platform::Picture cell(size_.cx, size_.cy, 0);
        const platform::Picture* const whole = GetImgPicture(entry.image.get());
        const auto part =
            whole ? whole->copy(platform::is_empty(entry.part) ? whole->bounds() : entry.part)
                  : nullptr;
        const bool masked = !IsImgFlag(entry.image.get(), kImgHasAlpha);
        for (int y = 0; part && part->width() > 0 && y < cell.height(); ++y) {
            const platform::Pixel* const row = part->row(y * part->height() / cell.height());
            for (int x = 0; x < cell.width(); ++x) {
                const platform::Pixel pixel = row[x * part->width() / cell.width()];
                if (!masked || pixel != platform::pixel_of(mask_)) cell.row(y)[x] = pixel;
            }
        }
        list.Add(cell);
    }
    return list.GetImageCount() > 0;
}

}  // namespace zn
