#include "common/drawing/images.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "platform/drawing/classes/cdc.h"
#include "platform/drawing/colours.h"
#include "platform/drawing/icons.h"
#include "platform/drawing/module/painter.h"

namespace zn {

using platform::CRect;

struct Image {
    std::shared_ptr<platform::Picture> picture;  // never changed, so clones share it
    unsigned flags = kImgRgb;
    SIZE dots_per_inch{platform::kScreenDotsPerInch, platform::kScreenDotsPerInch};
    bool cached = false;
    std::vector<uint8_t> locked{};  // the rows that LockImgData gave out
};

namespace {

HIMG image_of(const platform::DecodedImage& decoded) {
    if (!decoded.picture) return nullptr;
    return new Image{
        decoded.picture,
        kImgReadOnly | (decoded.grey ? kImgGrey : kImgRgb) | (decoded.has_alpha ? kImgHasAlpha : 0),
        decoded.dots_per_inch};
}

RECT part_of(HIMG image, const RECT* part) {
    return platform::IsRectEmpty(part) ? image->picture->bounds() : *part;
}

RECT part_from(HIMG image, const POINT* from) {
    return {from ? from->x : 0, from ? from->y : 0, GetImgWidth(image), GetImgHeight(image)};
}

void draw_at(HDC dc, POINT at, HIMG image, const CRect& part, int opacity) {
    draw_picture(dc, CRect(at, part.Size()), *image->picture, part, opacity);
}

BITMAPINFO rows_from_the_top(HIMG image) {
    BITMAPINFO info;
    Fill_Rgb24_BitmapInfo(&info, GetImgWidth(image), GetImgHeight(image));
    info.bmiHeader.biHeight = -info.bmiHeader.biHeight;
    return info;
}

}  // namespace

bool InitDraw() { return static_cast<bool>(platform::PainterUse()); }
void ReleaseDraw() {}

HIMG LoadImg(const char16_t* path) { return image_of(platform::decode_image_file(path)); }

HIMG LoadImg(const void* file_bytes, int length) {
    return length < 0 ? nullptr : image_of(platform::decode_image(file_bytes, length));
}

HIMG LoadImg(const void* rgb24, int width, int height) {
    BITMAPINFO info;
    platform::CBitmap bitmap;
    if (!Fill_Rgb24_BitmapInfo(&info, width, height) ||
        !bitmap.Attach(CreateDIBitmap(&info, rgb24))) {
        return nullptr;
    }
    return new Image{bitmap_picture(bitmap)};
}

HIMG LoadOemImg(int id) {
    constexpr int kSize = 20;
    constexpr struct {
        int id;
        const char16_t* symbol;
    } kSigns[] = {
        {kOemCombo, u"expand_more"},
        {kOemRestore, u"filter_none"},
        {kOemMaximise, u"crop_square"},
        {kOemMinimise, u"remove"},
        {kOemLeftArrow, u"chevron_left"},
        {kOemRightArrow, u"chevron_right"},
        {kOemDownArrow, u"expand_more"},
        {kOemUpArrow, u"expand_less"},
        {kOemClose, u"close"},
        {kOemCheck, u"check"},
    };
    const auto sign = std::ranges::find(kSigns, id, &std::remove_cvref_t<decltype(*kSigns)>::id);
    if (sign == std::end(kSigns)) return nullptr;
    const auto picture = std::make_shared<platform::Picture>(kSize, kSize, 0);
    const HDC dc = platform::make_dc({picture, {}, picture->bounds(), nullptr});
    draw_symbol(dc, picture->bounds(), sign->symbol, kSize, platform::look::kText);
    DeleteDC(dc);
    return new Image{picture, kImgRgb | kImgHasAlpha};
}

HIMG CloneImg(HIMG image, const RECT* part) {
    if (!image) return nullptr;
    const RECT wanted = part ? *part : image->picture->bounds();
    if (is_empty(wanted) || intersection(wanted, image->picture->bounds()) != wanted)
        return nullptr;
    const bool whole = wanted == image->picture->bounds();
    return new Image{whole ? image->picture : image->picture->copy(wanted),
                     image->flags & ~kImgReadOnly, image->dots_per_inch};
}

HIMG CloneImg(HIMG image) { return CloneImg(image, nullptr); }
void DestroyImg(HIMG image) { delete image; }

int GetImgWidth(HIMG image) { return image ? image->picture->width() : 0; }
int GetImgHeight(HIMG image) { return image ? image->picture->height() : 0; }

int GetImgSize(HIMG image, int* width, int* height) {
    if (width) *width = GetImgWidth(image);
    if (height) *height = GetImgHeight(image);
    return image != nullptr;
}

unsigned GetImgFlag(HIMG image) { return image ? image->flags : 0; }
int IsImgFlag(HIMG image, unsigned bits) { return (GetImgFlag(image) & bits) != 0; }

int CachedImg(HIMG image) {
    constexpr SIZE kScreen{platform::kScreenDotsPerInch, platform::kScreenDotsPerInch};
    if (!image || image->cached || image->dots_per_inch != kScreen) return 0;
    image->cached = true;
    return 1;
}

int IsCachedImg(HIMG image) { return image && image->cached; }

void UncachedImg(HIMG image) {
    if (image) image->cached = false;
}

int LockImgData(HIMG image, Param* lock, uint8_t** pixels) {
    if (!image || !lock || !pixels || !image->locked.empty()) return 0;
    const platform::Picture& picture = *image->picture;
    const size_t stride = (picture.width() * size_t{3} + 3) / 4 * 4;
    image->locked.resize(stride * picture.height());
    for (int y = 0; y < picture.height(); ++y) {
        uint8_t* to = &image->locked[y * stride];
        for (int x = 0; x < picture.width(); ++x, to += 3) {
            const platform::Pixel pixel = picture.row(y)[x];
            to[0] = pixel, to[1] = pixel >> 8, to[2] = pixel >> 16;
        }
    }
    *pixels = image->locked.data();
    *lock = reinterpret_cast<Param>(*pixels);
    return 1;
}

int UnlockImgData(HIMG image, Param lock) {
    if (!image || !lock || lock != reinterpret_cast<Param>(image->locked.data())) return 0;
    const BITMAPINFO info = rows_from_the_top(image);
    platform::CBitmap bitmap;
    if (!bitmap.Attach(CreateDIBitmap(&info, image->locked.data()))) return 0;
    image->picture = bitmap_picture(bitmap);
    image->flags &= ~kImgHasAlpha;
    image->locked = std::vector<uint8_t>();
    return 1;
}

const platform::Picture* GetImgPicture(HIMG image) {
    return image ? image->picture.get() : nullptr;
}

void DrawImage(HDC dc, const POINT* at, HIMG image, int opacity) {
    if (at && image) draw_at(dc, *at, image, image->picture->bounds(), opacity);
}

void DrawImage(HDC dc, const POINT* at, HIMG image, const POINT* from, int opacity) {
    if (at && image) draw_at(dc, *at, image, part_from(image, from), opacity);
}

void DrawImage(HDC dc, const POINT* at, HIMG image, const RECT* part, int opacity) {
    if (at && image) draw_at(dc, *at, image, part_of(image, part), opacity);
}

void DrawImage(HDC dc, const RECT* target, HIMG image, int opacity) {
    if (target && image)
        draw_picture(dc, *target, *image->picture, image->picture->bounds(), opacity);
}

void DrawImage(HDC dc, const RECT* target, HIMG image, const POINT* from, int opacity) {
    if (target && image)
        draw_picture(dc, *target, *image->picture, part_from(image, from), opacity);
}

void DrawImage(HDC dc, const RECT* target, HIMG image, const RECT* part, int opacity) {
    if (target && image) draw_picture(dc, *target, *image->picture, part_of(image, part), opacity);
}

void DrawAngleImage(HDC dc, const POINT* centre, HIMG image, int degrees, int opacity) {
    DrawAngleImage(dc, centre, image, nullptr, degrees, opacity);
}

void DrawAngleImage(HDC dc, const POINT* centre, HIMG image, const RECT* part, int degrees,
                    int opacity) {
    if (!centre || !image) return;
    const RECT source = part_of(image, part);
    const int half_width = width_of(source) / 2, half_height = height_of(source) / 2;
    const double angle = degrees * std::numbers::pi / 180, sine = std::sin(angle),
                 cosine = std::cos(angle);
    const auto turned = [&](int x, int y) {
        return platform::Parallelogram::Corner{
            static_cast<float>(centre->x + cosine * x + sine * y),
            static_cast<float>(centre->y + cosine * y - sine * x)};
    };
    const platform::Parallelogram target{turned(-half_width, -half_height),
                                         turned(half_width, -half_height),
                                         turned(-half_width, half_height)};
    draw_turned_picture(dc, target, *image->picture, source, opacity);
}

void DrawPattern(HDC dc, const RECT* target, HIMG image, int opacity) {
    DrawPattern(dc, target, image, nullptr, opacity);
}

void DrawPattern(HDC dc, const RECT* target, HIMG image, const RECT* part, int opacity) {
    if (target && image) tile_picture(dc, *target, *image->picture, part_of(image, part), opacity);
}

int Fill_Rgb24_BitmapInfoHeader(BITMAPINFOHEADER* header, int width, int height) {
    if (!header || width <= 0 || height <= 0) return 0;
    *header = {};
    header->biSize = sizeof *header;
    header->biWidth = width;
    header->biHeight = height;
    header->biPlanes = 1;
    header->biBitCount = 24;
    return 1;
}

int Fill_Rgb24_BitmapInfo(BITMAPINFO* info, int width, int height) {
    if (!info) return 0;
    *info = {};
    return Fill_Rgb24_BitmapInfoHeader(&info->bmiHeader, width, height);
}

HBITMAP CreateBitmapHandle(HDC dc, const void* pixels, const BITMAPINFO* info) {
    return dc ? CreateDIBitmap(info, pixels) : nullptr;
}

HBITMAP CreateBitmapHandle(HDC dc, const void* rgb24, int width, int height) {
    BITMAPINFO info;
    return Fill_Rgb24_BitmapInfo(&info, width, height) ? CreateBitmapHandle(dc, rgb24, &info)
                                                       : nullptr;
}

int GetRgb24FromBitmapHandle(HDC dc, HBITMAP bitmap, const BITMAPINFO* info, void* pixels) {
    return dc && GetDIBits(bitmap, info, pixels) > 0;
}

}  // namespace zn
