#include "app/panels/printing/img_prt_panel.h"

#include <algorithm>

#include "media/image/convert.h"
#include "platform/text/format.h"

namespace zn {
namespace {

constexpr int kPoints = 11;

}  // namespace

void ImgPrtPanel::SetCamId(int camera, const char16_t* name) {
    camera_ = format(u"[C%02d] %s", camera + 1, name ? name : u"");
}

// The widths of video are multiples of 4, so the rows need no padding.
void ImgPrtPanel::SetImg(const uint8_t* picture, int width, int height) {
    pixels_.clear();
    if (!picture || width <= 0 || width % 4 != 0 || height <= 0) return;
    size_ = {width, height};
    pixels_.resize(size_t{3} * width * height);
    YV12_to_RGB24(picture, pixels_.data(), width, height, 1);
}

std::vector<std::u16string> ImgPrtPanel::caption() const {
    std::vector<std::u16string> lines{product_, system_, camera_,
                                      time_ ? times_.moment_of(time_) : u""};
    std::erase(lines, u"");
    return lines;
}

int ImgPrtPanel::OnBeginPrint(CDC*, tagPrintInfo* info) {
    if (!*GetDocName()) SetDocName(camera_.c_str());
    info->page_count = 1;
    return !pixels_.empty();
}

int ImgPrtPanel::OnPagePrint(CDC* dc, tagPrintInfo*) {
    const HFONT font = CreateFontW(dc, u"Inter", kPoints, 0, 0);
    const HFONT before = dc->SelectObject(font);
    const std::vector<std::u16string> lines = caption();
    const int line_height = GetCharHeight(dc) * 5 / 4;

    // On a landscape page, the height is what limits the picture.
    const int room = dc->GetDeviceCaps(VERTRES) - line_height * static_cast<int>(lines.size() + 1);
    const int page_width = dc->GetDeviceCaps(HORZRES);
    const int width = std::min(page_width, MulDiv(room, size_.cx, size_.cy));
    const int height = MulDiv(width, size_.cy, size_.cx);
    DrawDibImage(dc, {0, 0, width, height}, pixels_.data(), size_.cx, size_.cy);

    dc->SetBkMode(TRANSPARENT);
    dc->SetTextColor(RGB(0, 0, 0));
    int top = height + line_height / 2;
    for (const std::u16string& line : lines) {
        RECT place{0, top, page_width, top += line_height};
        dc->DrawText(line.c_str(), -1, &place, DT_SINGLELINE | DT_NOPREFIX);
    }
    dc->SelectObject(before);
    DeleteObject(font);
    return 0;
}

}  // namespace zn
