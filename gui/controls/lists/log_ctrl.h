// A list of events, each in three lines: when, where and what.
#pragma once

#include <array>

#include "common/time/time_format.h"
#include "gui/controls/lists/list_box.h"

namespace zn {

class LogCtrl : public ListBox {
 public:
    LogCtrl() { SetWndType(kCtrlLog); }

    // Adds an event at the end. The time is local; a text may be null.
    int AddLog(const SYSTEMTIME* time, const char16_t* source, const char16_t* description);
    // Patterns of utimetostmstr, which are copied; null is the usual one.
    void SetDateFmt(const char16_t* pattern);
    void SetTimeFmt(const char16_t* pattern);

    void OnMeasureItem(MeasureItemEvent* event) override;
    void OnCustomDraw(CustomDrawEvent* event) override;
    std::u16string Describe() const override;  // a line for each event, with tabs between its texts

 private:
    struct LogLine {
        SYSTEMTIME time;
        std::u16string source, description;
    };

    void item_ends(Param data) override { lines_.erase(data); }
    std::array<std::u16string, 3> texts_of(int index) const;

    std::map<Param, LogLine> lines_;  // by the items' data
    Param last_line_ = 0;
    TimeFormat times_;
};

}  // namespace zn
