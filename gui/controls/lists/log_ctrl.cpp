#include "gui/controls/lists/log_ctrl.h"

#include <algorithm>

#include "common/text/zn_string.h"
#include "common/time/utime.h"
#include "gui/controls/shared/painting.h"

namespace zn {
namespace {

constexpr uint32_t kInks[] = {IDDRI_LOG_TIME_TCOLOR, IDDRI_LOG_CAM_TCOLOR, IDDRI_LOG_REC_TCOLOR};
constexpr int kLines = std::size(kInks);
constexpr int kGap = 10;  // between two events

}  // namespace

int LogCtrl::AddLog(const SYSTEMTIME* time, const char16_t* source, const char16_t* description) {
    if (!time) return 0;
    lines_[++last_line_] = {*time, source ? source : u"", description ? description : u""};
    return AddItem(u"", last_line_);
}

void LogCtrl::SetDateFmt(const char16_t* pattern) {
    times_.date = pattern ? pattern : u"";
    Invalidate(false);
}

void LogCtrl::SetTimeFmt(const char16_t* pattern) {
    times_.time = pattern ? pattern : u"";
    Invalidate(false);
}

std::array<std::u16string, 3> LogCtrl::texts_of(int index) const {
    const auto found = lines_.find(GetItemData(index));
    if (found == lines_.end()) return {};
    const LogLine& line = found->second;
    utime time = 0;
    localstm_to_utime(line.time, time, 1);
    return {times_.moment_of(time), line.source, line.description};
}

std::u16string LogCtrl::Describe() const {
    std::u16string lines;
    for (int index = 0; index < GetItemCount(); ++index) {
        const auto [when, where, what] = texts_of(index);
        lines += when + u'\t' + where + u'\t' + what + u'\n';
    }
    return lines;
}

void LogCtrl::OnMeasureItem(MeasureItemEvent* event) {
    ListBox::OnMeasureItem(event);
    int& height = event->item->itemHeight;
    height = std::max(height, kLines * font_metrics(GetFontFromId()).tmHeight + kGap);
}

void LogCtrl::OnCustomDraw(CustomDrawEvent* event) {
    const DRAWITEMSTRUCT& row = *event->item;
    const HFONT font = GetFontFromId();
    const auto texts = texts_of(row.itemID);
    RECT line = inflated(row.rcItem, -kInset, 0);
    line.bottom = line.top + font_metrics(font).tmHeight;
    for (int n = 0; n < kLines; ++n, line = moved(line, {0, height_of(line)})) {
        // Without a description, the source may wrap into the third line.
        const bool is_last = n > 0 && texts.back().empty();
        if (is_last) line.bottom += height_of(line);
        paint_text(row.hDC, font, ink_of(m_hWnd, GetColorFromId(kInks[n])), texts[n], line,
                   is_last ? DT_WORDBREAK | DT_END_ELLIPSIS : kOneLine);
    }
}

}  // namespace zn
