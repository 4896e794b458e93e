#include "gui/res/elements.h"

#include "common/text/value_text.h"
#include "gui/res/vocabulary.h"

namespace zn {
namespace {

constexpr uint32_t kVisible = 0x10000000, kMinimize = 0x20000000, kChild = 0x40000000,
                   kPopup = 0x80000000, kAppWindow = 0x40000;

std::array<uint32_t, 4> four_numbers(const char16_t* text) {
    std::array<uint32_t, 4> numbers;
    Str2Uint(text, numbers.data(), numbers.size(), 0);
    return numbers;
}

}  // namespace

uint32_t ResControl::GetCtrlType() const { return GetCtrlTypeValue(text(u"type")); }

uint32_t ResControl::GetStyle() const {
    const uint32_t type = GetCtrlType();
    uint32_t style =
        (is(u"visible", u"false") ? 0 : kVisible) | (is(u"child", u"false") ? 0 : kChild);
    for (uint32_t i = 0; const char16_t* word = GetCtrlStyleName(i, type); ++i) {
        if (flag(word)) style |= GetCtrlStyleVaule(word, type);
    }
    return style;
}

uint32_t ResControl::GetExtendStyle() const {
    const uint32_t type = GetCtrlType();
    uint32_t style = 0;
    for (uint32_t i = 0; const char16_t* word = GetCtrlExStyleName(i, type); ++i) {
        if (flag(word)) style |= GetCtrlExStyleVaule(word, type);
    }
    return style;
}

std::vector<POINT> ResPolygon::GetRgnPoint() const {
    std::vector<POINT> points((words(u"rgn").size() + 1) / 2);
    if (!points.empty()) Str2Point(text(u"rgn"), points.data(), points.size(), {});
    return points;
}

uint32_t ResDock::GetSide() const {
    uint32_t sides;
    Str2DockSide(text(u"side"), &sides);
    return sides;
}

int ResPanel::GetRsz(ResRcRule& rule) const {
    if (!text(u"rsz")) return 0;
    rule = placement(u"rsz");
    return 1;
}

uint32_t ResPanel::GetStyle() const {
    return flag(u"minimize") * kMinimize | flag(u"popup") * kPopup | flag(u"appwnd") * kAppWindow;
}

const ResStatusbar* ResFrame::GetStatusbar() const {
    const ResList<ResStatusbar> bars = list<ResStatusbar>();
    return bars.empty() ? nullptr : bars[0];
}

uint8_t ResAccelItem::GetVirt() const {
    constexpr uint8_t kVirtualKey = 1, kShift = 4, kControl = 8, kAlt = 0x10;
    return kVirtualKey | flag(u"shift") * kShift | flag(u"ctrl") * kControl | flag(u"alt") * kAlt;
}

std::array<COLORREF, 2> ResGradation::GetColor() const {
    std::array<COLORREF, 2> colours;
    Str2Color(text(u"color"), colours.data(), colours.size(), 0);
    return colours;
}

uint32_t ResGradation::GetDirect() const {
    uint32_t direction;
    Str2Direct(text(u"direct"), &direction);
    return direction;
}

std::array<uint32_t, 4> ResImage::GetHorzPoint() const { return four_numbers(text(u"horz")); }
std::array<uint32_t, 4> ResImage::GetVertPoint() const { return four_numbers(text(u"vert")); }

}  // namespace zn
