#include "programs/setup/log/log_prt_panel.h"

#include <algorithm>

#include "platform/text/format.h"

namespace zn {
namespace {

constexpr int kPoints = 9;
constexpr int kHeadLines = 3, kFootLines = 2;
constexpr int kLefts[] = {0, 22, 32, 46, 100};  // of the columns, in hundredths of the page
constexpr uint32_t kWrapped = DT_WORDBREAK | DT_NOPREFIX;

}  // namespace

void LogPrtPanel::SetTime(const std::u16string& first, const std::u16string& last) {
    range_ = first + u" – " + last;
}

RECT LogPrtPanel::cell(int column, int top) const {
    return {width_ * kLefts[column] / 100, top, width_ * kLefts[column + 1] / 100 - line_ / 2, top};
}

int LogPrtPanel::height_of(CDC& dc, const LogRow& row) const {
    int height = line_;
    for (int column = 0; column < static_cast<int>(row.size()); ++column) {
        RECT place = cell(column, 0);
        dc.DrawText(row[column].c_str(), -1, &place, kWrapped | DT_CALCRECT);
        height = std::max(height, static_cast<int>(place.bottom));
    }
    return height;
}

int LogPrtPanel::OnBeginPrint(CDC* dc, tagPrintInfo* info) {
    if (!*GetDocName()) SetDocName(range_.c_str());
    font_ = CreateFontW(dc, u"Inter", kPoints, 0, 0);
    before_ = dc->SelectObject(font_);
    dc->SetBkMode(TRANSPARENT);
    dc->SetTextColor(RGB(0, 0, 0));
    line_ = GetCharHeight(dc) * 5 / 4;
    width_ = dc->GetDeviceCaps(HORZRES);

    // A record that is higher than a page has a page for itself, and is cut at its end.
    const int room = dc->GetDeviceCaps(VERTRES) - line_ * (kHeadLines + kFootLines);
    pages_.clear();
    int top = room;
    for (size_t i = 0; i < rows_.size(); ++i) {
        const int height = height_of(*dc, rows_[i]);
        if (top + height > room) pages_.push_back(i), top = 0;
        top += height;
    }
    info->page_count = static_cast<int>(pages_.size());
    pages_.push_back(rows_.size());
    return info->page_count > 0;
}

int LogPrtPanel::OnPagePrint(CDC* dc, tagPrintInfo* info) {
    const int bottom = dc->GetDeviceCaps(VERTRES) - line_ * kFootLines;
    const std::u16string heading =
        product_ + (product_.empty() || recorder_.empty() ? u"" : u", ") + recorder_;
    RECT head{0, 0, width_, line_};
    dc->DrawText(heading.c_str(), -1, &head, DT_SINGLELINE | DT_NOPREFIX);
    head = {0, line_, width_, line_ * 2};
    dc->DrawText(range_.c_str(), -1, &head, DT_SINGLELINE | DT_NOPREFIX);

    int top = line_ * kHeadLines;
    for (size_t i = pages_[info->current_page]; i < pages_[info->current_page + 1]; ++i) {
        const int next = top + height_of(*dc, rows_[i]);
        for (int column = 0; column < static_cast<int>(rows_[i].size()); ++column) {
            RECT place = cell(column, top);
            place.bottom = std::min(next, bottom);
            dc->DrawText(rows_[i][column].c_str(), -1, &place, kWrapped);
        }
        top = next;
    }
    RECT foot{0, bottom + line_, width_, bottom + line_ * 2};
    const std::u16string number = format(u"%d/%d", info->current_page + 1, info->page_count);
    dc->DrawText(number.c_str(), -1, &foot, DT_SINGLELINE | DT_RIGHT);
    return 1;
}

void LogPrtPanel::OnEndPrint(CDC* dc, tagPrintInfo*) {
    dc->SelectObject(before_);
    DeleteObject(font_);
}

}  // namespace zn
