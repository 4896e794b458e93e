#include "gui/controls/calendar/clk_ctrl.h"

#include "common/time/time_format.h"
#include "common/time/utime.h"
#include "gui/engine/drawings/fonts.h"

namespace zn {
namespace {

constexpr uint32_t kTick = 0x4000;
constexpr int kGap = 5;

TimeFormat times;

}  // namespace

void ClkCtrl::SetDateFormat(const char16_t* pattern) { times.date = pattern ? pattern : u""; }

void ClkCtrl::SetTimeFormat(const char16_t* pattern) { times.time = pattern ? pattern : u""; }

void ClkCtrl::OnInit(InitEvent* event) {
    ChartCtrl::OnInit(event);
    Start();
}

void ClkCtrl::Start() {
    if (running_) return;
    running_ = StartTimer(kTick, kSecond);
    getcurutime(&shown_);
    repaint();
}

void ClkCtrl::Stop() {
    StopTimer(kTick);
    running_ = false;
}

int ClkCtrl::OnTimer(TimerEvent* event) {
    if (event->id != kTick) return ChartCtrl::OnTimer(event);
    getcurutime(&shown_);
    return repaint(), 1;
}

std::u16string ClkCtrl::date_text() const { return times.date_of(shown_); }

std::u16string ClkCtrl::time_text() const {
    return (IsStyle(clock_style::kLine2) ? times : TimeFormat()).clock_of(shown_);
}

std::u16string ClkCtrl::Describe() const { return date_text() + u" " + time_text(); }

void ClkCtrl::paint_line(HDC dc, std::u16string_view text, RECT line, COLORREF shadow) const {
    const uint32_t format = DT_CENTER | DT_VCENTER | DT_SINGLELINE | DT_NOCLIP |
                            (IsStyle(clock_style::kShadow) ? kStringShadow : 0);
    DrawString(dc, std::u16string(text).c_str(), count_of(text), &line, format, shadow);
}

void ClkCtrl::paint_cells(HDC dc, std::u16string_view text, const RECT& line, int colon_gap,
                          COLORREF shadow) const {
    const HFONT font = current_font(dc);
    const auto cell_width = [&](char16_t character) {
        if (character == u' ') return kGap;
        if (character >= u'0' && character <= u'9') character = u'9';
        return text_width(font, {&character, 1}) + (character == u':' ? 2 * colon_gap : 0);
    };
    int all = 0;
    for (const char16_t character : text) all += cell_width(character);
    int left = line.left + (width_of(line) - all) / 2;
    for (const char16_t& character : text) {
        const int right = left + cell_width(character);
        paint_line(dc, {&character, 1}, {left, line.top, right, line.bottom}, shadow);
        left = right;
    }
}

void ClkCtrl::paint(HDC dc, const Drawing&) {
    const RECT all = client();
    SetTextColor(dc, GetColorFromId(IDDRI_CLK_TIME_TCOLOR));
    if (!IsStyle(clock_style::kLine2)) {
        SelectObject(dc, GetFontFromId(IDFTI_CLK_TIME));
        return paint_cells(dc, Describe(), all, 0, GetColorFromId(IDDRI_CLK_TIME_SHW_TCOLOR));
    }
    // A time with a marker for before and after noon needs more room, and may have a smaller font.
    const bool marked = times.time.find(u"tt") != std::u16string::npos && GetFontSet() &&
                        GetFontSet()->GetFont(IDFTI_CLK_TT_TIME);
    const HFONT date_font = GetFontFromId(IDFTI_CLK_DATE),
                time_font = GetFontFromId(marked ? IDFTI_CLK_TT_TIME : IDFTI_CLK_TIME);
    const int date_height = font_metrics(date_font).tmHeight,
              time_height = font_metrics(time_font).tmHeight;
    const int between = (all.bottom - date_height - time_height) / 2 + date_height;
    SelectObject(dc, time_font);
    paint_cells(dc, time_text(), {0, between, all.right, between + time_height}, kGap,
                look::kPlainShadow);
    SelectObject(dc, date_font);
    SetTextColor(dc, GetColorFromId(IDDRI_CLK_DATE_TCOLOR));
    paint_line(dc, date_text(), {0, between - date_height, all.right, between}, look::kPlainShadow);
}

}  // namespace zn
