#include "gui/engine/drawings/drawing.h"

#include "gui/engine/drawings/caches.h"
#include "platform/geometry.h"

namespace zn {
namespace {

constexpr uint32_t kWithoutState = 0xFFFFFF;

}  // namespace

ImgSource::ImgSource(const char16_t* path) : image(img_lib().GetImg(path)) {}

int Drawing::Add(uint32_t key, std::unique_ptr<DrawItem> item) {
    if (!item) return 0;
    items_[key] = std::move(item);
    return 1;
}

int Drawing::AddColor(uint32_t key, COLORREF colour) { return Add(key, make_color_item(colour)); }

int Drawing::AddGradation(uint32_t key, COLORREF start, COLORREF end, uint32_t direction) {
    return Add(key, make_gradation_item(start, end, direction));
}

int Drawing::AddImage(uint32_t key, const ImgSource& source, const RECT* part) {
    return Add(key, make_image_item(source.image, part));
}

int Drawing::AddPattern(uint32_t key, const ImgSource& source, const RECT* part) {
    return Add(key, make_pattern_item(source.image, part));
}

int Drawing::AddRszImage(uint32_t key, const ImgSource& source, const RECT* part, RszMarks horz,
                         RszMarks vert) {
    return Add(key, make_rsz_image_item(source.image, part, horz, vert));
}

int Drawing::AddIcon(uint32_t key, const char16_t* path, int width, int height) {
    return Add(key, make_icon_item(LoadIconW(path, width, height), true));
}

int Drawing::AddIcon(uint32_t key, HICON borrowed) {
    return Add(key, make_icon_item(borrowed, false));
}

DrawItem* Drawing::GetDrawItem(uint32_t key, int fallback) const {
    auto found = items_.find(key);
    if (found == items_.end() && fallback) found = items_.find(key & kWithoutState);
    return found == items_.end() ? nullptr : found->second.get();
}

int Drawing::GetWidth(uint32_t key) const {
    const DrawItem* const item = GetDrawItem(key);
    return item ? item->GetSize().cx : 0;
}

int Drawing::GetHeight(uint32_t key) const {
    const DrawItem* const item = GetDrawItem(key);
    return item ? item->GetSize().cy : 0;
}

int Drawing::GetWidth(uint32_t key, int column, int row) const {
    const DrawItem* const item = GetDrawItem(key);
    return item ? item->GetPieceSize(column, row).cx : 0;
}

int Drawing::GetHeight(uint32_t key, int column, int row) const {
    const DrawItem* const item = GetDrawItem(key);
    return item ? item->GetPieceSize(column, row).cy : 0;
}

int Drawing::IsHasAlpha(uint32_t key) const {
    const DrawItem* const item = GetDrawItem(key);
    return item && item->IsHasAlpha();
}

COLORREF Drawing::GetColor(uint32_t key) const {
    const DrawItem* const item = GetDrawItem(key);
    return item && item->IsType(kColorItem) ? item->GetColor() : 0;
}

int Drawing::GetColor(uint32_t key, COLORREF& start, COLORREF& end) const {
    const DrawItem* const item = GetDrawItem(key);
    if (!item || !item->IsType(kGradationItem)) return 0;
    start = item->GetColor();
    end = item->GetColor2();
    return 1;
}

int Drawing::SetColor(uint32_t key, COLORREF colour) {
    DrawItem* const item = GetDrawItem(key);
    if (!item || !item->IsType(kColorItem)) return 0;
    item->SetColor(colour);
    return 1;
}

void Drawing::Draw(uint32_t key, HDC dc, const RECT& rect, int alpha) const {
    const DrawItem* const item = GetDrawItem(key);
    if (item && !platform::is_empty(rect)) item->Draw(dc, rect, alpha);
}

void Drawing::DrawAt(uint32_t key, HDC dc, POINT at, int alpha) const {
    if (const DrawItem* const item = GetDrawItem(key)) item->DrawAt(dc, at, alpha);
}

void Drawing::DrawCentered(uint32_t key, HDC dc, const RECT& rect, int alpha) const {
    const POINT at{rect.left + (platform::width_of(rect) - GetWidth(key)) / 2,
                   rect.top + (platform::height_of(rect) - GetHeight(key)) / 2};
    DrawAt(key, dc, at, alpha);
}

}  // namespace zn
