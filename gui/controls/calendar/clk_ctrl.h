// The PC's date and time, on one line or with the date on top. Each digit of the time has a cell of
// its own, so that nothing shifts when one changes. It starts by itself.
#pragma once

#include "gui/controls/chart/chart_ctrl.h"

namespace zn {

class ClkCtrl : public ChartCtrl {
 public:
    ClkCtrl() : ChartCtrl(kCtrlClock, u"ClkCtrl") {}

    // These hold for all clocks of the program, and take patterns of utimetostmstr. A clock with
    // one line ignores the time's format, and always has 24 hours.
    static void SetDateFormat(const char16_t* pattern);
    static void SetTimeFormat(const char16_t* pattern);

    void Start();
    void Stop();

    void OnInit(InitEvent* event) override;
    int OnTimer(TimerEvent* event) override;
    std::u16string Describe() const override;  // "<date> <time>"

 private:
    void paint(HDC dc, const Drawing& drawing) override;
    void paint_line(HDC dc, std::u16string_view text, RECT line, COLORREF shadow) const;
    void paint_cells(HDC dc, std::u16string_view text, const RECT& line, int colon_gap,
                     COLORREF shadow) const;
    std::u16string date_text() const;
    std::u16string time_text() const;

    utime shown_ = 0;
    bool running_ = false;
};

}  // namespace zn
