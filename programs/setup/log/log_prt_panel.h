// Prints records of the event log, on as many pages as they need. Each page names the recorder and
// the time range.
//
//     LogPrtPanel panel;
//     if (panel.DoModal() == IDOK) panel.SetSvrName(...), panel.SetData(...), panel.Print();
#pragma once

#include "gui/engine/dialogs/print_panel.h"
#include "programs/setup/log/log_pages.h"

namespace zn {

class LogPrtPanel : public PrintPanel {
 public:
    // A null or empty text is left out.
    void SetProductName(const char16_t* name) { product_ = name ? name : u""; }
    void SetSvrName(const char16_t* name) { recorder_ = name ? name : u""; }
    void SetTime(const std::u16string& first, const std::u16string& last);
    void SetData(std::vector<LogRow> rows) { rows_ = std::move(rows); }

 protected:
    int OnBeginPrint(CDC* dc, tagPrintInfo* info) override;
    int OnPagePrint(CDC* dc, tagPrintInfo* info) override;
    void OnEndPrint(CDC* dc, tagPrintInfo* info) override;

 private:
    RECT cell(int column, int top) const;
    int height_of(CDC& dc, const LogRow& row) const;

    std::u16string product_, recorder_, range_;
    std::vector<LogRow> rows_;

    // Of a job that is being printed.
    HFONT font_ = nullptr, before_ = nullptr;
    int line_ = 0, width_ = 0;
    std::vector<size_t> pages_;  // the first row of each, and the end
};

}  // namespace zn
