#include "client/media/backup/pictures/stamps.h"

#include "platform/drawing/dc.h"
#include "platform/drawing/picture.h"
#include "platform/drawing/text/text.h"
#include "platform/text/format.h"

namespace zn {
namespace {

using namespace platform;

constexpr int kBandHeight = 20, kCornerWidth = 90;
constexpr int kFull = 255;
constexpr int kBlackLuma = 16, kWhiteLuma = 235, kNoColour = 128;

struct OsdPlace {
    RECT rect;
    uint32_t format;
};

OsdPlace CalcOSDPosition(int width, int height, OsdPosition position) {
    const int top = height - kBandHeight;
    if (position == kOsdBottomLeft) return {{1, top, width - 1, height - 1}, DT_BOTTOM};
    if (position == kOsdBottomRight)
        return {{width - kCornerWidth, top, width - 1, height - 1}, DT_LEFT};
    return {{1, 1, width - 1, kBandHeight}, position == kOsdTopRight ? DT_RIGHT : DT_LEFT};
}

// Calls `paint(x, y, edge, text)` for each pixel that the text or its edge covers, with how much
// each covers, up to kFull. The text is drawn once; its edge is the pixels next to it.
template <class Paint>
void DrawEdgeText(int width, int height, const OsdText& osd, Paint paint) {
    constexpr int kMargin = 2;
    const auto [rect, format] = CalcOSDPosition(width, height, osd.position);
    const auto band =
        std::make_shared<Picture>(width_of(rect) + 2 * kMargin, height_of(rect) + 2 * kMargin);
    const POINT corner{rect.left - kMargin, rect.top - kMargin};
    const HDC dc = make_dc({band, {-corner.x, -corner.y}, Area(band->bounds()), {}});
    SetBkMode(dc, TRANSPARENT);
    SetTextColor(dc, 0xFFFFFF);
    DrawText(dc, osd.text, rect, format | DT_SINGLELINE | DT_NOPREFIX);
    DeleteDC(dc);

    const auto cover = [](Pixel pixel) { return static_cast<int>(pixel >> 8 & 0xFF); };
    const int left = std::max(1, -corner.x), right = std::min(band->width() - 1, width - corner.x);
    const int bottom = std::min(band->height() - 1, height - corner.y);
    for (int y = std::max(1, -corner.y); y < bottom; ++y) {
        const Pixel *above = band->row(y - 1), *row = band->row(y), *below = band->row(y + 1);
        for (int x = left; x < right; ++x) {
            const int edge =
                cover(above[x]) + cover(below[x]) + cover(row[x - 1]) + cover(row[x + 1]);
            if (edge || cover(row[x]))
                paint(corner.x + x, corner.y + y, std::min(edge, kFull), cover(row[x]));
        }
    }
}

void blend(uint8_t& value, int target, int cover) { value += (target - value) * cover / kFull; }

}  // namespace

void BakImgUtil::SetOSDRgb24(uint8_t* rgb, int width, int height, const tagOSDInfo& texts) {
    for (const OsdText& osd : texts) {
        DrawEdgeText(width, height, osd, [&](int x, int y, int edge, int text) {
            uint8_t* pixel = rgb + 3 * ((height - 1 - y) * width + x);
            for (int colour = 0; colour < 3; ++colour) {
                blend(pixel[colour], 0, edge);
                blend(pixel[colour], kFull, text);
            }
        });
    }
}

void BakImgUtil::SetOSDYv12(uint8_t* planar, int width, int height, utime time,
                            int32_t camera) const {
    const int pixels = width * height;
    const OsdText osd{kOsdTopLeft, format(u"[Cam%d] %s", camera + 1, time_text(time))};
    DrawEdgeText(width, height, osd, [&](int x, int y, int edge, int text) {
        blend(planar[y * width + x], kBlackLuma, edge);
        blend(planar[y * width + x], kWhiteLuma, text);
        uint8_t* colour = planar + pixels + y / 2 * (width / 2) + x / 2;
        blend(colour[0], kNoColour, text);
        blend(colour[pixels / 4], kNoColour, text);
    });
}

}  // namespace zn
